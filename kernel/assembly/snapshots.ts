// What callers read of a running PLC.
import { Area, areaNamed } from './areas'
import { writeDoubleCoils } from './double-coils'
import { nextOn } from './image'
import * as json from './json-writer'
import { Branch, firstRung, Node, Rung } from './program'
import { totalOf, writePulses } from './pulses'
import { counterAt, cycle, Dialect, dialect, MAX_NUMBER, timerAt } from './state'
import { writeSequence, writeTransitions } from './steps'
import { writeWatched } from './watch'

export function writeRuntimeScan(): void {
  json.openRecord()
  json.key('cycle')
  json.whole(cycle)
  writeTransitions()
  json.closeRecord()
}

export function writeScan(): void {
  json.openRecord()
  json.key('cycle')
  json.whole(cycle)
  writeTransitions()
  writeRungs()
  writeBranches()
  writeTraces()
  writeDoubleCoils()
  json.key('runtimeSnapshot')
  writeRuntime()
  writeSequence()
  writeWatched()
  json.closeRecord()
}

function writeRungs(): void {
  json.key('rungStates')
  json.openRecord()
  for (let rung: Rung | null = firstRung; rung; rung = rung!.next) {
    json.copiedKey(rung.id, rung.idLength)
    json.yesNo(rung.power)
  }
  json.closeRecord()
}

function writeBranches(): void {
  json.key('outputBranchStates')
  json.openRecord()
  for (let rung: Rung | null = firstRung; rung; rung = rung!.next) {
    if (!rung.branches) continue
    json.copiedKey(rung.id, rung.idLength)
    json.openRecord()
    for (let branch: Branch | null = rung.branches; branch; branch = branch!.next) {
      json.copiedKey(branch.id, branch.idLength)
      json.yesNo(branch.power)
    }
    json.closeRecord()
  }
  json.closeRecord()
}

/** One tree for every condition, under the id of its root. */
function writeTraces(): void {
  json.key('logicTraces')
  json.openRecord()
  for (let rung: Rung | null = firstRung; rung; rung = rung!.next) {
    writeRoot(rung.condition)
    for (let branch: Branch | null = rung.branches; branch; branch = branch!.next) writeRoot(branch.condition)
  }
  json.closeRecord()
}

function writeRoot(node: Node | null): void {
  if (!node) return
  json.copiedKey(node.id, node.idLength)
  writeNode(node)
}

function writeNode(node: Node): void {
  json.openRecord()
  json.key('id')
  json.openText()
  json.copied(node.id, node.idLength)
  json.closeText()
  json.key('result')
  json.yesNo(node.powerOut)
  json.key('children')
  json.openList()
  for (let child: Node | null = node.first; child; child = child!.next) writeNode(child)
  json.closeList()
  json.closeRecord()
}

export function writeRuntime(): void {
  json.openRecord()
  json.key('timers')
  json.openRecord()
  for (let number = 0; number <= MAX_NUMBER; number++) {
    const timer = timerAt(number)
    if (timer.named) writeEntry(number, 'elapsedMs', timer.elapsed)
  }
  json.closeRecord()
  json.key('counters')
  json.openRecord()
  for (let number = 0; number <= MAX_NUMBER; number++) {
    const counter = counterAt(number)
    if (counter.named) writeEntry(number, 'count', counter.count)
  }
  json.closeRecord()
  writePulses()
  json.closeRecord()
}

function writeEntry(number: i32, name: string, value: i64): void {
  json.numberKey(number)
  json.openRecord()
  json.key(name)
  json.whole(value)
  json.closeRecord()
}

/** Inputs stand under X and outputs under Y in every dialect. Only what is on is sent: an absent bit reads as off. */
export function writeState(): void {
  const siemens = dialect == Dialect.Siemens
  json.openRecord()
  writeBits('X', areaNamed(siemens ? 'I' : 'X'))
  writeBits('Y', areaNamed(siemens ? 'Q' : 'Y'))
  writeBits('M', areaNamed('M'))
  writeBits('S', areaNamed('S'))
  writeBits('SM', areaNamed('SM'))
  writeBits('B', areaNamed('B'))
  writeBits('T', areaNamed('T'))
  writeBits('C', areaNamed('C'))
  if (!siemens) writeTotals()
  json.closeRecord()
}

function writeBits(name: string, area: Area | null): void {
  json.key(name)
  json.openRecord()
  if (area) {
    for (let at = nextOn(area.start, area.end); at >= 0; at = nextOn(at + 1, area.end)) {
      json.numberKey(at - area.start)
      json.yesNo(true)
    }
  }
  json.closeRecord()
}

function writeTotals(): void {
  json.key('D')
  json.openRecord()
  for (let channel = 0; channel < 3; channel++) {
    const total = totalOf(channel)
    json.numberKey(total.index)
    json.whole(<u32>total.number)
  }
  json.closeRecord()
}
