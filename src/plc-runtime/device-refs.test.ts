import { expect, test } from 'vitest'
import type { EngineRung, PlcEngineProgram } from '#plc/types.ts'
import { collectOperandAddresses, formatDeviceRef, listWordDevices, readWordDevices } from './device-refs.ts'

const ref = (area: string, index: number) => ({ area, index })
const device = (area: string, index: number) => ({ kind: 'device' as const, ref: ref(area, index) })

const groups: [nibbles: number | undefined, bits: number][] = [
  [2, 8],
  [12, 32],
  [undefined, 4],
]
test.each(groups)('a group of %s nibbles names %i bits', (nibbleCount, bits) => {
  const found = new Set<string>()
  collectOperandAddresses({ kind: 'bitGroup', ref: ref('Y', 0), nibbleCount }, found)
  // A Set keeps the order of insertion, so the last entry is the highest bit. Two nibbles give 8
  // bits, ending in Y:7; twelve would give 48 but stop at 32, ending in Y:31; a missing count is
  // taken as one nibble.
  expect([found.size, [...found].at(-1)]).toEqual([bits, `Y:${bits - 1}`])
})

/** VW10 in the condition, in an action and in a branch; bits beside them. */
const rung: EngineRung = {
  id: 'D:1',
  title: '',
  condition: {
    id: 'series',
    type: 'series',
    children: [
      { id: 'a', type: 'compare', op: 'GE', left: device('VW', 10), right: { kind: 'const', value: 5 } },
      { id: 'b', type: 'contact', op: 'NO', ref: ref('M', 1) },
    ],
  },
  actions: [{ id: 'mov', type: 'mov', source: device('VW', 10), target: ref('VD', 4) }],
  outputBranches: [
    {
      id: 'branch',
      extraCondition: { id: 'c', type: 'compare', op: 'LT', left: device('D', 5), right: device('R', 2) },
      actions: [{ id: 'out', type: 'coil', op: 'OUT', target: ref('Q', 0) }],
    },
  ],
}
const program: PlcEngineProgram = { version: '', metadata: { name: '', description: '' }, scanDefaultMs: 10 }

const dialects: [dialect: string, words: string[]][] = [
  ['siemens', ['VW10', 'VD4']],
  ['fx', ['D5']],
  ['inovance-h', ['D5', 'R2']],
  ['another', ['D5']],
]
test.each(dialects)('words that a program for %s names, each once', (dialect, words) => {
  // A program may carry its rungs under either key, and both must give the same words in the same
  // order.
  for (const list of ['networks', 'rungs'])
    expect(listWordDevices({ ...program, [list]: [rung] }, dialect).map(formatDeviceRef)).toEqual(words)
  expect(listWordDevices(program, dialect)).toEqual([])
})

test('a word that cannot be read hides no other', () => {
  // D7 throws and is left out of the result, D8 reads 12, and D9 gives undefined, which is
  // reported as 0.
  const getDevice = ({ index }: { index: number }) => {
    if (index === 7) throw new Error('设备不存在')
    return index === 8 ? 12 : undefined
  }
  expect(readWordDevices({ getDevice }, [ref('D', 7), ref('D', 8), ref('D', 9)])).toEqual({ D8: 12, D9: 0 })
  expect(readWordDevices(undefined, [ref('D', 8)])).toEqual({})
})
