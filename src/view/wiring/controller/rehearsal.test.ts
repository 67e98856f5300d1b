/*
 * Steps through the rehearsal to its end, reading motor and lamp while each step still stands.
 */
import { expect, test } from 'vitest'
import { rehearsal } from './rehearsal.ts'

test('the motor that nobody sees runs and stops again, with its lamps', () => {
  const seen = Array.from(rehearsal(), (panel) => ['M', 'H1'].map((name) => panel.device(name)?.state).join())
  expect(seen).toContain('forward,on')
  expect(seen.at(-1)).toBe('stop,off')
})
