// Edits of a single condition element; it keeps its id and comment. The document itself comes back when nothing changes.
import { readTypedAddress } from './address.ts'
import { makeDefaultCompare, makeDefaultContact, makeRloNode } from './defaults.ts'
import { defaultWordArea } from './dialects.ts'
import { isGroup, seriesPosition } from './logic-tree.ts'
import { clampInt, nextInCycle, readTypedOperand } from './operands.ts'
import { isReal, realsOf } from './reals.ts'
import { type Added, findRung, replaceLogicNodeInRung } from './rungs.ts'
import { addOutputBranchCondition, insertLogicNode } from './topology.ts'
import type { LadderCompare, LadderLogicNode, LadderOperand, LadderRung, PlcProgramDocument } from './types.ts'

/**
 * What a caller may ask for, not a node type: the seven keys lead to four types of element,
 * `contact`, `rlo`, `compare` and `const`.
 */
export type ContactKey = 'no' | 'nc' | 'rising' | 'falling' | 'rlo-not' | 'compare' | 'const'

/** Edge contacts without an address are edges of the power that arrives. */
const RLO_OPS: Readonly<Record<string, string>> = { 'rlo-not': 'not', rising: 'rise', falling: 'fall' }
/**
 * Read both ways by `setContactAddress`: by key when an edge gets an address, by value when it
 * loses one. `not` has no entry, so an inverter never turns into a contact.
 */
const EDGE_OPS: Readonly<Record<string, string>> = { rise: 'rising', fall: 'falling' }

/**
 * Builds the element for a key, with a new id. `rising` and `falling` give an `rlo` node here,
 * never a contact, as a new element has no typed address yet.
 */
function makeInput(document: PlcProgramDocument, rung: LadderRung, key: ContactKey): LadderLogicNode {
  if (key === 'compare') return makeDefaultCompare(document, rung)
  if (key in RLO_OPS) return makeRloNode(rung.id, RLO_OPS[key]!)
  // A constant needs no address; the contact is built only to lend it an id.
  const contact = makeDefaultContact(document, rung, key === 'const' ? 'no' : key)
  return key === 'const' ? { id: contact.id, type: 'const', value: true } : contact
}

/** Where the view's slots are: in the main condition, or with `branchId` in that of an output branch. */
export interface InputPlace {
  /** Among the top-level elements; it goes before the anchor. */
  index?: number
  /** The element that the new one follows. */
  anchorId?: string
  branchId?: string
}

/** A new element; without a place it stands at the end. */
export function insertInput(
  document: PlcProgramDocument,
  rungId: string,
  key: ContactKey,
  { branchId, ...place }: InputPlace = {},
): Added {
  const rung = findRung(document, rungId)
  // With an unknown rung the document comes back alone, and nothing is created.
  if (!rung) return { document }
  const node = makeInput(document, rung, key)
  // In an output branch only the anchor is handed on; `index` has a meaning in the main condition
  // alone.
  return branchId
    ? addOutputBranchCondition(document, rungId, branchId, node, place.anchorId)
    : insertLogicNode(document, rungId, node, place)
}

/** `node` in the place of another one. */
const inPlaceOf = (old: LadderLogicNode, node: LadderLogicNode): LadderLogicNode => ({
  ...node,
  id: old.id,
  ...(old.comment !== undefined && { comment: old.comment }),
})

/**
 * Changes what kind of element stands at a place. A contact on X3 set to `nc` stays on X3; set to
 * `compare`, it gives way to a new comparison with default operands, and X3 is dropped.
 */
export function setContactOperation(
  document: PlcProgramDocument,
  rungId: string,
  nodeId: string,
  key: ContactKey,
): PlcProgramDocument {
  // Looked up here as well because `makeInput` derives the new id from the rung.
  const rung = findRung(document, rungId)
  if (!rung) return document
  return replaceLogicNodeInRung(document, rungId, nodeId, (old) => {
    // A group holds other elements, and replacing it by a single one would lose them.
    if (isGroup(old)) return old
    const keepsAddress = old.type === 'contact' && old.ref && (key === 'no' || key === 'nc')
    return keepsAddress ? { ...old, op: key } : inPlaceOf(old, makeInput(document, rung, key))
  })
}

const CONTACT_CYCLE = ['no', 'nc', 'rising', 'falling']

/** The next kind of contact; its address stays. */
export const cycleContact = (document: PlcProgramDocument, rungId: string, nodeId: string) =>
  replaceLogicNodeInRung(document, rungId, nodeId, (node) => {
    if (node.type === 'contact') return { ...node, op: nextInCycle(CONTACT_CYCLE, node.op) }
    // An inverter (`not`) takes the second path too and becomes `rise`; from there the steps only
    // alternate between `rise` and `fall`.
    return node.type === 'rlo' ? { ...node, op: node.op === 'rise' ? 'fall' : 'rise' } : node
  })

