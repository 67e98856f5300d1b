import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { CloudSession } from '#common/cloud-session.ts'
import { showModal, toast } from '#kit/dialogs.ts'
import { useBindings } from './bindings.ts'

vi.mock('#kit/dialogs.ts', () => ({ showModal: vi.fn(), toast: vi.fn(), showLoading: () => () => {} }))
vi.mock('#kit/pages.ts', () => ({}))

const call = vi.spyOn(CloudSession, 'call') as unknown as ReturnType<typeof vi.fn>
const exit = vi.fn(async () => {})
const authorise = vi.fn()
vi.stubGlobal('window', { nativeHost: { signIn: { weixin: { signIn: authorise } } } })
afterAll(() => vi.unstubAllGlobals())

beforeEach(() => {
  for (const mock of [call, exit, vi.mocked(toast), vi.mocked(showModal)]) mock.mockReset()
  authorise.mockReset().mockResolvedValue({ code: ' c ' })
})

const cases: [name: string, reply: object, bound: boolean, toasts: unknown[], modals: unknown[], exits: unknown[]][] = [
  ['done', { success: 0 }, true, ['微信绑定成功'], [], []],
  [
    'bound before',
    { message: '已绑定', data: { reasonCode: 'WECHAT_REBIND_NOT_SUPPORTED' } },
    true,
    ['已绑定'],
    [],
    [],
  ],
  [
    'it is someone else’s',
    { message: '已绑定其他账号', data: { reasonCode: 'WECHAT_ALREADY_BOUND' } },
    false,
    [],
    ['已绑定其他账号，请更换微信或联系客服'],
    [],
  ],
  [
    'nobody is signed in',
    { message: '未完成业务登录', data: { reasonCode: 'NOT_SIGNED_IN' } },
    false,
    [],
    [],
    ['未完成业务登录'],
  ],
  ['any other trouble', { message: '稍后再试' }, false, ['稍后再试'], [], []],
]
for (const [name, reply, bound, toasts, modals, exits] of cases)
  test(`binding WeChat: ${name}`, async () => {
    const bindings = useBindings(exit)
    call.mockImplementation(async (_key, action) => (action === 'bindWechat' ? { success: 1, ...reply } : null))
    await bindings.bind('weixin')
    expect(call).toHaveBeenCalledWith('usersV2', 'bindWechat', { code: 'c' }, true)
    expect(bindings.bound.weixin).toBe(bound)
    expect(vi.mocked(toast).mock.calls.map(([text]) => text)).toEqual(toasts)
    expect(vi.mocked(showModal).mock.calls.map(([{ content }]) => content)).toEqual(modals)
    expect(exit.mock.calls.flat()).toEqual(exits)
  })

test('whoever turns back in WeChat hears nothing', async () => {
  authorise.mockRejectedValue({ errMsg: 'login:fail Cancel' })
  const bindings = useBindings(exit)
  await bindings.bind('weixin')
  expect([toast, call].map((mock) => vi.mocked(mock).mock.calls)).toEqual([[], []])
  expect(bindings.binding.value).toBeNull()
})
