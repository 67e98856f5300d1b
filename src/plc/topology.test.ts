import { expect, test } from 'vitest'
import {
  addRungAction,
  insertRungAction,
  removeRungAction,
  replaceRungAction,
  setActionPreset,
  setCoilOp,
  stepActionPreset,
} from './action-edits.ts'
import {
  adjustNibbleCount,
  type ContactKey,
  cycleCompareOperandKind,
  setContactAddress,
  setContactOperation,
} from './condition-edits.ts'
import { makeDefaultCompare, makeDefaultContact, makeRloNode } from './defaults.ts'
import { createEmptyPlcDocument } from './document.ts'
import { engineProgramToDocument, toEngineProgram } from './engine-program.ts'
import { exportPlcSource } from './export/index.ts'
import { getPinInputNames, getSupportedActions } from './instructions/index.ts'
import { findNodeById, isGroup } from './logic-tree.ts'
import { applyPulseOutputSetup } from './pulse-setup.ts'
import { removeLogicNode } from './removal.ts'
import { allActions, moveRung, removeRung } from './rungs.ts'
import { Random } from './testing/random.ts'
import {
  addOutputBranch,
  addOutputBranchCondition,
  addParallelBranchAtNode,
  addParallelOverRange,
  addParallelSibling,
  insertLogicNode,
  moveLogicNode,
} from './topology.ts'
import { DIALECTS, type LadderLogicNode, type LadderRung, type PlcProgramDocument } from './types.ts'

function freeze<Value>(value: Value): Value {
  if (typeof value !== 'object' || value === null || Object.isFrozen(value)) return value
  Object.values(value).forEach(freeze)
  return Object.freeze(value)
}

const nodesOf = (node: LadderLogicNode): LadderLogicNode[] => [
  node,
  ...(isGroup(node) ? node.children.flatMap(nodesOf) : []),
]
const rungNodes = (rung: LadderRung) => [
  ...nodesOf(rung.condition),
  ...(rung.outputBranches ?? []).flatMap(({ extraCondition }) => (extraCondition ? nodesOf(extraCondition) : [])),
]

/** What must hold in every document, whatever was done to it. */
function faults(document: PlcProgramDocument): string[] {
  const found: string[] = []
  const ids = document.rungs.flatMap((rung) => [
    rung.id,
    ...rungNodes(rung).map((node) => node.id),
    ...allActions(rung).map((action) => action.id),
    ...(rung.outputBranches ?? []).map((branch) => branch.id),
  ])
  for (const [index, id] of ids.entries()) if (ids.indexOf(id) !== index) found.push(`id twice: ${id}`)
  for (const rung of document.rungs) {
    const nodes = new Set(rungNodes(rung).map((node) => node.id))
    const branches = new Map(rung.outputBranches?.map((branch) => [branch.id, branch]))
    if (rung.outputBranches && !branches.size) found.push(`${rung.id} keeps an empty list of branches`)
    for (const branch of branches.values()) {
      const { junctionNodeId, parentBranchId, target } = branch
      if (junctionNodeId && !nodes.has(junctionNodeId)) found.push(`${branch.id} joins at ${junctionNodeId}`)
      const parent = parentBranchId ? branches.get(parentBranchId) : undefined
      if (parentBranchId && !findNodeById(parent?.extraCondition, junctionNodeId)) {
        found.push(`${branch.id} hangs on ${parentBranchId}, which doesn't hold ${junctionNodeId}`)
      }
      const box = target && rung.actions.find((action) => action.id === target.actionId)
      if (target && !getPinInputNames(box?.type ?? '').includes(target.pin)) found.push(`${branch.id} feeds nothing`)
    }
    const from = rung.branchFrom
    const source = document.rungs.find((other) => other.id === from?.rungId)
    if (from && !(source && rungNodes(source).some((node) => node.id === from.nodeId))) {
      found.push(`${rung.id} starts at ${from.rungId} ${from.nodeId}`)
    }
    for (const node of rungNodes(rung)) {
      if (isGroup(node) && !node.children.length && node !== rung.condition) found.push(`${node.id} is empty`)
    }
  }
  return found
}

const CONTACT_KEYS: ContactKey[] = ['no', 'nc', 'rising', 'falling', 'rlo-not', 'compare', 'const']

type Edit = (document: PlcProgramDocument, rung: LadderRung, random: Random) => PlcProgramDocument
const anyNode = (rung: LadderRung, random: Random) => random.pick(rungNodes(rung)).id
const anyAction = (rung: LadderRung, random: Random) => random.pick(allActions(rung))?.id ?? ''