/** An address as it was typed. Without one, an edge contact becomes an edge of the power; others keep theirs. */
export const setContactAddress = (document: PlcProgramDocument, rungId: string, nodeId: string, address: string) =>
  replaceLogicNodeInRung(document, rungId, nodeId, (node) => {
    const ref = readTypedAddress(document.dialect, address)
    // Text that gives no address leaves the element alone. Only blank text goes on, as the wish to
    // remove the address.
    if (!ref && address.trim()) return node
    if (node.type === 'contact') {
      if (ref) return ref === node.ref ? node : { ...node, ref }
      // A `rising` contact finds `rise` and becomes an `rlo` node; `no` and `nc` find nothing, and
      // the contact keeps its address.
      const edge = Object.keys(EDGE_OPS).find((op) => EDGE_OPS[op] === node.op)
      return edge ? inPlaceOf(node, { id: node.id, type: 'rlo', op: edge }) : node
    }
    // From here on the node has no address of its own, so blank text has nothing to remove.
    if (node.type !== 'rlo' || !ref || !Object.hasOwn(EDGE_OPS, node.op)) return node
    // The way back: `rise` with X2 typed becomes a `rising` contact on X2, under the same id.
    return inPlaceOf(node, { id: node.id, type: 'contact', op: EDGE_OPS[node.op]!, ref })
  })

/** Blank text removes the comment. */
export const setNodeComment = (document: PlcProgramDocument, rungId: string, nodeId: string, text: string) =>
  replaceLogicNodeInRung(document, rungId, nodeId, (node) => {
    const { comment, ...rest } = node
    // Blank becomes `undefined`, the same as a missing comment, so wiping out what isn't there
    // counts as no change. `rest` lacks the key altogether instead of holding an `undefined`.
    const wanted = text.trim() || undefined
    if (comment === wanted) return node
    return wanted ? { ...node, comment: wanted } : (rest as LadderLogicNode)
  })

const COMPARE_CYCLE = ['gt', 'ge', 'eq', 'lt', 'le', 'ne']

export const cycleCompareOp = (document: PlcProgramDocument, rungId: string, nodeId: string) =>
  replaceLogicNodeInRung(document, rungId, nodeId, (node) =>
    node.type === 'compare' ? { ...node, op: nextInCycle(COMPARE_CYCLE, node.op) } : node,
  )

type CompareSide = 'left' | 'right'

/**
 * The common path of the edits to one side of a comparison. `change` sees that operand and the
 * opposite one; `undefined` from it, or a node that is no comparison, leaves the element as it is.
 */
const changeOperand = (
  document: PlcProgramDocument,
  rungId: string,
  nodeId: string,
  side: CompareSide,
  change: (operand: LadderOperand, other: LadderOperand) => LadderOperand | undefined,
) =>
  replaceLogicNodeInRung(document, rungId, nodeId, (node) => {
    const operand = node.type === 'compare' ? change(node[side], node[side === 'left' ? 'right' : 'left']) : undefined
    return operand ? { ...(node as LadderCompare), [side]: operand } : node
  })

/**
 * Goes from constant to address to constant; `fx` puts a bit group between the last two. Each step
 * starts afresh, at D0, X0 or 0 in `fx`, and the former address or value isn't kept.
 */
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
  side: CompareSide,
) => changeOperand(document, rungId, nodeId, side, (operand) => nextOperandKind(operand, document.dialect))

/** An address or bit group as it was typed. */
export const setCompareAddress = (
  document: PlcProgramDocument,
  rungId: string,
  nodeId: string,
  side: CompareSide,
  text: string,
) =>
  changeOperand(document, rungId, nodeId, side, (operand) =>
    readTypedOperand(text, operand, { dialect: document.dialect, maxNibbles: document.dialect === 'fx' ? 4 : 0 }),
  )

/**
 * The opposite side decides whether fractions are allowed. Next to a real 3.7 stays; otherwise it
 * becomes 3, and -3.7 becomes -3. `|| 0` turns NaN into 0, and also the -0 that truncating -0.5
 * gives.
 */
export const setCompareConstant = (
  document: PlcProgramDocument,
  rungId: string,
  nodeId: string,
  side: CompareSide,
  value: number,
) =>
  changeOperand(document, rungId, nodeId, side, (_, other) => ({
    kind: 'const',
    value: isReal(realsOf(document), other) ? value : Math.trunc(value) || 0,
  }))

/**
 * A missing count is taken as 1. The limits of 1 and 4 hold after the step, so going up from 4
 * stays at 4. Operands that aren't bit groups are left alone.
 */
export const adjustNibbleCount = (
  document: PlcProgramDocument,
  rungId: string,
  nodeId: string,
  side: CompareSide,
  step: number,
) =>
  changeOperand(document, rungId, nodeId, side, (operand) =>
    operand.kind === 'bitGroup'
      ? { ...operand, nibbleCount: clampInt((operand.nibbleCount ?? 1) + step, 1, 4) }
      : undefined,
  )

/**
 * Takes missing ids, as when nothing is selected, and then answers no to both. The first of three
 * elements can only go right, a lone one nowhere.
 */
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
