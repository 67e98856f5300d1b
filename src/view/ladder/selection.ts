import { findNode, findRung } from '#plc/rungs.ts'
import type { LadderAction, LadderRung, PlcProgramDocument } from '#plc/types.ts'
import type { GridSlot, SelectedTarget } from './commands.ts'

export const findAction = ({ actions, outputBranches = [] }: LadderRung, id: string): LadderAction | undefined =>
  [actions, ...outputBranches.map((branch) => branch.actions)].flat().find((action) => action.id === id)

/** The same for slots that are the same place of a rung. */
export function slotKey(slot: GridSlot): string {
  const { role, branchId = '', nodeId = '', insertIndex = '' } = slot as Partial<Record<string, string | number>>
  return [role, branchId, nodeId, branchId ? '' : insertIndex].join('\n')
}

/** What is selected in the ladder: a rung or something in it, and maybe a place where something can be inserted. */
export class LadderSelection {
  target: SelectedTarget | null = null
  slot: GridSlot | null = null

  select(target: SelectedTarget | null) {
    this.target = target
    this.slot = null
  }

  selectSlot(slot: GridSlot) {
    this.target = { kind: 'rung', rungId: slot.rungId }
    this.slot = slot
  }

  get rungId(): string | undefined {
    return this.target?.rungId
  }

  /** Fits it to a new document. What is gone gives way to its rung, a rung that is gone to the first one. */
  normalize(document: PlcProgramDocument, keepEmpty: boolean) {
    if (!this.target && keepEmpty) return
    const rung = findRung(document, this.rungId)
    const [first] = document.rungs
    if (!rung) this.select(first ? { kind: 'rung', rungId: first.id } : null)
    else {
      if (!isIn(rung, this.target!)) this.target = { kind: 'rung', rungId: rung.id }
      if (this.slot && !hasSlot(rung, this.slot)) this.slot = null
    }
  }
}

function isIn(rung: LadderRung, target: SelectedTarget): boolean {
  if (target.kind === 'rung') return true
  return target.kind === 'action' ? Boolean(findAction(rung, target.actionId)) : Boolean(findNode(rung, target.nodeId))
}

function hasSlot(rung: LadderRung, slot: GridSlot): boolean {
  if ('nodeId' in slot) return Boolean(findNode(rung, slot.nodeId))
  return slot.role !== 'branchCondition' || Boolean(rung.outputBranches?.some(({ id }) => id === slot.branchId))
}
