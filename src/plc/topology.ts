// How a rung's conditions are built and taken apart. Each operation takes a document and gives a new one that shares
// whatever didn't change. What must stay true: ids are unique, and no junction, parent branch, pin target or branch rung
// points at something that is gone.
import { createDefaultAction, makeDefaultContact } from './defaults.ts'
import { makeNodeId } from './ids.ts'
import {
  asSeries,
  collectNodeIds,
  findNodeById,
  findParent,
  insertAfterInTree,
  insertParallelAt,
  isGroup,
  moveInSeries,
  parallelOf,
  seriesOf,
  topLevelNodes,
} from './logic-tree.ts'
import {
  type Added,
  findRung,
  findTree,
  isPinInputBranch,
  remapBranchFrom,
  remapJunctions,
  replaceLogicNodeInRung,
  setTree,
  sideOf,
  updateRungById,
} from './rungs.ts'
import type { LadderLogicNode, LadderOutputBranch, LadderRung, PlcProgramDocument } from './types.ts'

/** A node that now stands inside a new group: what hung on its ends hangs on the group's. */
function moveLinks(document: PlcProgramDocument, rungId: string, nodeId: string, groupId: string): PlcProgramDocument {
  const moved = updateRungById(document, rungId, (rung) => {
    const outputBranches = remapJunctions(rung.outputBranches, nodeId, groupId)
    return outputBranches === rung.outputBranches ? rung : { ...rung, outputBranches }
  })
  return remapBranchFrom(moved, rungId, nodeId, nodeId, groupId)
}

/** A new contact beside the node, or beside the whole condition as beside a range. */
export function addParallelBranchAtNode(document: PlcProgramDocument, rungId: string, nodeId?: string): Added {
  const rung = findRung(document, rungId)
  if (!rung) return { document }
  const place = findTree(rung, nodeId ?? rung.condition.id)
  const target = findNodeById(place?.tree, nodeId ?? rung.condition.id)
  if (!place || !target) return { document }
  // Beside an empty condition the contact would be bridged for ever.
  if (isGroup(target) && !target.children.length) {
    return insertLogicNode(document, rungId, makeDefaultContact(document, rung))
  }
  if (!nodeId) {
    const nodes = topLevelNodes(rung.condition)
    return addParallelOverRange(document, rungId, nodes[0]!.id, nodes.at(-1)!.id)
  }
  const contact = makeDefaultContact(document, rung)
  const { node } = insertParallelAt(place.tree, rungId, nodeId, contact)
  const edited = updateRungById(document, rungId, () => setTree(rung, place, node))
  return { document: moveLinks(edited, rungId, nodeId, findParent(node, contact.id)!.id), id: contact.id }
}

/** A further branch of the parallel group that has the node as a branch, or is the node. */
export function addParallelSibling(document: PlcProgramDocument, rungId: string, nodeId: string): Added {
  const rung = findRung(document, rungId)
  const tree = rung && findTree(rung, nodeId)?.tree
  if (!rung || !tree) return { document }
  const parent = findParent(tree, nodeId)
  const group = parent?.type === 'parallel' ? parent : findNodeById(tree, nodeId)
  if (group?.type !== 'parallel') return { document }
  const contact = makeDefaultContact(document, rung)
  const wider = { ...group, children: [...group.children, contact] }
  return { document: replaceLogicNodeInRung(document, rungId, group.id, () => wider), id: contact.id }
}

/** Top-level nodes from one to the other, in drawing order. */
function seriesRange(rung: LadderRung | undefined, firstId: string, secondId: string): readonly LadderLogicNode[] {
  const nodes = rung ? topLevelNodes(rung.condition) : []
  const ends = [firstId, secondId].map((id) => nodes.findIndex((node) => node.id === id)).sort((a, b) => a - b)
  return ends[0]! < 0 ? [] : nodes.slice(ends[0], ends[1]! + 1)
}

export type SeriesRangeConflict =
  | { kind: 'outputBranch'; rungId: string; nodeId: string; branchId: string }
  | { kind: 'branchFrom'; rungId: string; nodeId: string }

/** What joins inside a range and would be cut off by a parallel branch over it. */
export function findSeriesRangeConflict(
  document: PlcProgramDocument,
  rungId: string,
  firstId: string,
  secondId: string,
): SeriesRangeConflict | undefined {
  const rung = findRung(document, rungId)
  const range = seriesRange(rung, firstId, secondId)
  const inside = new Set<string>()
  for (const node of range) collectNodeIds(node, inside)
  const left = range[0]?.id
  const right = range.at(-1)?.id
  for (const branch of rung?.outputBranches ?? []) {
    const nodeId = branch.junctionNodeId
    if (isPinInputBranch(branch) || !nodeId || nodeId === right || !inside.has(nodeId)) continue
    return { kind: 'outputBranch', rungId, nodeId, branchId: branch.id }
  }
  for (const { id, branchFrom } of document.rungs) {
    if (branchFrom?.rungId !== rungId || !inside.has(branchFrom.nodeId)) continue
    if (branchFrom.nodeId === (sideOf(branchFrom) === 'left' ? left : right)) continue
    return { kind: 'branchFrom', rungId: id, nodeId: branchFrom.nodeId }
  }
  return undefined
}

