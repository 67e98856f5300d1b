/*
 * Checks which place in a stored list an MS300 pin takes its entry from, depending on the list's
 * length, and the order in which the ACS510's table is put together.
 */
import { expect, test } from 'vitest'
import { acs510Parameters, ms300SavedPin } from './panel-tables.ts'

/**
 * With 28 stored pins, pin 6 reads place 6 + 2 = 8; pin 27 would need place 29, past the end, and
 * gets none.
 */
const cases: [string, Parameters<typeof ms300SavedPin>, number | undefined][] = [
  ['28 stored pins: the first five keep their place', [28, 5], 5],
  ['28 stored pins: the others moved by two', [28, 6], 8],
  ['28 stored pins: beyond the list', [28, 27], undefined],
  ['27 stored pins: by the old number', [27, 21, 20], 20],
  ['27 stored pins: a pin that is new', [27, 8], undefined],
  ['any other count: as they are', [26, 8, 20], 8],
]
for (const [name, args, place] of cases) test(name, () => expect(ms300SavedPin(...args)).toBe(place))

test('the fault functions stand between the main table and the panel display', () => {
  const row = (code: string) => ({ code, group: 0, name: '', defaultValue: 0 })
  const codes = acs510Parameters([row('0101')], [row('3402')]).map(({ code }) => code)
  expect(codes).toEqual(['0101', '3002', '3017', '3018', '3019', '3402'])
})
