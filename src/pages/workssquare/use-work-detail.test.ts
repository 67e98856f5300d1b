import { expect, test, vi } from 'vitest'
import { removeLogin, writeLogin } from '#common/accounts/login-record.ts'
import { CloudSession } from '#common/cloud-session.ts'
import { SQUARE_KINDS } from './kinds.ts'
import { useWorkDetail } from './use-work-detail.ts'

const shown = new Set<() => void>()
const query = { id: 'w1' }
vi.mock('#kit/pages.ts', () => ({
  usePage: () => ({ query }),
  onPageLoad: (listener: () => void) => listener(),
  onPageShow: (listener: () => void) => shown.add(listener),
  onPageUnload() {},
}))
vi.mock('#common/app-share.ts', () => ({ useAppShare() {} }))
vi.mock('#common/user.ts', () => ({}))
vi.mock('#kit/dialogs.ts', () => ({ toast() {} }))

test('whoever signs in over somebody’s draft sees it no more; who signs in over a public work goes on with it', async () => {
  const signIn = (_id: string) => writeLogin({ _id } as never)
  const call = vi.spyOn(CloudSession, 'call')
  const show = async () => {
    for (const listener of shown) listener()
    await new Promise((resolve) => setTimeout(resolve))
  }
  call.mockResolvedValue({ success: 0, data: { _id: 'w1' } } as never)
  const { work, failure } = useWorkDetail(SQUARE_KINDS.wiring)
  await show()
  call.mockResolvedValue({ success: 1, message: '作品不存在或未公开' } as never)
  signIn('Li')
  await show()
  expect(work.value).toMatchObject({ _id: 'w1' })
  signIn('Wang')
  await show()
  expect([work.value, failure.value]).toEqual([null, '作品不存在或未公开'])
  // An answer for the one before them that comes late.
  call.mockImplementationOnce(async () => {
    signIn('Li')
    return { success: 0, data: { _id: 'w1' } } as never
  })
  signIn('Zhao')
  await show()
  expect(work.value).toBeNull()
  removeLogin()
})

test('an address that names no work says that there is none', async () => {
  query.id = ''
  const { loading, failure } = useWorkDetail(SQUARE_KINDS.wiring)
  await vi.waitFor(() => expect([loading.value, failure.value]).toEqual([false, '作品不存在或未公开']))
})
