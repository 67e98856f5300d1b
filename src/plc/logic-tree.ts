// Condition trees: look-ups and rewrites. A rewrite gives a new tree and shares every part that didn't change; when
// nothing changed, it gives the tree itself.
import { makeNodeId } from './ids.ts'
import type { LadderGroup, LadderLogicNode } from './types.ts'

export const isGroup = (node: LadderLogicNode): node is LadderGroup =>
  node.type === 'series' || node.type === 'parallel'
const childrenOf = (node: LadderLogicNode) => (isGroup(node) ? node.children : [])

/** The top-level elements of a condition, as they stand side by side on the rung. */
export const topLevelNodes = (condition: LadderLogicNode): readonly LadderLogicNode[] =>
  condition.type === 'series' ? condition.children : [condition]

export function findNodeById(node: LadderLogicNode | undefined, id: string | undefined): LadderLogicNode | undefined {
  if (!node || !id) return undefined
  if (node.id === id) return node
  for (const child of childrenOf(node)) {
    const found = findNodeById(child, id)
    if (found) return found
  }
  return undefined
}

/** The group that directly holds the node. */
export function findParent(node: LadderLogicNode, id: string): LadderGroup | undefined {
  if (!isGroup(node)) return undefined
  if (node.children.some((child) => child.id === id)) return node
  for (const child of node.children) {
    const found = findParent(child, id)
    if (found) return found
  }
  return undefined
}

export function seriesPosition(node: LadderLogicNode, id: string): { index: number; total: number } | undefined {
  const parent = findParent(node, id)
  if (parent?.type !== 'series') return undefined
  return { index: parent.children.findIndex((child) => child.id === id), total: parent.children.length }
}

export function collectNodeIds(node: LadderLogicNode, ids: Set<string>): Set<string> {
  ids.add(node.id)
  for (const child of childrenOf(node)) collectNodeIds(child, ids)
  return ids
}

export const asSeries = (node: LadderLogicNode): LadderGroup & { type: 'series' } =>
  node.type === 'series'
    ? (node as LadderGroup & { type: 'series' })
    : { id: makeNodeId('series', 'wrap'), type: 'series', children: [node] }

export const seriesOf = (nodes: LadderLogicNode[], owner: string): LadderLogicNode =>
  nodes.length === 1 ? nodes[0]! : { id: makeNodeId('series', owner), type: 'series', children: nodes }

export const parallelOf = (nodes: LadderLogicNode[], owner: string): LadderGroup => ({
  id: makeNodeId('parallel', owner),
  type: 'parallel',
  children: nodes,
})

/** The tree in which the node with that id is replaced by `change` of it. */
export function mapNodeById(
  node: LadderLogicNode,
  id: string,
  change: (node: LadderLogicNode) => LadderLogicNode,
): LadderLogicNode {
  if (!id) return node
  if (node.id === id) return change(node)
  if (!isGroup(node)) return node
  for (const [index, child] of node.children.entries()) {
    const changed = mapNodeById(child, id, change)
    if (changed !== child) return { ...node, children: node.children.with(index, changed) }
  }
  return node
}

const replaceChildren = (tree: LadderLogicNode, group: LadderGroup, children: LadderLogicNode[]) =>
  mapNodeById(tree, group.id, () => ({ ...group, children }))

export interface InsertResult {
  inserted: boolean
  node: LadderLogicNode
}

/** The node changes places with its neighbour in the series that holds it directly. */
export function moveInSeries(
  tree: LadderLogicNode,
  id: string,
  step: -1 | 1,
): { done: boolean; node: LadderLogicNode } {
  const parent = findParent(tree, id)
  const from = parent?.children.findIndex((child) => child.id === id) ?? -1
  const neighbour = parent?.children[from + step]
  if (parent?.type !== 'series' || !neighbour || from + step < 0) return { done: false, node: tree }
  const children = parent.children.with(from, neighbour).with(from + step, parent.children[from]!)
  return { done: true, node: replaceChildren(tree, parent, children) }
}

