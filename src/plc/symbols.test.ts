/*
 * Checks that naming an address changes what its contact shows, and that exactly the rungs that
 * look different are reported. The programs have one contact per rung, with ids counted from r0
 * and c0, which the expected lists rely on.
 */
import { expect, test } from 'vitest'
import { setContactAddress } from './condition-edits.ts'
import { displayFormat } from './display.ts'
import { createEmptyPlcDocument } from './document.ts'
import { changedRungIds, setSymbol, symbolFor } from './symbols.ts'
import type { Dialect, LadderRung, PlcProgramDocument } from './types.ts'

const program = (dialect: Dialect, ...refs: string[]): PlcProgramDocument => {
  const rung = (ref: string, index: number): LadderRung => ({
    id: `r${index}`,
    title: '',
    condition: { id: `c${index}`, type: 'contact', op: 'no', ref },
    actions: [],
  })
  return { ...createEmptyPlcDocument(dialect), rungs: refs.map(rung) }
}

const spellings: [dialect: Dialect, typed: string, stored: string, shown: string][] = [
  ['fx', 'X010', 'X10', '启动(X010)'],
  ['fx', 'm05', 'M5', '启动(M5)'],
  ['siemens', 'I1.3', 'I11', '启动:I1.3'],
]
test.each(spellings)('%s: a name for %s shows on its contact', (dialect, typed, stored, shown) => {
  // The M99 rung is there to stay out of the list of changed ones.
  const before = program(dialect, stored, 'M99')
  const after = setSymbol(before, typed, ' 启动 ')
  expect(displayFormat(dialect, after.metadata.symbolTable).formatDeviceRef(stored)).toBe(shown)
  expect(changedRungIds(before, after)).toEqual(['r0'])
  expect(symbolFor(after, stored)?.address).toBe(stored)
  expect(setSymbol(after, stored, '').metadata.symbolTable).toEqual([])
})

test('rungs that hang on a changed one change with it', () => {
  const before = program('fx', 'X0', 'X1', 'X2')
  before.rungs[2]!.branchFrom = { rungId: 'r0', nodeId: 'c0' }
  // Nothing in r2 itself differs; it is listed because it starts at r0.
  expect(changedRungIds(before, setContactAddress(before, 'r0', 'c0', 'X5'))).toEqual(['r0', 'r2'])
  // FX inputs are numbered in octal, so X9 is no address and the edit changes nothing.
  expect(changedRungIds(before, setContactAddress(before, 'r0', 'c0', 'X9'))).toEqual([])
})
