import { afterAll, expect, test, vi } from 'vitest'
import { CloudSession } from '#common/cloud-session.ts'
import { goBack } from '#kit/pages.ts'
import { useSignIn } from './sign-in.ts'

vi.mock('#common/user.ts', () => ({ UserStore: { refreshUser: async () => true, getAccountStatus: () => 'active' } }))
vi.mock('#kit/dialogs.ts', () => ({ toast: vi.fn() }))
vi.mock('#kit/pages.ts', () => ({
  usePage: () => ({ query: {} }),
  pageStack: () => [{ path: 'pages/login/login' }],
  onPageUnload: vi.fn(),
  goBack: vi.fn(),
}))
vi.stubGlobal('window', { nativeHost: { signIn: { weixin: { signIn: async () => ({ code: 'c' }) } } } })
vi.stubGlobal('fetch', async () => Response.json({ success: 0, data: { session: 's' } }))
afterAll(() => vi.unstubAllGlobals())

test('a second tap, when the first has signed in already, does not sign in anew: that would end the first session', async () => {
  const data = { ticket: 't', sessionToken: 'token', userInfo: { _id: 'li', userName: '李', phoneNumber: '' } }
  const call = vi.spyOn(CloudSession, 'call').mockResolvedValue({ success: 0, data } as never)
  const signIn = useSignIn(() => {})
  await signIn.withWeChat()
  expect(signIn.status.text).toBe('登录成功')
  await signIn.withWeChat()
  expect(call).toHaveBeenCalledTimes(1)
  expect(goBack).toHaveBeenCalledTimes(1)
})
