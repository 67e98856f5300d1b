// Whether a dialect knows every instruction of a program, told without installing it.
import { Json, Kind } from './json-reader'
import * as json from './json-writer'
import { instructionOf } from './loader'
import { Dialect } from './state'

/**
 * writeVerdict sets it anew for each program and check can only lower it, so one unknown
 * instruction anywhere makes "ok" false.
 */
let sound = false

/**
 * Writes into the errors list that writeVerdict has open: one text for each unknown instruction,
 * repeats included. Actions that aren't a list add no error.
 */
function check(actions: Json, dialect: Dialect): void {
  if (actions.kind != Kind.List) return
  for (let action = actions.first; changetype<usize>(action) < actions.end; action = action.next) {
    const type = action.get('type')
    if (instructionOf(type, dialect)) continue
    sound = false
    json.openText()
    json.raw('不支持的指令: ')
    json.copied(type.text, type.length)
    json.closeText()
  }
}

export function writeVerdict(program: Json, dialect: Dialect): void {
  const networks = program.get('networks')
  const rungs = networks.kind == Kind.List ? networks : program.get('rungs')
  const listed = rungs.kind == Kind.List
  // With neither networks nor rungs as a list, the loop is skipped and the verdict is an empty
  // errors list with "ok" false.
  sound = listed
  json.openRecord()
  json.key('errors')
  json.openList()
  for (let rung = rungs.first; listed && changetype<usize>(rung) < rungs.end; rung = rung.next) {
    check(rung.get('actions'), dialect)
    const branches = rung.get('outputBranches')
    if (branches.kind != Kind.List) continue
    for (let branch = branches.first; changetype<usize>(branch) < branches.end; branch = branch.next) {
      check(branch.get('actions'), dialect)
    }
  }
  json.closeList()
  json.key('ok')
  json.yesNo(sound)
  json.closeRecord()
}
