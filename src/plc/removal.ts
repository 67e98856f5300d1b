// Taking a node out of a rung without losing what hangs on it.
import { makeNodeId } from './ids.ts'
import { collectNodeIds, findNodeById, type PrunedTree, pruneNode, successorOf, topLevelNodes } from './logic-tree.ts'
import { findRung, findTree, isPinInputBranch, mapBranchFrom, sideOf, type TreePlace, updateRungById } from './rungs.ts'
import type { LadderLogicNode, LadderOutputBranch, LadderRung, PlcProgramDocument } from './types.ts'

/**
 * The kind 'none' means that the rung or node is missing or that nothing hangs on what would go;
 * removeLogicNode still takes out the node if it is there. Only 'blocked' stops it.
 */
export type RemovalPlan =
  | { kind: 'none' }
  | { kind: 'migrate'; removedNodeIds: string[]; replacementNodeId: string; branchFromSide: 'left' | 'right' }
  | {
      kind: 'blocked'
      reason: 'ambiguousTopology' | 'leftRailOutput'
      outputBranchIds: string[]
      branchRungIds: string[]
    }

interface Removal {
  place: TreePlace
  /** The tree that is left; nothing when the node was all. */
  tree?: LadderLogicNode
  replaced: PrunedTree['replaced']
  removed: ReadonlySet<string>
}

function removalOf(rung: LadderRung | undefined, nodeId: string): Removal | undefined {
  const place = rung && findTree(rung, nodeId)
  if (!place) return undefined
  const { node: tree, replaced } = pruneNode(place.tree, nodeId)
  // Start from the ids of the old tree and take away those that survive and those that were
  // replaced. What is left is gone for good, which can include groups that vanish with the node.
  const removed = collectNodeIds(place.tree, new Set<string>())
  for (const id of tree ? collectNodeIds(tree, new Set<string>()) : []) removed.delete(id)
  for (const id of replaced.keys()) removed.delete(id)
  return { place, tree, replaced, removed }
}

/** Whether a node may go, and where its output branches and branch rungs move. */
export function planLogicNodeRemoval(document: PlcProgramDocument, rungId: string, nodeId: string): RemovalPlan {
  const rung = findRung(document, rungId)
  const removal = removalOf(rung, nodeId)
  if (!rung || !removal) return { kind: 'none' }
  const { place, removed } = removal
  // Pin inputs start at the left rail, whatever their junction says.
  const outputBranchIds = (rung.outputBranches ?? [])
    .filter((branch) => !isPinInputBranch(branch) && removed.has(branch.junctionNodeId ?? ''))
    .map((branch) => branch.id)
  const branchRungIds = document.rungs
    .filter(({ branchFrom }) => branchFrom?.rungId === rungId && removed.has(branchFrom.nodeId))
    .map((other) => other.id)
  if (!outputBranchIds.length && !branchRungIds.length) return { kind: 'none' }

  const nodes = topLevelNodes(place.tree)
  const index = nodes.findIndex((node) => findNodeById(node, nodeId))
  const migrate = (node: LadderLogicNode, branchFromSide: 'left' | 'right'): RemovalPlan => ({
    kind: 'migrate',
    removedNodeIds: [...removed],
    replacementNodeId: node.id,
    branchFromSide,
  })
  const blocked = (reason: 'ambiguousTopology' | 'leftRailOutput'): RemovalPlan => ({
    kind: 'blocked',
    reason,
    outputBranchIds,
    branchRungIds,
  })
  // Inside a parallel group no neighbour carries the same power.
  if (index < 0 || !removed.has(nodes[index]!.id)) return blocked('ambiguousTopology')
  // In a series A, B, C without B the index is 1. Once B is gone, the point after it is the right
  // side of A.
  if (index > 0) return migrate(nodes[index - 1]!, 'right')
  // An output branch records a junction but no side, and relink takes it as the right side, so it
  // can't start before the first remaining node. Branch rungs have a side and can go on.
  if (outputBranchIds.length) return blocked('leftRailOutput')
  // When A goes from A, B, its branch rungs start at the left of B. With no second node there is
  // nothing to move them to.
  return nodes[1] ? migrate(nodes[1], 'left') : blocked('ambiguousTopology')
}

/**
 * A rung keeps a main condition even when its last node goes: a series without children. An
 * existing series keeps its id and other fields.
 */
const emptySeries = (tree: LadderLogicNode, rungId: string): LadderLogicNode =>
  tree.type === 'series'
    ? { ...tree, children: [] }
    : { id: makeNodeId('series', rungId), type: 'series', children: [] }

function withoutNode(rung: LadderRung, removal: Removal, replacementId: string | undefined): LadderRung {
  const { place, tree, replaced, removed } = removal
  const relink = (branch: LadderOutputBranch): LadderOutputBranch => {
    const { junctionNodeId, ...rest } = branch
    if (!junctionNodeId || (!removed.has(junctionNodeId) && !replaced.has(junctionNodeId))) return branch
    // A successor within the tree comes before the neighbour from the plan. A pin input whose
    // junction went under a plan of 'none' has neither, so it loses its junction field.
    const moved = successorOf(replaced, junctionNodeId, 'right') ?? replacementId
    return moved ? { ...rest, junctionNodeId: moved } : rest
  }
  let outputBranches = rung.outputBranches?.map(relink)
  if (!place.branchId) return { ...rung, outputBranches, condition: tree ?? emptySeries(place.tree, rung.id) }

  outputBranches = outputBranches?.flatMap((branch) => {
    if (branch.id !== place.branchId) return branch
    if (tree) return { ...branch, extraCondition: tree }
    // Nothing is left of this branch's condition. The branch stays if it has actions, feeds a pin
    // or is the parent of another; otherwise the empty list makes flatMap drop it.
    const { extraCondition: _, ...rest } = branch
    const needed =
      branch.actions.length > 0 ||
      isPinInputBranch(branch) ||
      rung.outputBranches!.some((other) => other.parentBranchId === branch.id)
    return needed ? rest : []
  })
  return { ...rung, outputBranches }
}

/** The document itself when something hangs on the node that can't move. */
export function removeLogicNode(document: PlcProgramDocument, rungId: string, nodeId: string): PlcProgramDocument {
  // Removal and plan both come from the document before the edit, because afterwards the node
  // can't be found.
  const removal = removalOf(findRung(document, rungId), nodeId)
  const plan = planLogicNodeRemoval(document, rungId, nodeId)
  if (!removal || plan.kind === 'blocked') return document
  const replacement = plan.kind === 'migrate' ? plan : undefined
  const edited = updateRungById(document, rungId, (rung) => withoutNode(rung, removal, replacement?.replacementNodeId))
  return mapBranchFrom(edited, rungId, (from) => {
    // With a survivor a branch rung keeps its side; with the neighbour from the plan it takes the
    // plan's side too.
    const survivor = successorOf(removal.replaced, from.nodeId, sideOf(from))
    if (survivor) return { ...from, nodeId: survivor }
    if (!removal.removed.has(from.nodeId) || !replacement) return from
    return { ...from, nodeId: replacement.replacementNodeId, side: replacement.branchFromSide }
  })
}
