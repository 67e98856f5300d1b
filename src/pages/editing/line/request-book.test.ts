import { expect, test, vi } from 'vitest'
import { RequestBook } from './request-book.ts'

test('every question ends once: by its answer, its time, the failure of its command, or with the page', async () => {
  vi.useFakeTimers()
  const book = new RequestBook<string>()
  const rule = (command: string) => ({ command, timeout: 5000, late: '超时' })
  const endings = Promise.allSettled([
    book.wait('a', rule('snapshot')),
    book.wait('b', rule('snapshot')),
    book.wait('c', rule('png')),
    book.wait('d', rule('png')),
  ])
  expect(book.answer('a', 'scene')).toBe(true)
  expect(book.answer('a', 'again')).toBe(false)
  book.fail('snapshot', '失败')
  vi.advanceTimersByTime(4999)
  expect(book.answer('c', 'picture')).toBe(true)
  vi.advanceTimersByTime(1)
  book.failAll('编辑器已关闭')
  vi.useRealTimers()
  const reasons = (await endings).map((end) => (end.status === 'fulfilled' ? end.value : end.reason.message))
  expect(reasons).toEqual(['scene', '失败', 'picture', '超时'])
})