const EDITS: Record<string, Edit> = {
  contact: (document, rung) => insertLogicNode(document, rung.id, makeDefaultContact(document, rung)),
  contactAt: (document, rung, random) =>
    insertLogicNode(document, rung.id, makeDefaultContact(document, rung, 'nc'), { index: random.below(4) }),
  compareAfter: (document, rung, random) =>
    insertLogicNode(document, rung.id, makeDefaultCompare(document, rung), { anchorId: anyNode(rung, random) }),
  parallel: (document, rung, random) => addParallelBranchAtNode(document, rung.id, anyNode(rung, random)),
  parallelAll: (document, rung) => addParallelBranchAtNode(document, rung.id),
  range: (document, rung, random) =>
    addParallelOverRange(document, rung.id, anyNode(rung, random), anyNode(rung, random)),
  sibling: (document, rung, random) => addParallelSibling(document, rung.id, anyNode(rung, random)),
  move: (document, rung, random) => moveLogicNode(document, rung.id, anyNode(rung, random), random.pick([-1, 1])),
  remove: (document, rung, random) => removeLogicNode(document, rung.id, anyNode(rung, random)),
  operation: (document, rung, random) =>
    setContactOperation(document, rung.id, anyNode(rung, random), random.pick(CONTACT_KEYS)),
  address: (document, rung, random) =>
    setContactAddress(document, rung.id, anyNode(rung, random), random.pick(['', 'M20'])),
  operand: (document, rung, random) => cycleCompareOperandKind(document, rung.id, anyNode(rung, random), 'left'),
  nibbles: (document, rung, random) => adjustNibbleCount(document, rung.id, anyNode(rung, random), 'left', 1),
  output: (document, rung, random) => addOutputBranch(document, rung.id, anyNode(rung, random)),
  outputCondition: (document, rung, random) => {
    const branch = random.pick(rung.outputBranches ?? [])
    const anchor =
      branch?.extraCondition && random.below(2) ? random.pick(nodesOf(branch.extraCondition)).id : undefined
    return addOutputBranchCondition(document, rung.id, branch?.id ?? '', () => makeRloNode(rung.id, 'not'), anchor)
  },
  action: (document, rung, random) =>
    addRungAction(document, rung.id, random.pick(getSupportedActions(document.dialect)), anyAction(rung, random)),
  branchAction: (document, rung, random) =>
    insertRungAction(document, rung.id, 'coil', { index: 0, branchId: random.pick(rung.outputBranches ?? [])?.id }),
  replace: (document, rung, random) =>
    replaceRungAction(document, rung.id, anyAction(rung, random), random.pick(getSupportedActions(document.dialect))),
  removeAction: (document, rung, random) => removeRungAction(document, rung.id, anyAction(rung, random)),
  coilOp: (document, rung, random) => setCoilOp(document, rung.id, anyAction(rung, random), 'rst'),
  step: (document, rung, random) => stepActionPreset(document, rung.id, anyAction(rung, random), -100),
  preset: (document, rung, random) => setActionPreset(document, rung.id, anyAction(rung, random), 7),
  pulses: (document, rung, random) =>
    applyPulseOutputSetup(document, rung.id, anyAction(rung, random), { mode: random.pick(['pto', 'pwm']) }),
  rung: (document, _, random) => {
    const [empty] = createEmptyPlcDocument(document.dialect).rungs
    const number = random.below(1e9)
    const condition = { ...empty!.condition, id: `series-${number}` }
    return { ...document, rungs: [...document.rungs, { ...empty!, id: `rung-${number}`, condition }] }
  },
  branchRung: (document, rung, random) => {
    const source = random.pick(document.rungs)
    if (source === rung) return document
    const side = random.pick(['left', 'right'] as const)
    const branchFrom = { rungId: source.id, nodeId: anyNode(source, random), side }
    return { ...document, rungs: document.rungs.map((other) => (other === rung ? { ...rung, branchFrom } : other)) }
  },
  moveRung: (document, rung, random) => moveRung(document, rung.id, random.pick([-1, 1])),
  removeRung: (document, rung) => removeRung(document, rung.id),
}

const sequences = DIALECTS.flatMap((dialect) => Array.from({ length: 12 }, (_, seed) => ({ dialect, seed })))
test.each(sequences)('$dialect holds together through random edits, seed $seed', ({ dialect, seed }) => {
  const random = new Random(seed)
  let document = freeze(createEmptyPlcDocument(dialect))
  for (let count = 0; count < 120; count++) {
    const rung = random.pick(document.rungs)
    // Removals are as frequent as the program is long, so that it keeps a readable size.
    const name = rungNodes(rung).length > 25 ? 'remove' : random.pick(Object.keys(EDITS))
    const next = freeze(EDITS[name]!(document, rung, random))
    expect(faults(next), `${name}, edit ${count}`).toEqual([])
    for (const other of next.rungs) {
      const before = document.rungs.find(({ id }) => id === other.id)
      if (other.id !== rung.id && before && !before.branchFrom) expect(other).toBe(before)
    }
    document = next
  }
  expect(exportPlcSource(document)).not.toMatch(/undefined|NaN|null/)
  const engine = JSON.parse(JSON.stringify(toEngineProgram(document)))
  expect(JSON.parse(JSON.stringify(toEngineProgram(engineProgramToDocument(engine))))).toEqual(engine)
})
