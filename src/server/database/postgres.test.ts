import { expect, test, vi } from 'vitest'
import { openPostgres } from './postgres.ts'

const url = process.env.DATABASE_URL ?? ''

test.runIf(url)('a connection that breaks inside a transaction ends that one alone', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  const db = openPostgres(url)
  const broken = db.tx(async ({ query }) => {
    const [own] = await query<{ pid: number }>('select pg_backend_pid() as pid')
    await db.query('select pg_terminate_backend($1)', [own!.pid])
    // The line breaks while nobody asks anything.
    await vi.waitUntil(() => log.mock.calls.length, { timeout: 5000 })
    await query('select 1')
  })
  await expect(broken).rejects.toThrow()
  expect(await db.tx(({ query }) => query('select 1 as one'))).toEqual([{ one: 1 }])
  await db.close()
})
