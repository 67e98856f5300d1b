import { allActions, findNode, findRung } from '#plc/rungs.ts'
import type { LadderAction, LadderLogicNode, LadderRung, PlcProgramDocument } from '#plc/types.ts'
import type { SelectedTarget } from '#view/ladder/commands.ts'

export interface Selected {
  document: PlcProgramDocument
  rung: LadderRung
  /** An element of a condition. */
  node?: LadderLogicNode
  action?: LadderAction
}

/** What the document holds in the selected place; nothing when it is gone, or only the sheet itself is selected. */
export function selectedElement(document: PlcProgramDocument, target: SelectedTarget | null): Selected | null {
  const rung = findRung(document, target?.rungId)
  if (!target || !rung) return null
  if (target.kind === 'rung') return { document, rung }
  if (target.kind !== 'action') return { document, rung, node: findNode(rung, target.nodeId) }
  return { document, rung, action: allActions(rung).find(({ id }) => id === target.actionId) }
}
