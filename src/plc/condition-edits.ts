// Edits of a single condition element; it keeps its id and comment.
import { makeDefaultCompare, makeDefaultContact, makeRloNode } from './defaults.ts'
import { defaultWordArea } from './dialects.ts'
import { isGroup, seriesPosition } from './logic-tree.ts'
import { clampInt } from './operands.ts'
import { findNode, findRung, replaceLogicNodeInRung } from './rungs.ts'
import type { LadderLogicNode, LadderOperand, PlcProgramDocument, RloNode } from './types.ts'

export type ContactKey = 'no' | 'nc' | 'rising' | 'falling' | 'rlo-not' | 'compare' | 'const'

/** Edge contacts without an address are edges of the power that arrives. */
const RLO_OPS: Readonly<Record<string, string>> = { 'rlo-not': 'not', rising: 'rise', falling: 'fall' }
const EDGE_OPS: Readonly<Record<string, string>> = { rise: 'rising', fall: 'falling' }

/** `node` in the place of another one. */
const inPlaceOf = (old: LadderLogicNode, node: LadderLogicNode): LadderLogicNode => ({
  ...node,
  id: old.id,
  ...(old.comment !== undefined && { comment: old.comment }),
})

export function setContactOperation(
  document: PlcProgramDocument,
  rungId: string,
  nodeId: string,
  key: ContactKey,
): PlcProgramDocument {
  const rung = findRung(document, rungId)
  if (!rung) return document
  return replaceLogicNodeInRung(document, rungId, nodeId, (old) => {
    if (isGroup(old)) return old
    if (key === 'compare') return inPlaceOf(old, makeDefaultCompare(document, rung))
    if (key === 'const') return inPlaceOf(old, { id: old.id, type: 'const', value: true })
    if (key in RLO_OPS) return inPlaceOf(old, makeRloNode(rungId, RLO_OPS[key]!))
    if (old.type === 'contact' && old.ref) return { ...old, op: key }
    return inPlaceOf(old, makeDefaultContact(document, rung, key))
  })
}

export const setContactAddress = (document: PlcProgramDocument, rungId: string, nodeId: string, address: string) =>
  replaceLogicNodeInRung(document, rungId, nodeId, (node) => {
    const ref = address.trim()
    if (node.type === 'contact') {
      if (ref) return { ...node, ref }
      const edge = Object.keys(EDGE_OPS).find((op) => EDGE_OPS[op] === node.op)
      return edge ? inPlaceOf(node, { id: node.id, type: 'rlo', op: edge }) : node
    }
    if (node.type !== 'rlo' || !ref || !Object.hasOwn(EDGE_OPS, node.op)) return node
    return inPlaceOf(node, { id: node.id, type: 'contact', op: EDGE_OPS[node.op]!, ref })
  })

function nextOperandKind(operand: LadderOperand, dialect: string): LadderOperand {
  if (operand.kind === 'const') return { kind: 'device', ref: `${defaultWordArea(dialect)}0` }
  return operand.kind === 'device' && dialect === 'fx'
    ? { kind: 'bitGroup', ref: 'X0', nibbleCount: 1 }
    : { kind: 'const', value: 0 }
}

export const cycleCompareOperandKind = (
  document: PlcProgramDocument,
  rungId: string,
  nodeId: string,
  side: 'left' | 'right',
) =>
  replaceLogicNodeInRung(document, rungId, nodeId, (node) =>
    node.type === 'compare' ? { ...node, [side]: nextOperandKind(node[side], document.dialect) } : node,
  )

export const adjustNibbleCount = (
  document: PlcProgramDocument,
  rungId: string,
  nodeId: string,
  side: 'left' | 'right',
  step: number,
) =>
  replaceLogicNodeInRung(document, rungId, nodeId, (node) => {
    const operand = node.type === 'compare' ? node[side] : undefined
    if (operand?.kind !== 'bitGroup') return node
    return {
      ...node,
      [side]: { ...operand, nibbleCount: clampInt((operand.nibbleCount ?? 1) + step, 1, 4) },
    } as typeof node
  })

export function seriesMoveAbility(
  document: PlcProgramDocument,
  rungId: string | undefined,
  nodeId: string | undefined,
) {
  const rung = findRung(document, rungId)
  const position = rung && nodeId ? seriesPosition(rung.condition, nodeId) : undefined
  return {
    canMoveLeft: position !== undefined && position.index > 0,
    canMoveRight: position !== undefined && position.index < position.total - 1,
  }
}

export function findRloNode(document: PlcProgramDocument, rungId: string, nodeId: string): RloNode | undefined {
  const rung = findRung(document, rungId)
  const node = rung && findNode(rung, nodeId)
  return node?.type === 'rlo' ? node : undefined
}
