import { expect, test, vi } from 'vitest'
import { CloudSession } from '#common/cloud-session.ts'
import { promptText, showActions, showModal, toast } from '#kit/dialogs.ts'
import { storage } from '#kit/storage.ts'
import type { WorkCard } from '#records/work.ts'
import { SQUARE_KINDS } from './kinds.ts'
import { useSquare } from './use-square.ts'

vi.mock('#kit/pages.ts', () => ({ onPageLoad() {}, onPageShow() {}, onPageUnload() {} }))
vi.mock('#kit/dialogs.ts', () => ({
  showActions: vi.fn(async () => 0),
  showModal: vi.fn(async () => false),
  showLoading: () => () => {},
  toast: vi.fn(),
  promptText: vi.fn(),
}))

test('who publishes a work hears why that was refused, and of changes that would be missing', async () => {
  const call = vi.spyOn(CloudSession, 'call')
  const { manage } = useSquare(SQUARE_KINDS.wiring)
  const work = { _id: 'w1', title: '电灯', isPublished: false } as WorkCard
  for (const [reply, word] of [
    [{ success: 1, message: '作品不存在或未公开' }, '作品不存在或未公开'],
    [null, '操作失败，请检查网络后重试'],
  ] as const) {
    call.mockResolvedValueOnce(reply as never)
    await manage(work)
    expect(toast).toHaveBeenLastCalledWith(word)
  }

  call.mockClear()
  storage.set('draft_of:wiring:own:w1', 'changed')
  storage.set('draft_of:wiring:own:w1:notes', { workId: 'w1', isRefWork: false, savedAt: 1 })
  await manage(work)
  expect([vi.mocked(showModal).mock.calls.length, call.mock.calls]).toEqual([1, []])
})

test('a title that the cloud did not get stays in its field, to be sent again', async () => {
  const { manage } = useSquare(SQUARE_KINDS.wiring)
  const work = { _id: 'w1', title: '电灯', isPublished: false } as WorkCard
  vi.mocked(showActions).mockResolvedValueOnce(1)
  vi.spyOn(CloudSession, 'call')
    .mockResolvedValueOnce(null)
    .mockResolvedValueOnce({ id: 'w1' } as never)
  vi.mocked(promptText).mockImplementationOnce(async ({ accept }) => {
    expect(await accept!('点动 ')).toBe(false)
    expect(work.title).toBe('电灯')
    expect(await accept!('点动 ')).toBe(true)
    // They went back before the answer came.
    return null
  })
  await manage(work)
  expect(work.title).toBe('点动')
})

test('a search that the cloud did not answer is made again when it is asked for again', async () => {
  const { keyWord, search, lists } = useSquare(SQUARE_KINDS.wiring)
  const call = vi.spyOn(CloudSession, 'call').mockReset().mockResolvedValue(null)
  keyWord.value = '电灯'
  for (const asked of [1, 2]) {
    search()
    await vi.waitFor(() => expect(lists[0]!.loading).toBe(false))
    expect(call).toHaveBeenCalledTimes(asked)
  }
})
