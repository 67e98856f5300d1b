/*
 * Makes a cloud function fail inside the database and checks the line that reaches console.error.
 */
import { expect, test, vi } from 'vitest'
import { testCloud } from './testing.ts'

test('a fault is logged with its time, its action and its place, and without what somebody sent', async () => {
  const cloud = await testCloud()
  const log = vi.spyOn(console, 'error').mockReturnValue()
  cloud.cloud.db = {
    ...cloud.db,
    // The failed cast raises 22P02, whose message quotes 'Li Wei', so a log of the whole message
    // would give the name away.
    query: () => cloud.db.query('select $1::text::integer', ['Li Wei']),
  }
  expect((await cloud.call('changeLog', 'list')).code).toBe('SERVER_ERROR')
  const line = log.mock.lastCall?.join(' ')
  expect(line).toMatch(/^\d{4}-\d\d-\d\dT\S+ changeLog list failed: database error 22P02\n {4}at /)
  expect(line).not.toContain('Li Wei')
  log.mockRestore()
  await cloud.close()
})
