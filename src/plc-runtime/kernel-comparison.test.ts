/*
 * Runs random programs side by side on a plain interpreter and on two kernels, one scanned with
 * traces and one through the fast step. All three get the same inputs, forces and scan times. The
 * traced kernel is compared with the interpreter after every scan, the fast one with the traced
 * kernel at the end of a program.
 */
import { expect, test } from 'vitest'
import { getSupportedActions } from '#plc/instructions/index.ts'
import { Random } from '#plc/testing/random.ts'
import { DIALECTS, type Dialect, type PlcEngineProgram } from '#plc/types.ts'
import type { LogicTrace, ScanResult } from './kernel-types.ts'
import { HIDDEN, testKernel } from './testing/kernel.ts'
import { randomProgram } from './testing/random-programs.ts'
import { ReferencePlc } from './testing/reference-plc.ts'

/**
 * 10 ms is listed three times so that it is drawn more often than the rest.
 */
const SCAN_TIMES = [10, 10, 10, 20, 1, 100, 470, 30_000]
const PROGRAMS = 20
const SCANS = 20

const [traced, fast] = await Promise.all([testKernel(), testKernel()])

/**
 * Flattens a trace into pairs of node id and result, a node before its children. The pairs become
 * an object later, so ids must be unique within a program.
 */
const results = ({ id, result, children }: LogicTrace): [string, boolean][] => [
  [id, result],
  ...children.flatMap(results),
]
const nodeResults = ({ logicTraces }: ScanResult) => Object.fromEntries(Object.values(logicTraces).flatMap(results))

function compare(dialect: Dialect, program: PlcEngineProgram, random: Random) {
  // The interpreter is new for each program while the kernels are reused, so init and loadProgram
  // must leave nothing behind from the program before.
  const reference = new ReferencePlc(dialect, program)
  for (const kernel of [traced, fast]) {
    kernel.init(dialect)
    kernel.loadProgram(program)
  }
  const input = dialect === 'siemens' ? 'I' : 'X'
  for (let scan = 0; scan < SCANS; scan++) {
    // All draws are made in every scan, even when no device is forced, so the random sequence
    // doesn't shift with the deed.
    const ref = { area: input, index: random.below(8) }
    const value = random.chance(50)
    const ms = random.pick(SCAN_TIMES)
    const forced = { area: 'M', index: random.below(8) }
    const deed = random.below(10)
    reference.memory.turn(ref, value)
    // The fast kernel is left out here because it receives the same input through stepFast below.
    traced.setDevice(ref.area, ref.index, value)
    if (deed === 0) {
      reference.memory.force(forced, value)
      for (const kernel of [traced, fast]) kernel.setForcedDevice(forced.area, forced.index, value)
    } else if (deed === 1) {
      reference.memory.release(forced)
      for (const kernel of [traced, fast]) kernel.releaseForcedDevice(forced.area, forced.index)
    }
    reference.scan(ms)
    const result = traced.scan(ms)
    const { cycle, rungStates, outputBranchStates, runtimeSnapshot, stepTransitions } = result
    expect({ cycle, rungStates, outputBranchStates, runtimeSnapshot, stepTransitions }).toEqual({
      cycle: reference.cycle,
      rungStates: reference.rungStates,
      outputBranchStates: reference.branchStates,
      runtimeSnapshot: reference.runtimeSnapshot,
      stepTransitions: reference.stepTransitions,
    })
    expect(nodeResults(result)).toEqual(Object.fromEntries(reference.leaving))
    expect(traced.getStateSnapshot()).toEqual(reference.stateSnapshot)
    fast.stepFast([{ ref, value }], [], ms)
  }
  // Timers, counters and memory carry over from scan to scan, so a lasting difference in the fast
  // path still shows here.
  expect(fast.getStateSnapshot()).toEqual(traced.getStateSnapshot())
  expect(fast.getRuntimeSnapshot()).toEqual(traced.getRuntimeSnapshot())
}

for (const dialect of DIALECTS)
  test(`${dialect}: random programs run as in the plain interpreter`, () => {
    const types = [...getSupportedActions(dialect), ...HIDDEN[dialect]]
    for (let seed = 1; seed <= PROGRAMS; seed++) {
      const program = randomProgram(seed, dialect, types, 8)
      try {
        compare(dialect, program, new Random(seed))
      } catch (error) {
        // The seed sets both the program and its inputs, so it is all that is needed to repeat a
        // failure.
        if (error instanceof Error) error.message = `seed ${seed}: ${error.message}`
        throw error
      }
    }
  })
