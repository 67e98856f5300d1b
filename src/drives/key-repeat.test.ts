import { expect, test } from 'vitest'
import { ManualClock } from '#clock.ts'
import { KeyRepeat } from './key-repeat.ts'

test('a held key steps at once, then ever faster; another key has to wait', () => {
  const clock = new ManualClock()
  const repeat = new KeyRepeat<string>(clock)
  const steps: string[] = []
  expect(repeat.start('UP', (count) => steps.push(`${clock.now()}:${count}`))).toBe(true)
  expect(repeat.start('DOWN', () => steps.push('down'))).toBe(false)
  clock.advance(1400)
  expect(steps).toEqual(['0:1', '500:1', '680:1', '860:1', '1040:1', '1220:5', '1330:5'])
  clock.advance(1100)
  expect(steps.at(-1)).toMatch(/:10$/)
  expect(repeat.stop('DOWN')).toBe(false)
  expect(repeat.stop('UP')).toBe(true)
  const count = steps.length
  clock.advance(1000)
  expect(steps).toHaveLength(count)
})
