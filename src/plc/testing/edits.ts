// Random edits of a program, as fingers make them, and what must hold after each.
import { cycleCoilOp, insertRungAction, removeRungAction, replaceRungAction, setCoilOp } from '#plc/action-edits.ts'
import {
  adjustNibbleCount,
  type ContactKey,
  cycleCompareOp,
  cycleCompareOperandKind,
  cycleContact,
  insertInput,
  setCompareAddress,
  setCompareConstant,
  setContactAddress,
  setContactOperation,
  setNodeComment,
} from '#plc/condition-edits.ts'
import { DATA_TYPES } from '#plc/data-types.ts'
import { allAreas } from '#plc/dialect-queries.ts'
import { findInstructionDefinition, getPinInputNames, getSupportedActions } from '#plc/instructions/index.ts'
import { findNodeById, isGroup } from '#plc/logic-tree.ts'
import {
  adjustActionNibbles,
  cycleDataType,
  cycleOperandKind,
  setActionAddress,
  setActionConstant,
  setActionNumber,
  setDataType,
  setFxDouble,
  stepActionNumber,
} from '#plc/param-edits.ts'
import { stepActionPreset } from '#plc/preset-edits.ts'
import { applyPulseOutputSetup } from '#plc/pulse-setup.ts'
import { removeLogicNode } from '#plc/removal.ts'
import { addCounterDirectionRung, addRung, moveRung, removeRung, setRungTitle } from '#plc/rung-edits.ts'
import { type Added, allActions } from '#plc/rungs.ts'
import { setSymbol } from '#plc/symbols.ts'
import {
  addOutputBranch,
  addParallelBranchAtNode,
  addParallelOverRange,
  addParallelSibling,
  moveLogicNode,
} from '#plc/topology.ts'
import type { DataType, LadderAction, LadderLogicNode, LadderRung, PlcProgramDocument } from '#plc/types.ts'
import type { Random } from './random.ts'

/**
 * Freezes a value and all that its fields lead to, and returns the same value. An edit that writes
 * into a frozen document then throws, since modules run in strict mode.
 */
export function freeze<Value>(value: Value): Value {
  // What is already frozen is taken as frozen all the way down. That saves walking again through
  // the parts that an edited document shares with the one before, but an object frozen only at its
  // top would keep loose contents.
  if (typeof value !== 'object' || value === null || Object.isFrozen(value)) return value
  Object.values(value).forEach(freeze)
  return Object.freeze(value)
}

/**
 * The node itself comes first, then its descendants in depth-first order.
 */
const nodesOf = (node: LadderLogicNode): LadderLogicNode[] => [
  node,
  ...(isGroup(node) ? node.children.flatMap(nodesOf) : []),
]
const rungNodes = (rung: LadderRung) => [
  ...nodesOf(rung.condition),
  ...(rung.outputBranches ?? []).flatMap(({ extraCondition }) => (extraCondition ? nodesOf(extraCondition) : [])),
]

