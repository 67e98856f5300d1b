/*
 * Checks how address texts become flat bit indexes and how those turn back into labels. Siemens
 * bytes count eight bits each, so V1.0 is 8, while X addresses are octal, so X10 is 8 and X8 is no
 * address at all.
 */
import { expect, test } from 'vitest'
import { collectBits, formatWatchKey, listWordBits } from './watch-addresses.ts'

const bits: [area: string, text: string | undefined, indexes: number[]][] = [
  ['I', 'I0.3', [3]],
  ['i', 'I3', [3]],
  ['Q', 'I0.3', []],
  ['V', 'V1.0', [8]],
  ['X', 'X10', [8]],
  ['X', 'X8', []],
  ['X', undefined, []],
]
test.each(bits)('area %s takes from %s the bits %o', (area, text, indexes) => {
  const found = new Set<number>()
  collectBits(area, text, 1, found)
  expect([...found]).toEqual(indexes)
})

test('a bit group spreads into its bits', () => {
  const found = new Set<number>()
  collectBits('M', 'M0', 16, found)
  // Text that gives no address in area M adds nothing, so the set keeps its 16 bits.
  collectBits('M', 'X99', 16, found)
  expect(found.size).toBe(16)
})

test('a Siemens word spreads into its bits, highest first', () => {
  // Position 0 is index 8 * 0 + 16 - 1 = 15, hence Q1.7; position 8 is index 7, hence Q0.7.
  const labels = listWordBits('QW', 0, new Map([[15, true]]))!
  expect(labels).toHaveLength(16)
  expect([labels[0], labels[8], labels[15]]).toEqual([
    { label: 'Q1.7', on: true },
    { label: 'Q0.7', on: false },
    { label: 'Q0.0', on: false },
  ])
  expect(listWordBits('SMB', 2, new Map())?.[0]?.label).toBe('SM2.7')
  expect([listWordBits('VW', 0, new Map()), listWordBits('Q', 0, new Map())]).toEqual([undefined, undefined])
})

test('watched bits read as on the device', () => {
  expect([formatWatchKey('siemens', 'M', 9), formatWatchKey('siemens', 'V', 9), formatWatchKey('fx', 'X', 8)]).toEqual([
    'M1.1',
    'V1.1',
    'X010',
  ])
})
