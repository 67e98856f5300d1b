import { afterEach, expect, test, vi } from 'vitest'
import { makeNodeId } from './ids.ts'

afterEach(() => vi.useRealTimers())

test('ids of one millisecond differ in their last two characters', () => {
  vi.useFakeTimers({ now: Number.parseInt('1003v28', 36) })
  expect(makeNodeId('contact', 'r1')).toBe('contact-r1-3v2800')
  expect(makeNodeId('contact', 'r1')).toBe('contact-r1-3v2801')
  vi.advanceTimersByTime(1)
  expect(makeNodeId('series', 'r1')).toBe('series-r1-3v2900')
})
