// How a debug run names the rungs and output branches of a program.
import type { LadderAction, LadderOutputBranch, LadderRung, PlcProgramDocument } from '#plc/types.ts'

export interface RungTreeItem {
  id: string
  title: string
  branches: { id: string; title: string }[]
}

/** The device that an action drives, as far as one names it. */
function drivenDevice(action: LadderAction | undefined): string {
  const text = (ref: unknown) => (typeof ref === 'string' ? ref.trim().toUpperCase() : '')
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
      return text(action?.timer ?? action?.counter)
  }
}

function branchTitles({ actions, outputBranches = [] }: LadderRung): string[] {
  const named = new Map<string, number>()
  return outputBranches.map(({ kind, target, actions: driven }: LadderOutputBranch, position) => {
    if (kind === 'pinInput' && target) {
      const counter = actions.find(({ id }) => id === target.actionId)?.counter
      return `${counter ?? target.actionId}.${target.pin}`
    }
    const device = drivenDevice(driven.at(-1))
    if (!device) return `分支 ${position + 1}`
    const count = (named.get(device) ?? 0) + 1
    named.set(device, count)
    return `${device} 分支${count > 1 ? ` #${count}` : ''}`
  })
}

export const rungTree = ({ rungs }: PlcProgramDocument): RungTreeItem[] =>
  rungs.map((rung) => {
    const titles = branchTitles(rung)
    const branches = (rung.outputBranches ?? []).map(({ id }, position) => ({ id, title: titles[position]! }))
    return { id: rung.id, title: rung.title, branches }
  })
