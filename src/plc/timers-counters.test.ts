import { expect, test } from 'vitest'
import {
  counterDirectionRelay,
  effectiveTimeBase,
  siemensTimerBandText,
  timerPresetOperand,
} from './timers-counters.ts'

const bases: [dialect: string, type: string, timer: string, explicit: number | undefined, baseMs: number][] = [
  ['siemens', 'ton', 'T37', undefined, 100],
  ['siemens', 'ton', 'T32', 10, 1],
  ['siemens', 'tonr', 'T37', 10, 10],
  ['siemens', 'tonr', 'T37', undefined, 100],
  ['fx', 'ton', 'T250', undefined, 100],
  ['fx', 'ton', 't246', undefined, 1],
  ['fx', 'ton', 'T600', undefined, 100],
  ['inovance-h', 'ton', 'T0', 10, 10],
]
test.each(bases)('%s %s on %s (own base %s) counts in %i ms', (dialect, type, timer, explicit, baseMs) => {
  expect(effectiveTimeBase(timer, type, dialect, explicit)).toBe(baseMs)
})

test('only 32-bit up/down counters have a direction relay', () => {
  expect(['C199', 'C200', 'c234', 'C235', 'D200'].map(counterDirectionRelay)).toEqual([null, 8200, 8234, null, null])
})

test('the numbers of a Siemens timer type as a text', () => {
  expect(siemensTimerBandText('tonr')).toBe('T0、T1-T4、T5-T31、T64、T65-T68、T69-T95')
})

test('an old preset in milliseconds becomes a whole count of at least 1', () => {
  expect(timerPresetOperand({ presetMs: 260 }, 100)).toEqual({ kind: 'const', value: 3 })
  expect(timerPresetOperand({ presetMs: 1 }, 100)).toEqual({ kind: 'const', value: 1 })
})
