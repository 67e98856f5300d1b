/*
 * Drives `pagedList` with scripted replies and checks what is shown after failures, late answers
 * and fresh starts. One test uses a source that fails by call number, one holds the replies back
 * until told, and one takes them from a queue.
 */
import { expect, test, vi } from 'vitest'
import type { PageQuery } from '#records/paging.ts'
import { pagedList } from './paged-list.ts'

const ALL = Array.from({ length: 47 }, (_, index) => index)

/** Replies come late, in any order, and every third one never. */
function badLine() {
  let calls = 0
  return async ({ pageSize, pageNumber }: PageQuery) => {
    const call = ++calls
    await new Promise((resolve) => setTimeout(resolve, (call * 7) % 5))
    if (call % 3 === 0) throw new Error('no answer')
    return call % 4 === 0
      ? null
      : { records: ALL.slice((pageNumber - 1) * pageSize, pageNumber * pageSize), total: ALL.length }
  }
}

test('a list on a bad line is whole and in order, however often its end is reached', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const list = pagedList(10, badLine())
  await list.open()
  // The second `more()` finds `loading` set and does nothing. Pages 1 to 5 arrive with calls 1, 2,
  // 5, 7 and 10, so nine rounds after `open()` are enough.
  for (let scroll = 0; scroll < 20; scroll++) await Promise.all([list.more(), list.more()])
  expect(list).toMatchObject({ records: ALL, hasMore: false, loading: false })
})

test('a fresh start overtakes the page that was on its way', async () => {
  const waiting: ((reply: { records: string[]; next: string }) => void)[] = []
  const asked: PageQuery[] = []
  const list = pagedList<string>(2, (query) => {
    asked.push(query)
    return new Promise((resolve) => waiting.push(resolve))
  })
  const answer = (records: string[], next: string) => waiting.shift()!({ records, next })

  const opened = list.open()
  answer(['a', 'b'], 'b')
  await opened
  const overtaken = list.more()
  const restarted = list.restart()
  // Replies are handed out oldest first, so this one goes to the overtaken page, which must
  // neither add records nor end `loading`.
  answer(['c', 'd'], 'd')
  await overtaken
  expect(list).toMatchObject({ records: ['a', 'b'], loading: true })
  answer(['new', 'a'], 'a')
  await restarted
  expect(list).toMatchObject({ records: ['new', 'a'], loading: false })
  const more = list.more()
  answer(['b'], '')
  await more
  expect(list).toMatchObject({ records: ['new', 'a', 'b'], hasMore: false })
  // The cursor `d` of the dropped page is never sent.
  expect(asked.map(({ pageNumber, after }) => [pageNumber, after])).toEqual([
    [1, undefined],
    [2, 'b'],
    [1, undefined],
    [2, 'a'],
  ])
})

test('a list that was all there can be asked for again after a fresh start has failed', async () => {
  const replies = [{ records: ['old'], next: '' }, null, { records: ['new'], next: '' }]
  const list = pagedList<string>(2, async () => replies.shift()!)
  await list.open()
  await list.restart()
  expect(list).toMatchObject({ records: ['old'], failed: true })
  // `hasMore` is false here; `failed` lets the call through, and it asks for page 1 again.
  await list.more()
  expect(list).toMatchObject({ records: ['new'], failed: false })
})
