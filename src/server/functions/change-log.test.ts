import { afterAll, beforeAll, expect, test } from 'vitest'
import { testCloud } from '#server/testing.ts'

let cloud: Awaited<ReturnType<typeof testCloud>>
beforeAll(async () => {
  cloud = await testCloud()
  await cloud.db.query(
    `insert into change_log select 'r' || n, 'Release ' || n, 'text', timestamptz '2026-01-01' + n / 2 * interval '1 day'
     from generate_series(1, 25) n`,
  )
})
afterAll(() => cloud.close())

test('pages of the change log hold every release once, newest first', async () => {
  const ids: unknown[] = []
  for (const pageNumber of [1, 2, 3]) {
    const { success, data } = await cloud.call('changeLog', 'list', { pageSize: 10, pageNumber })
    expect([success, data.total]).toEqual([0, 25])
    ids.push(...(data.records as { _id: string }[]).map(({ _id }) => _id))
  }
  expect(new Set(ids).size).toBe(25)
  expect(ids.slice(0, 3)).toEqual(['r24', 'r25', 'r22'])
})

test('page sizes and numbers that make no sense are put right', async () => {
  const { data } = await cloud.call('changeLog', 'list', { pageSize: 1e9, pageNumber: 'x' })
  expect(data.records).toHaveLength(25)
  expect((await cloud.call('changeLog', 'list', { pageSize: -4, pageNumber: -1 })).data.records).toHaveLength(1)
})
