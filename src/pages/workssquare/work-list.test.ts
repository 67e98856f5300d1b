import { expect, test, vi } from 'vitest'
import { CloudSession } from '#common/cloud-session.ts'
import { userBlocked } from '#common/community.ts'
import type { WorkCard } from '#records/work.ts'
import { SQUARE_KINDS } from './kinds.ts'
import { workList } from './work-list.ts'

const leave: (() => void)[] = []
vi.mock('#kit/pages.ts', () => ({ onPageUnload: (listener: () => void) => leave.push(listener) }))

test('what is asked for once a maker is blocked is no more heard by their page, which has closed', async () => {
  const work = { _id: 'w1', creatorUserId: 'Li' } as WorkCard
  const call = vi.spyOn(CloudSession, 'call').mockResolvedValueOnce({ records: [work], next: 'w1' } as never)
  const hear = vi.fn()
  const ask = () => ({ action: 'getWorksListByUserId' as const, data: { userId: 'Li' } })
  const list = workList(SQUARE_KINDS.wiring, ask, hear)
  const unopened = workList(SQUARE_KINDS.wiring, ask)
  await list.open()
  hear.mockClear()

  call.mockResolvedValueOnce({ records: [], next: '', blocked: true } as never)
  userBlocked.send({ blockedUserId: 'Li' })
  expect([list.records, list.loading, unopened.loading]).toEqual([[], true, false])
  for (const listener of leave) listener()
  await vi.waitFor(() => expect(list.loading).toBe(false))
  expect(hear).not.toHaveBeenCalled()
})
