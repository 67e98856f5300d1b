/*
 * Builds random rungs from numbered seeds, exports each one to text and runs the drawing and the
 * text side by side. One machine interprets the ladder itself, the other the exported statement
 * list or Structured Text, and each works on a memory of its own. Both get the same input values
 * before a scan, and the bits and the counter must agree after it. The memories last for all scans
 * of a seed, so edges, latched bits and counts carry over from one scan to the next.
 */
import { expect, test } from 'vitest'
import { createEmptyPlcDocument } from '#plc/document.ts'
import { LadderMachine, type Memory, StatementListMachine, StructuredTextMachine } from '#plc/testing/machines.ts'
import { Random } from '#plc/testing/random.ts'
import type {
  Dialect,
  LadderAction,
  LadderLogicNode,
  LadderOutputBranch,
  LadderRung,
  PlcProgramDocument,
} from '#plc/types.ts'
import { exportPlcSource } from './index.ts'

const plain = { includeHeader: false, includeRungComments: false }
const program = (
  dialect: Dialect,
  rungs: LadderRung[],
  metadata = { name: '', description: '' },
): PlcProgramDocument => ({
  ...createEmptyPlcDocument(dialect),
  metadata,
  rungs,
})

/**
 * Inputs and the word get new values before each scan and are only read by the rung. Bits are
 * written by its actions and read back by its contacts, so the order of the actions matters too.
 */
interface Devices {
  inputs: string[]
  bits: string[]
  word: string
}
const DEVICES = {
  siemens: { inputs: ['I0', 'I1', 'I9'], bits: ['Q0', 'Q1', 'M0', 'M8', 'V10.3'], word: 'VW0' },
  fx: { inputs: ['X0', 'X1', 'X10'], bits: ['Y0', 'Y1', 'M0', 'M8'], word: 'D0' },
} satisfies Record<string, Devices>

/** A rung of any shape that the editor can draw. */
function randomRung(random: Random, { inputs, bits, word }: Devices, siemens: boolean): LadderRung {
  // Branches and pin inputs refer to nodes and actions by id, so one counter numbers everything in
  // the rung.
  let count = 0
  const id = () => `n${count++}`
  const { pick } = random
  const times = <Item>(most: number, make: (index: number) => Item) => random.many(random.between(1, most), make)

  function node(depth: number): LadderLogicNode {
    const kind = random.below(100)
    // Depth falls by one per group, which ends the recursion. At depth 0 a draw of 20 passes both
    // group tests and ends as an edge or negation of the power, so these are frequent among the
    // innermost nodes.
    if (depth && kind < 25) return { id: id(), type: 'series', children: times(3, () => node(depth - 1)) }
    if (depth && kind < 55) return { id: id(), type: 'parallel', children: times(3, () => node(depth - 1)) }
    if (kind < 62) return { id: id(), type: 'rlo', op: pick(['rise', 'fall', 'not']) }
    if (kind < 66) return { id: id(), type: 'const', value: random.chance(70) }
    if (kind < 80) {
      const op = pick(['eq', 'ne', 'gt', 'ge', 'lt', 'le'])
      // M0 and M8 are among the twelve bits of the group.
      const isGroup = !siemens && random.chance(50)
      const left = isGroup
        ? ({ kind: 'bitGroup', ref: 'M0', nibbleCount: 3 } as const)
        : ({ kind: 'device', ref: word } as const)
      // With only M0 and M8 written, the group can hold just 0, 1, 256 (bit 8) or 257. The word is
      // compared within the same narrow range that the scans give it, so that equality really
      // occurs.
      const value = isGroup ? pick([0, 1, 256, 257]) : random.between(300, 303)
      return { id: id(), type: 'compare', op, left, right: { kind: 'const', value } }
    }
    return {
      id: id(),
      type: 'contact',
      op: pick(['no', 'no', 'nc', 'rising', 'falling']),
      ref: pick([...inputs, ...bits]),
    }
  }
  function action(): LadderAction {
    // For FX the fixed 100 skips both special cases and leaves only coils.
    const kind = siemens ? random.below(100) : 100
    if (kind < 10) return { id: id(), type: 'ctu', counter: 'C0', preset: { kind: 'const', value: 3 } }
    if (kind < 20) return { id: id(), type: pick(['sr', 'rs']), bit: pick(bits) }
    return { id: id(), type: 'coil', op: pick(['out', 'out', 'set', 'rst']), target: pick(bits) }
  }

  const children = times(4, () => node(2))
  const actions = times(2, action)
  // The editor keeps branches in this order: the ones that leave last come first.
  const outputBranches: LadderOutputBranch[] = []
  for (const junction of children.toReversed()) {
    if (random.chance(60)) continue
    const extra = { id: id(), type: 'series', children: times(2, () => node(1)) } as const
    const branch = { id: id(), junctionNodeId: junction.id, extraCondition: extra, actions: times(2, action) }
    if (random.chance(30)) {
      // This junction lies in the extra condition of the branch, not in that of the rung, so it is
      // found only through the parent's id.
      const hanging = {
        id: id(),
        junctionNodeId: extra.children[0]!.id,
        parentBranchId: branch.id,
        actions: [action()],
      }
      outputBranches.push(hanging)
    }
    outputBranches.push(branch)
  }
  const PINS: Readonly<Record<string, string>> = { ctu: 'R', sr: 'R', rs: 'R1' }
  // Only the rung's own actions get a side input; the same types on a branch run with nothing
  // connected.
  for (const { id: actionId, type } of actions) {
    const pin = PINS[type]
    if (pin)
      outputBranches.push({
        id: id(),
        kind: 'pinInput',
        target: { actionId, pin },
        extraCondition: node(1),
        actions: [],
      })
  }
  return { id: 'rung', title: '', condition: { id: id(), type: 'series', children }, actions, outputBranches }
}