/** What must hold in every document, whatever was done to it. */
export function faults(document: PlcProgramDocument): string[] {
  // Each broken rule adds one line of text, so an empty list means that the document holds
  // together.
  const found: string[] = []
  // Rungs, nodes, actions and output branches share one space of ids: a contact may not have the
  // id of an action in another rung either.
  const ids = document.rungs.flatMap((rung) => [
    rung.id,
    ...rungNodes(rung).map((node) => node.id),
    ...allActions(rung).map((action) => action.id),
    ...(rung.outputBranches ?? []).map((branch) => branch.id),
  ])
  // indexOf finds the first place of an id, so each later use is reported and the first is not.
  // For a, b, a only index 2 differs from its first place, 0.
  for (const [index, id] of ids.entries()) if (ids.indexOf(id) !== index) found.push(`id twice: ${id}`)
  for (const rung of document.rungs) {
    const nodes = new Set(rungNodes(rung).map((node) => node.id))
    const branches = new Map(rung.outputBranches?.map((branch) => [branch.id, branch]))
    // withBranches leaves the field out when no branch remains, so an empty list shows that an
    // edit went around it.
    if (rung.outputBranches && !branches.size) found.push(`${rung.id} keeps an empty list of branches`)
    for (const branch of branches.values()) {
      const { junctionNodeId, parentBranchId, target } = branch
      // A junction may lie in the main condition or in the extra condition of some branch, but it
      // has to be in the same rung.
      if (junctionNodeId && !nodes.has(junctionNodeId)) found.push(`${branch.id} joins at ${junctionNodeId}`)
      const parent = parentBranchId ? branches.get(parentBranchId) : undefined
      // A branch with a parent is held to more: its junction must be in the extra condition of
      // that very parent. A parent that no longer exists is reported here as well.
      if (parentBranchId && !findNodeById(parent?.extraCondition, junctionNodeId)) {
        found.push(`${branch.id} hangs on ${parentBranchId}, which doesn't hold ${junctionNodeId}`)
      }
      // Only the rung's own actions are searched, so a pin input that points at an action of an
      // output branch is a fault. So is one that names a pin the action doesn't have.
      const box = target && rung.actions.find((action) => action.id === target.actionId)
      if (target && !getPinInputNames(box?.type ?? '').includes(target.pin)) found.push(`${branch.id} feeds nothing`)
    }
    const from = rung.branchFrom
    const source = document.rungs.find((other) => other.id === from?.rungId)
    // The start must name a node that exists now in the rung it names, whether in the main
    // condition or in an output branch. This is what shows an edit that forgot to move its branch
    // rungs along.
    if (from && !(source && rungNodes(source).some((node) => node.id === from.nodeId))) {
      found.push(`${rung.id} starts at ${from.rungId} ${from.nodeId}`)
    }
    for (const node of rungNodes(rung)) {
      // The main condition alone may be an empty group, as in a new rung or after its last node
      // went. Any other group has to go when its last child does.
      if (isGroup(node) && !node.children.length && node !== rung.condition) found.push(`${node.id} is empty`)
    }
  }
  return found
}

const CONTACT_KEYS: readonly ContactKey[] = ['no', 'nc', 'rising', 'falling', 'rlo-not', 'compare', 'const']
const ACTION_KEYS = ['coil-set', 'coil-rst']

/**
 * The rung must come from the document that is passed with it. Edits that add something may return
 * an Added instead, which editAtRandom unpacks.
 */
type Edit = (document: PlcProgramDocument, rung: LadderRung, random: Random) => PlcProgramDocument | Added

/**
 * There is always something to pick, because the list starts with the root of the main condition.
 * That root can be picked too, so edits also get whole groups.
 */
const anyNode = (rung: LadderRung, random: Random) => random.pick(rungNodes(rung)).id
/**
 * A rung without actions gives an empty id, so the edits also meet an action that they can't find.
 */
const anyAction = (rung: LadderRung, random: Random) => random.pick(allActions(rung))?.id ?? ''
const anyKey = ({ dialect }: PlcProgramDocument, random: Random) =>
  random.pick([...getSupportedActions(dialect), ...ACTION_KEYS])
const side = (random: Random) => random.pick(['left', 'right'] as const)

/** What people type: addresses in every spelling, constants, groups of bits, and nonsense. */
const typed = ({ dialect }: PlcProgramDocument, random: Random): string => {
  const address = random.pick(allAreas(dialect)) + random.below(40)
  // Bits of a Siemens byte run from 0 to 7, so an 8 here makes an address that must be turned
  // down.
  const bit = dialect === 'siemens' ? `.${random.below(9)}` : ''
  return random.pick([
    address,
    address.toLowerCase(),
    address + bit,
    ` ${address} `,
    '17',
    'K8',
    `K${random.below(9)}${address}`,
    '',
    'Ö',
  ])
}

/** One of the action's fields, changed by `edit`. */
const field =
  (
    edit: (
      document: PlcProgramDocument,
      rungId: string,
      actionId: string,
      key: keyof LadderAction,
      random: Random,
    ) => PlcProgramDocument,
  ): Edit =>
  (document, rung, random) => {
    // A rung may have no actions, and an action may have no definition or no fields. Each of these
    // leaves the list of keys empty and the document as it was. When there are keys, there was an
    // action, which is why it can be used below without a check.
    const action = random.pick(allActions(rung))
    const definition = action && findInstructionDefinition(action.type)
    const keys = definition ? [...definition.params.map(({ key }) => key), ...definition.otherAddresses] : []
    return keys.length ? edit(document, rung.id, action!.id, random.pick(keys), random) : document
  }

