// How a debug run names the rungs and output branches of a program.
import { formatBitAddressForDialect } from '#plc/address.ts'
import type { Dialect, LadderAction, LadderOutputBranch, LadderRung, PlcProgramDocument } from '#plc/types.ts'

export interface RungTreeItem {
  id: string
  title: string
  branches: { id: string; title: string }[]
}

/**
 * Anything but a string gives an empty text, which the callers take as "no name" and answer with
 * their next choice.
 */
const shown = (ref: unknown, dialect: Dialect) =>
  typeof ref === 'string' ? formatBitAddressForDialect(dialect, ref.trim().toUpperCase()) : ''

/** The device that an action drives, as far as one names it. */
function drivenDevice(action: LadderAction | undefined, dialect: Dialect): string {
  const text = (ref: unknown) => shown(ref, dialect)
  switch (action?.type) {
    case 'coil':
    case 'stepInit':
    case 'stepEnd':
      return text(action.target)
    case 'plsy':
      return text(action.output)
    case 'step':
      return `${text(action.current)}->${text(action.next)}`
    default:
      // A missing action ends here too and gives an empty text.
      return text(action?.timer ?? action?.counter)
  }
}

function branchTitles({ actions, outputBranches = [] }: LadderRung, dialect: Dialect): string[] {
  // Counts the branches per device within one rung, so numbering starts again with the next rung.
  const named = new Map<string, number>()
  return outputBranches.map(({ kind, target, actions: driven }: LadderOutputBranch, position) => {
    // A branch into a box's pin is named after the box: by its counter, else its bit, else the
    // action's id. Counter `C0` and pin `R` give `C0.R`.
    if (kind === 'pinInput' && target) {
      const box = actions.find(({ id }) => id === target.actionId)
      return `${box?.counter || shown(box?.bit, dialect) || target.actionId}.${target.pin}`
    }
    // The last action names the branch. Two branches that end in Y0 become `Y0 分支` and `Y0 分支 #2`;
    // one without a device takes its place in the rung, counted from 1.
    const device = drivenDevice(driven.at(-1), dialect)
    if (!device) return `分支 ${position + 1}`
    const count = (named.get(device) ?? 0) + 1
    named.set(device, count)
    return `${device} 分支${count > 1 ? ` #${count}` : ''}`
  })
}

export const rungTree = ({ rungs, dialect }: PlcProgramDocument): RungTreeItem[] =>
  rungs.map((rung) => {
    const titles = branchTitles(rung, dialect)
    // Titles come from the same array in the same order, so each position has one.
    const branches = (rung.outputBranches ?? []).map(({ id }, position) => ({ id, title: titles[position]! }))
    return { id: rung.id, title: rung.title, branches }
  })