/**
 * The plain number counts bits: I9 is byte 1, bit 1, because 9 = 1 * 8 + 1. Names not listed, such
 * as V10.3 and VW0, are the same on both sides.
 */
const SIEMENS_NAMES: Readonly<Record<string, string>> = {
  I0: 'I0.0',
  I1: 'I0.1',
  I9: 'I1.1',
  Q0: 'Q0.0',
  Q1: 'Q0.1',
  M0: 'M0.0',
  M8: 'M1.0',
}

test.each(['siemens', 'fx'] as const)('%s: the exported text does what the ladder does', (dialect) => {
  const devices = DEVICES[dialect]
  const nameOf = (device: string) => (dialect === 'siemens' ? (SIEMENS_NAMES[device] ?? device) : device)
  for (let seed = 1; seed <= 200; seed++) {
    // Rung and input values come from one generator, so an added or moved draw changes what a seed
    // stands for.
    const random = new Random(seed)
    const rung = randomRung(random, devices, dialect === 'siemens')
    const text = exportPlcSource(program(dialect, [rung]), plain)
    const [drawn, exported]: Memory[] = [new Map(), new Map()]
    const ladder = new LadderMachine(drawn!)
    const machine = dialect === 'siemens' ? new StatementListMachine(exported!) : new StructuredTextMachine(exported!)
    for (let scan = 0; scan < 12; scan++) {
      const values = [
        ...devices.inputs.map((name) => [name, random.below(2)] as const),
        [devices.word, random.between(300, 303)] as const,
      ]
      for (const [name, value] of values) {
        drawn!.set(name, value)
        exported!.set(nameOf(name), value)
      }
      ladder.scan(rung)
      machine.scan(text)
      for (const name of [...devices.bits, 'C0']) {
        // A device that a machine has not written yet counts as 0.
        const [expected, actual] = [drawn!.get(name) ?? 0, exported!.get(nameOf(name)) ?? 0]
        if (expected !== actual)
          expect.fail(`seed ${seed}, scan ${scan}: ${name} is ${actual}\n${JSON.stringify(rung)}\n${text}`)
      }
    }
  }
})