/** A further branch right after `targetId`, when that is a direct branch of a parallel group. */
function insertParallelSiblingAfter(tree: LadderLogicNode, targetId: string, newNode: LadderLogicNode): InsertResult {
  const parent = findParent(tree, targetId)
  if (parent?.type !== 'parallel') return { inserted: false, node: tree }
  const index = parent.children.findIndex((child) => child.id === targetId)
  return { inserted: true, node: replaceChildren(tree, parent, parent.children.toSpliced(index + 1, 0, newNode)) }
}

/** Target and new node in a new parallel group. */
function insertParallelInTree(tree: LadderLogicNode, targetId: string, newNode: LadderLogicNode): InsertResult {
  const node = mapNodeById(tree, targetId, (target) => parallelOf([target, newNode], targetId))
  return { inserted: node !== tree, node }
}

/** The new node in parallel to the target, or to the whole tree when there is no target. */
export function insertParallelAt(
  tree: LadderLogicNode,
  owner: string,
  targetId: string | undefined,
  newNode: LadderLogicNode,
): InsertResult {
  if (!targetId) return { inserted: true, node: parallelOf([tree, newNode], owner) }
  const sibling = insertParallelSiblingAfter(tree, targetId, newNode)
  return sibling.inserted ? sibling : insertParallelInTree(tree, targetId, newNode)
}

/** After the anchor inside its series; an anchor that is a branch of a parallel group has its branch extended. */
export function insertAfterInTree(tree: LadderLogicNode, anchorId: string, newNode: LadderLogicNode): InsertResult {
  const parent = findParent(tree, anchorId)
  if (!parent) return { inserted: false, node: tree }
  const index = parent.children.findIndex((child) => child.id === anchorId)
  if (parent.type === 'series') {
    return { inserted: true, node: replaceChildren(tree, parent, parent.children.toSpliced(index + 1, 0, newNode)) }
  }
  const branch = parent.children[index]!
  const longer: LadderLogicNode =
    branch.type === 'series'
      ? { ...branch, children: [...branch.children, newNode] }
      : seriesOf([branch, newNode], anchorId)
  return { inserted: true, node: replaceChildren(tree, parent, parent.children.with(index, longer)) }
}

type Side = 'left' | 'right'

export interface PrunedTree {
  /** Nothing when no node is left. */
  node?: LadderLogicNode
  /** Groups that gave way: old id to what now stands at each of their ends. */
  replaced: Map<string, Readonly<Record<Side, string>>>
}

/** What stands where one end of a group was; nothing for a node that is still there, or is gone for good. */
export function successorOf(replaced: PrunedTree['replaced'], id: string | undefined, side: Side): string | undefined {
  let successor: string | undefined
  for (let next = replaced.get(id ?? ''); next; next = replaced.get(successor)) successor = next[side]
  return successor
}

/**
 * The tree without a node. A group left with one child gives way to it, an emptied one goes too, and what then is a
 * series in a series, or a parallel group in another, becomes part of the outer one.
 */
export function pruneNode(tree: LadderLogicNode, id: string, replaced: PrunedTree['replaced'] = new Map()): PrunedTree {
  if (tree.id === id) return { replaced }
  if (!isGroup(tree)) return { node: tree, replaced }
  const index = tree.children.findIndex((child) => findNodeById(child, id))
  if (index < 0) return { node: tree, replaced }
  const { node: child } = pruneNode(tree.children[index]!, id, replaced)
  const inner = child && isGroup(child) && child.type === tree.type ? child : undefined
  const parts = inner?.children ?? (child ? [child] : [])
  if (inner?.type === 'series') replaced.set(inner.id, { left: parts[0]!.id, right: parts.at(-1)!.id })
  // The ways of a parallel group have no ends of their own.
  if (inner?.type === 'parallel') replaced.set(inner.id, { left: tree.id, right: tree.id })
  const children = tree.children.toSpliced(index, 1, ...parts)
  if (!children.length) return { replaced }
  if (children.length > 1) return { node: { ...tree, children }, replaced }
  const [last] = children
  replaced.set(tree.id, { left: last!.id, right: last!.id })
  return { node: last, replaced }
}
