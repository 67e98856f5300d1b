import { expect, test, vi } from 'vitest'
import { CloudSession } from '#common/cloud-session.ts'
import { useChangeLog } from './change-log-pages.ts'

vi.mock('#common/cloud-session.ts', () => ({ CloudSession: { call: vi.fn() } }))

test('pages are read one after the other, and one that failed is read again', async () => {
  const asked: unknown[] = []
  let works = true
  vi.mocked(CloudSession.call).mockImplementation(async (_key: string, _type: string, data) => {
    const { pageNumber } = data as { pageNumber: number }
    asked.push(pageNumber)
    const records = Array.from({ length: pageNumber < 3 ? 10 : 5 }, (_, at) => ({ _id: `${pageNumber}-${at}` }))
    return (works ? { total: 25, records } : null) as never
  })
  const { log, loadMore } = useChangeLog()
  await Promise.all([loadMore(), loadMore()])
  expect(log.records).toHaveLength(10)
  works = false
  await loadMore()
  expect(log).toMatchObject({ failed: true, loading: false })
  works = true
  for (let scroll = 0; scroll < 4; scroll++) await loadMore()
  expect(log.records).toHaveLength(25)
  expect(asked).toEqual([1, 2, 2, 3])
})
