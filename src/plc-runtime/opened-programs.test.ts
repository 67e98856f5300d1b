/*
 * Checks that opening a stored program for the editor doesn't change what it does. `compare` loads
 * the program into two kernels, one as it was stored and one after `openPlcDocument`, gives both
 * the same inputs and wants equal device states after every scan. It is fed with the built-in
 * examples, with random programs of each dialect and with one written by hand. Both kernels are
 * shared by all comparisons, so each starts with `init`.
 */
import { expect, test } from 'vitest'
import { engineProgramToDocument, toEngineProgram } from '#plc/engine-program.ts'
import { builtInExampleItems } from '#plc/examples/index.ts'
import { getSupportedActions, hasPinInputs } from '#plc/instructions/index.ts'
import { openPlcDocument } from '#plc/opening.ts'
import { Random } from '#plc/testing/random.ts'
import { DIALECTS, type PlcEngineProgram, type PlcProgramDocument } from '#plc/types.ts'
import { validateLadderDocument } from '#plc/validate/index.ts'
import { testKernel } from './testing/kernel.ts'
import { randomProgram } from './testing/random-programs.ts'

const [stored, opened] = await Promise.all([testKernel(), testKernel()])

/** Branches hang on the condition of another one, never on a bare wire. */
const withSoundParents = (document: PlcProgramDocument): PlcProgramDocument => ({
  ...document,
  rungs: document.rungs.map((rung) => ({
    ...rung,
    outputBranches: rung.outputBranches?.map((branch) => {
      const parent = rung.outputBranches!.find(({ id }) => id === branch.parentBranchId)
      return parent && !parent.extraCondition ? { ...branch, parentBranchId: undefined } : branch
    }),
  })),
})

function compare(program: PlcEngineProgram, seed: number) {
  // Both sides are made from this mended form, so the mending itself can't show up as a
  // difference.
  const before = withSoundParents(engineProgramToDocument(program))
  const document = openPlcDocument(before)
  for (const { actions, outputBranches = [] } of document.rungs) {
    const lengths = [actions, ...outputBranches.map((branch) => branch.actions)].map(({ length }) => length)
    // After opening, a rung's main line and each of its branches hold at most one action.
    expect(Math.max(...lengths)).toBeLessThanOrEqual(1)
  }
  const programs = [before, document].map(toEngineProgram)
  for (const [index, kernel] of [stored, opened].entries()) {
    kernel.init(document.dialect)
    kernel.loadProgram(programs[index]!)
  }
  const random = new Random(seed)
  const area = document.dialect === 'siemens' ? 'I' : 'X'
  for (let scan = 0; scan < 20; scan++) {
    // Drawn once per scan, outside the loop over the kernels, so that both get the same input. The
    // fixed seed makes a failing run repeatable.
    const [index, on] = [random.below(8), random.chance(50)]
    for (const kernel of [stored, opened]) {
      kernel.setDevice(area, index, on)
      kernel.scan(10)
    }
    expect(opened.getStateSnapshot(), `scan ${scan}`).toEqual(stored.getStateSnapshot())
  }
}

test('the editor shows each output of a stored program, and it runs as before', () => {
  for (const { data } of builtInExampleItems) {
    compare(data, 1)
    expect(validateLadderDocument(openPlcDocument(data)).errors).toEqual([])
  }
  for (const dialect of DIALECTS) {
    // A box with side inputs goes first in its rung, so what stood before it would run later.
    const types = getSupportedActions(dialect).filter((type) => !hasPinInputs(type, dialect))
    for (let seed = 1; seed <= 30; seed++) compare(randomProgram(seed, dialect, types, 6), seed)
  }
})

test('several Siemens boxes in one rung stay with their side inputs', () => {
  const box = (id: string, index: number) => ({ id, type: 'ctu', counter: { area: 'C', index }, preset: 1 })
  const contact = (id: string, index: number) => ({ id, type: 'contact', op: 'NO', ref: { area: 'I', index } })
  const reset = (id: string, actionId: string, index: number) => ({
    id,
    kind: 'pinInput',
    target: { actionId, pin: 'R' },
    extraCondition: contact(`${id} c`, index),
    actions: [],
  })
  // Two counters share a rung and each has its own reset input, I1 and I2. If a reset went to the
  // wrong box or got lost on opening, C0 and C1 would soon differ between the kernels.
  const rung = {
    id: 'r',
    title: '',
    condition: contact('c', 0),
    actions: [box('one', 0), box('two', 1)],
    outputBranches: [reset('reset one', 'one', 1), reset('reset two', 'two', 2)],
  }
  const program = { version: 'siemens-0.1', dialect: 'siemens', scanDefaultMs: 10, networks: [rung] }
  compare(program as never, 3)
})