/** A new contact beside a range of top-level nodes. The document itself when something joins inside the range. */
export function addParallelOverRange(
  document: PlcProgramDocument,
  rungId: string,
  firstId: string,
  secondId: string,
): Added {
  const rung = findRung(document, rungId)
  const range = seriesRange(rung, firstId, secondId)
  if (!rung || !range.length || findSeriesRangeConflict(document, rungId, firstId, secondId)) return { document }
  const contact = makeDefaultContact(document, rung)
  const group = parallelOf([seriesOf([...range], `${rungId}-range`), contact], `${firstId}-${secondId}`)
  const nodes = topLevelNodes(rung.condition)
  const children = nodes.toSpliced(nodes.indexOf(range[0]!), range.length, group)
  const condition = rung.condition.type === 'series' ? { ...rung.condition, children } : group
  const edited = updateRungById(document, rungId, () => ({
    ...rung,
    condition,
    outputBranches: remapJunctions(rung.outputBranches, range.at(-1)!.id, group.id),
  }))
  return {
    document: remapBranchFrom(edited, rungId, range[0]!.id, range.at(-1)!.id, group.id),
    id: contact.id,
  }
}

/** The document itself when the node has no neighbour on that side. */
export function moveLogicNode(
  document: PlcProgramDocument,
  rungId: string,
  nodeId: string,
  step: -1 | 1,
): PlcProgramDocument {
  const rung = findRung(document, rungId)
  const moved = rung && moveInSeries(rung.condition, nodeId, step)
  return moved?.done ? updateRungById(document, rungId, () => ({ ...rung!, condition: moved.node })) : document
}

/**
 * A new node in the main condition: at a position among the top-level nodes, else after the anchor, else at the end.
 */
export function insertLogicNode(
  document: PlcProgramDocument,
  rungId: string,
  node: LadderLogicNode,
  place: { index?: number; anchorId?: string } = {},
): Added {
  const rung = findRung(document, rungId)
  if (!rung) return { document }
  const series = asSeries(rung.condition)
  const { index, anchorId } = place
  if (index === undefined && anchorId) {
    const extended = extendAfter(document, rungId, series, anchorId, node)
    if (extended) return { document: extended, id: node.id }
  }
  const at = Math.min(Math.max(0, index ?? series.children.length), series.children.length)
  const condition = { ...series, children: series.children.toSpliced(at, 0, node) }
  return { document: updateRungById(document, rungId, () => ({ ...rung, condition })), id: node.id }
}

/** The node after the anchor. An anchor that was a whole branch of a parallel group gives its links to the longer one. */
function extendAfter(
  document: PlcProgramDocument,
  rungId: string,
  tree: LadderLogicNode,
  anchorId: string,
  node: LadderLogicNode,
  branchId?: string,
): PlcProgramDocument | undefined {
  const { inserted, node: longer } = insertAfterInTree(tree, anchorId, node)
  if (!inserted) return undefined
  const edited = updateRungById(document, rungId, (rung) => setTree(rung, { branchId, tree }, longer))
  const wasWholeBranch = findParent(tree, anchorId)?.type === 'parallel'
  const holder = findParent(longer, anchorId)!
  return wasWholeBranch && holder.type === 'series' ? moveLinks(edited, rungId, anchorId, holder.id) : edited
}

/** A new node in the extra condition of an output branch: after the anchor, or at the end when none is named. */
export function addOutputBranchCondition(
  document: PlcProgramDocument,
  rungId: string,
  branchId: string,
  node: LadderLogicNode,
  anchorId?: string,
): Added {
  const branch = findRung(document, rungId)?.outputBranches?.find(({ id }) => id === branchId)
  if (!branch) return { document }
  const tree = branch.extraCondition
  if (tree && anchorId && anchorId !== tree.id) {
    const extended = extendAfter(document, rungId, tree, anchorId, node, branchId)
    return extended ? { document: extended, id: node.id } : { document }
  }
  if (!tree && anchorId) return { document }
  const extraCondition = tree ? appendNode(tree, node, branchId) : node
  const place = { branchId, tree: extraCondition }
  return { document: updateRungById(document, rungId, (rung) => setTree(rung, place, extraCondition)), id: node.id }
}

const appendNode = (tree: LadderLogicNode, node: LadderLogicNode, owner: string) =>
  tree.type === 'series' ? { ...tree, children: [...tree.children, node] } : seriesOf([tree, node], owner)

/** Where a branch leaves the conditions, counted depth first; -1 for one that leaves nowhere. */
function junctionPositions(rung: LadderRung): (branch: LadderOutputBranch) => number {
  const ids = collectNodeIds(rung.condition, new Set<string>())
  for (const { extraCondition } of rung.outputBranches ?? []) if (extraCondition) collectNodeIds(extraCondition, ids)
  const positions = new Map([...ids].map((id, position) => [id, position]))
  return ({ junctionNodeId }) => (junctionNodeId ? (positions.get(junctionNodeId) ?? -1) : Number.POSITIVE_INFINITY)
}

/** A new output at the right end of a node. Branches that leave further right are drawn, and so stored, first. */
export function addOutputBranch(document: PlcProgramDocument, rungId: string, junctionNodeId: string): Added {
  const rung = findRung(document, rungId)
  const place = rung && findTree(rung, junctionNodeId)
  if (!rung || !place) return { document }
  const id = makeNodeId('ob', rungId)
  const branch: LadderOutputBranch = {
    id,
    junctionNodeId,
    ...(place.branchId && { parentBranchId: place.branchId }),
    actions: [createDefaultAction(document, { id }, 'coil')],
  }
  const position = junctionPositions(rung)
  const outputBranches = [...(rung.outputBranches ?? []), branch].sort((a, b) => {
    const [left, right] = [position(a), position(b)]
    return left === right ? 0 : right - left
  })
  return { document: updateRungById(document, rungId, () => ({ ...rung, outputBranches })), id }
}