/**
 * The key of an entry is the name that RandomEdit reports. Targets are drawn without regard to
 * their kind, so an edit is often asked for something that doesn't fit, such as the next
 * comparison operator of a plain contact, and has to cope with it.
 */
const EDITS: Record<string, Edit> = {
  input: (document, rung, random) => insertInput(document, rung.id, random.pick(CONTACT_KEYS)),
  // The index isn't measured against the condition, so it may lie beyond the end of a short one.
  inputAt: (document, rung, random) =>
    insertInput(document, rung.id, random.pick(CONTACT_KEYS), { index: random.below(4) }),
  inputAfter: (document, rung, random) =>
    insertInput(document, rung.id, random.pick(CONTACT_KEYS), { anchorId: anyNode(rung, random) }),
  inputOfBranch: (document, rung, random) => {
    const branch = random.pick(rung.outputBranches ?? [])
    // The undefined in front stands for an input without an anchor. If the rung has no branches,
    // branch and anchor are both undefined and the call is that of a plain input.
    const anchors = branch?.extraCondition ? [undefined, ...nodesOf(branch.extraCondition).map(({ id }) => id)] : []
    return insertInput(document, rung.id, random.pick(CONTACT_KEYS), {
      branchId: branch?.id,
      anchorId: random.pick(anchors),
    })
  },
  parallel: (document, rung, random) => addParallelBranchAtNode(document, rung.id, anyNode(rung, random)),
  parallelAll: (document, rung) => addParallelBranchAtNode(document, rung.id),
  // The two ends are drawn independently: they may be the same node, stand in reverse order or
  // belong to different trees.
  range: (document, rung, random) =>
    addParallelOverRange(document, rung.id, anyNode(rung, random), anyNode(rung, random)),
  sibling: (document, rung, random) => addParallelSibling(document, rung.id, anyNode(rung, random)),
  move: (document, rung, random) => moveLogicNode(document, rung.id, anyNode(rung, random), random.pick([-1, 1])),
  remove: (document, rung, random) => removeLogicNode(document, rung.id, anyNode(rung, random)),
  operation: (document, rung, random) =>
    setContactOperation(document, rung.id, anyNode(rung, random), random.pick(CONTACT_KEYS)),
  contact: (document, rung, random) => cycleContact(document, rung.id, anyNode(rung, random)),
  address: (document, rung, random) =>
    setContactAddress(document, rung.id, anyNode(rung, random), typed(document, random)),
  comment: (document, rung, random) =>
    setNodeComment(document, rung.id, anyNode(rung, random), random.pick(['', '门'])),
  compareOp: (document, rung, random) => cycleCompareOp(document, rung.id, anyNode(rung, random)),
  compareKind: (document, rung, random) =>
    cycleCompareOperandKind(document, rung.id, anyNode(rung, random), side(random)),
  compareAddress: (document, rung, random) =>
    setCompareAddress(document, rung.id, anyNode(rung, random), side(random), typed(document, random)),
  // A constant with a fraction, also for comparisons of whole numbers.
  compareConstant: (document, rung, random) =>
    setCompareConstant(document, rung.id, anyNode(rung, random), side(random), 2.5),
  nibbles: (document, rung, random) => adjustNibbleCount(document, rung.id, anyNode(rung, random), side(random), 1),
  output: (document, rung, random) => addOutputBranch(document, rung.id, anyNode(rung, random)),
  action: (document, rung, random) =>
    insertRungAction(document, rung.id, anyKey(document, random), { index: random.below(2) }),
  actionOfBranch: (document, rung, random) =>
    insertRungAction(document, rung.id, anyKey(document, random), {
      branchId: random.pick(rung.outputBranches ?? [])?.id,
    }),
  replace: (document, rung, random) =>
    replaceRungAction(document, rung.id, anyAction(rung, random), anyKey(document, random)),
  removeAction: (document, rung, random) => removeRungAction(document, rung.id, anyAction(rung, random)),
  coilOp: (document, rung, random) => setCoilOp(document, rung.id, anyAction(rung, random), 'rst'),
  cycleCoil: (document, rung, random) => cycleCoilOp(document, rung.id, anyAction(rung, random)),
  step: (document, rung, random) => stepActionPreset(document, rung.id, anyAction(rung, random), -100),
  fieldAddress: field((document, rungId, actionId, key, random) =>
    setActionAddress(document, rungId, actionId, key, typed(document, random)),
  ),
  fieldConstant: field((document, rungId, actionId, key, random) =>
    setActionConstant(document, rungId, actionId, key, random.pick([0, -3.5, 99999])),
  ),
  fieldKind: field(cycleOperandKind),
  fieldNibbles: field((document, rungId, actionId, key) => adjustActionNibbles(document, rungId, actionId, key, 3)),
  fieldNumber: field((document, rungId, actionId, key, random) =>
    setActionNumber(document, rungId, actionId, key, random.pick([-5, 3, 1e6])),
  ),
  fieldStep: field((document, rungId, actionId, key) => stepActionNumber(document, rungId, actionId, key, -1)),
  double: (document, rung, random) => setFxDouble(document, rung.id, anyAction(rung, random), random.chance(70)),
  // Drawn from all data types, including those that the instruction doesn't allow.
  dataType: (document, rung, random) =>
    setDataType(document, rung.id, anyAction(rung, random), random.pick(Object.keys(DATA_TYPES) as DataType[])),
  cycleDataType: (document, rung, random) => cycleDataType(document, rung.id, anyAction(rung, random)),
  pulses: (document, rung, random) =>
    applyPulseOutputSetup(document, rung.id, anyAction(rung, random), { mode: random.pick(['pto', 'pwm']) }),
  // The symbol table belongs to the document, so the rung plays no part. A blank name removes the
  // entry, and the address may be nonsense.
  symbol: (document, _, random) => setSymbol(document, typed(document, random), random.pick(['', '启动'])),
  title: (document, rung) => setRungTitle(document, rung.id, ''),
  rung: (document) => addRung(document),
  // FX counters are 16 bits wide up to C199 and 32 bits from C200 on, so the range has both kinds.
  direction: (document, rung, random) => addCounterDirectionRung(document, rung.id, `C${random.between(198, 236)}`),
  // Built right here instead of by an edit function. It replaces any earlier start of the rung,
  // and a rung never starts at itself.
  branchRung: (document, rung, random) => {
    const source = random.pick(document.rungs)
    if (source === rung) return document
    const branchFrom = { rungId: source.id, nodeId: anyNode(source, random), side: side(random) }
    // The rung is found by identity, which works because it was picked from this same document.
    return { ...document, rungs: document.rungs.map((other) => (other === rung ? { ...rung, branchFrom } : other)) }
  },
  moveRung: (document, rung, random) => moveRung(document, rung.id, random.pick([-1, 1])),
  removeRung: (document, rung) => removeRung(document, rung.id),
}

export interface RandomEdit {
  name: string
  /**
   * The rung as it was before the edit; the new document may hold a changed one or none with its
   * id.
   */
  rung: LadderRung
  document: PlcProgramDocument
  /** What an edit that adds something says it added. */
  added?: string
}

/** One edit of a random kind. Removals grow as frequent as the program is long, so that it keeps a readable size. */
export function editAtRandom(document: PlcProgramDocument, random: Random): RandomEdit {
  // A document has to come in with at least one rung. It can't run out of them here, since
  // removeRung keeps the last.
  const rung = random.pick(document.rungs)
  const crowded = rungNodes(rung).length > 25
  // A crowded rung comes first: with 26 nodes, groups included, it loses one even if the document
  // has 61 rungs. Below both limits each kind of edit is in the draw, removals among them.
  const name = crowded ? 'remove' : document.rungs.length > 60 ? 'removeRung' : random.pick(Object.keys(EDITS))
  const result = EDITS[name]!(document, rung, random)
  // An Added has a document field and a program has none, which tells the two results apart. The
  // id stays undefined when nothing was added.
  return 'document' in result
    ? { name, rung, document: result.document, added: result.id }
    : { name, rung, document: result }
}
