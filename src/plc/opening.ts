// A stored program as the editor shows it. The ladder draws one instruction at the end of each way, stored programs have
// more: the others get output branches of their own, behind the same condition and in the same order.

import { makeNodeId } from './ids.ts'
import { hasPinInputs } from './instructions/index.ts'
import { normalizePlcDocument } from './legacy.ts'
import { topLevelNodes } from './logic-tree.ts'
import { isPinInputBranch } from './rungs.ts'
import type { LadderAction, LadderLogicNode, LadderOutputBranch, LadderRung, PlcProgramDocument } from './types.ts'

const rightEnd = (condition: LadderLogicNode) => (topLevelNodes(condition).at(-1) ?? condition).id

/** The branch with its first action, then one for each other. */
function spreadBranch(rungId: string, branch: LadderOutputBranch): LadderOutputBranch[] {
  const { actions, junctionNodeId, parentBranchId, extraCondition } = branch
  if (actions.length < 2 || isPinInputBranch(branch)) return [branch]
  const behind = extraCondition
    ? { junctionNodeId: rightEnd(extraCondition), parentBranchId: branch.id }
    : { ...(junctionNodeId && { junctionNodeId }), ...(parentBranchId && { parentBranchId }) }
  const others = actions.slice(1).map((action) => ({ id: makeNodeId('ob', rungId), ...behind, actions: [action] }))
  return [{ ...branch, actions: actions.slice(0, 1) }, ...others]
}

function spreadRung(rung: LadderRung, isBox: (action: LadderAction) => boolean): LadderRung[] {
  const { actions, outputBranches = [] } = rung
  if (actions.length < 2 && outputBranches.every((branch) => branch.actions.length < 2)) return [rung]
  // Side inputs reach a box only at the end of the rung itself.
  const [first, ...boxes] = actions.filter(isBox)
  const own = first ?? actions[0]
  const others = actions.filter((action) => action !== own && !boxes.includes(action))
  const added = others.map((action) => ({ id: makeNodeId('ob', rung.id), actions: [action] }))
  const feeds = (box: LadderAction) => (branch: LadderOutputBranch) =>
    isPinInputBranch(branch) && branch.target!.actionId === box.id
  const kept = outputBranches.filter((branch) => !boxes.some((box) => feeds(box)(branch)))
  const branches = [...added, ...kept.flatMap((branch) => spreadBranch(rung.id, branch))]
  // A second box continues on a rung of its own, with the power that has arrived here.
  const further = boxes.map((box): LadderRung => {
    const id = makeNodeId('rung', rung.id)
    const inputs = outputBranches.filter(feeds(box)).map(({ junctionNodeId: _, ...branch }) => branch)
    return {
      id,
      title: rung.title,
      branchFrom: { rungId: rung.id, nodeId: rightEnd(rung.condition), side: 'right' },
      condition: { id: makeNodeId('series', id), type: 'series', children: [] },
      actions: [box],
      ...(inputs.length && { outputBranches: inputs }),
    }
  })
  const { outputBranches: _, ...rest } = rung
  const main = { ...rest, actions: own ? [own] : [], ...(branches.length && { outputBranches: branches }) }
  return [main, ...further]
}

/** Any stored program as a document that the editor can show whole. Throws on what its dialect doesn't know. */
export function openPlcDocument(value: unknown): PlcProgramDocument {
  const document = normalizePlcDocument(value)
  const isBox = ({ type }: LadderAction) => hasPinInputs(type, document.dialect)
  const rungs = document.rungs.flatMap((rung) => spreadRung(rung, isBox))
  return rungs.every((rung, index) => rung === document.rungs[index]) ? document : { ...document, rungs }
}
