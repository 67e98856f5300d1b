import { beforeEach, describe, expect, test, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { CloudSession } from '#common/cloud-session.ts'
import { showModal } from '#kit/dialogs.ts'
import type { Outcome, SignIn } from './sign-in.ts'
import { useSmsSignIn } from './sms-sign-in.ts'

vi.mock('#kit/dialogs.ts', () => ({ showModal: vi.fn(async () => true) }))
vi.mock('#kit/pages.ts', () => ({}))
const stored = vi.hoisted(() => new Map<string, unknown>())
vi.mock('#kit/storage.ts', () => ({
  storage: {
    get: (key: string) => stored.get(key) ?? null,
    set: (key: string, value: unknown) => stored.set(key, value),
    remove: (key: string) => stored.delete(key),
  },
}))

const call = vi.spyOn(CloudSession, 'call') as unknown as ReturnType<typeof vi.fn>
const sent = (fields: object = {}) => ({
  success: 0,
  // The phone's clock may be ahead by more than the code lives.
  data: { flowId: 'f1', phoneNumber: '13800000000', expiresAt: Date.now() - 60_000, expiresIn: 300, ...fields },
})
const choice = (fields: object = {}) => ({
  success: 0,
  data: {
    needSelect: true,
    flowId: 'f2',
    flowNonce: 'n',
    expiresIn: 300,
    accounts: [{ candidateRef: 'a', userName: '老王' }, { userName: 'nobody' }, { candidateRef: 'b' }],
    ...fields,
  },
})

let said = ''
let outcome: Outcome
let openPage: () => void
let sms: ReturnType<typeof useSmsSignIn>
beforeEach(() => {
  stored.clear()
  call.mockReset()
  outcome = 'success'
  const say = (text: string) => {
    said = text
  }
  const run = async (_way: string, step: () => Promise<unknown>) => void (await step())
  const signIn = { busy: ref(false), say, fail: say, run, enter: async () => outcome } as unknown as SignIn
  openPage = () => {
    sms = effectScope().run(() => useSmsSignIn(signIn))!
    sms.phone.value = '13800000000'
  }
  openPage()
})

async function askForCode(reply: unknown = sent()) {
  call.mockResolvedValueOnce(reply)
  await sms.sendCode()
}
async function enterCode(reply: unknown, code = '123456') {
  sms.code.value = code
  call.mockResolvedValueOnce(reply)
  await sms.signIn()
}

describe('asking for a code', () => {
  test('the next one can be asked for a minute later', async () => {
    await askForCode()
    await sms.sendCode()
    expect(call).toHaveBeenCalledTimes(1)
    expect([said, sms.countdown.seconds.value]).toEqual(['验证码已发送至 13800000000', 60])
  })

  const failures: [name: string, reply: unknown, message: string][] = [
    ['refused', { success: 1, message: '发送过于频繁' }, '发送过于频繁'],
    ['no reply', null, '网络连接失败，请检查网络后重试'],
    ['a flow without an end', sent({ expiresIn: 0 }), '短信验证流程信息无效，请重新获取验证码'],
    ['a flow without a name', sent({ flowId: ' ' }), '短信验证流程信息无效，请重新获取验证码'],
  ]
  for (const [name, reply, message] of failures)
    test(`${name}: it can be asked for again at once`, async () => {
      await askForCode(reply)
      expect([said, sms.countdown.seconds.value, sms.flow.value]).toEqual([message, 0, null])
    })

  test('a digit typed anew, and a reload, leave the code its worth', async () => {
    await askForCode()
    sms.phone.value = '1380000000'
    await nextTick()
    expect([said, sms.flow.value]).toEqual(['手机号已修改，请重新获取验证码', null])
    sms.phone.value = '13800000000'
    await nextTick()
    expect([sms.flow.value?.flowId, sms.countdown.seconds.value]).toEqual(['f1', 60])
    openPage()
    await nextTick()
    expect([sms.flow.value?.flowId, sms.countdown.seconds.value]).toEqual(['f1', 60])
  })

  test('a code that went to the phone before serves until its end, and no longer keeps the next one back', async () => {
    await askForCode(sent({ expiresIn: 20, verificationHint: '请输入最近一条短信中的验证码' }))
    expect([said, sms.countdown.seconds.value]).toEqual(['请输入最近一条短信中的验证码', 20])
  })

  test('who asks too often sees how long to wait', async () => {
    await askForCode({ success: 1, message: '请 50 秒后再试', data: { retryAfter: 50 } })
    expect([said, sms.countdown.seconds.value]).toEqual(['请 50 秒后再试', 50])
  })

  test('a code for the number before is worth nothing', async () => {
    const sending = askForCode()
    sms.phone.value = '13900000000'
    await sending
    expect([said, sms.flow.value]).toEqual(['手机号已修改，请重新获取验证码', null])
  })
})

describe('entering it', () => {
  const refusals: [reason: string, kept: boolean][] = [
    ['PHONE_CODE_INVALID', true],
    ['ANYTHING_NEW', true],
    ['AUTH_FLOW_REPLAYED', false],
    ['LOGIN_BLOCKED', false],
  ]
  for (const [reasonCode, kept] of refusals)
    test(`${reasonCode}: ${kept ? 'it may be typed again' : 'a new code is needed'}`, async () => {
      await askForCode()
      await enterCode({ success: 1, message: '不行', data: { reasonCode } })
      expect([said, sms.flow.value !== null]).toEqual(['不行', kept])
    })

  test('too short a code is not sent', async () => {
    await askForCode()
    await enterCode(null, '123')
    expect([said, call.mock.calls.length]).toEqual(['请输入 4–8 位数字验证码', 1])
  })
})

describe('choosing between accounts', () => {
  test('one is kept, by the name that the cloud gave it', async () => {
    await askForCode()
    await enterCode(choice())
    expect(sms.choice.value?.accounts.map(({ userName }) => userName)).toEqual(['老王', '未命名账号'])
    call.mockResolvedValueOnce({ success: 0 })
    await sms.keep(sms.choice.value!.accounts[0]!)
    const data = { flowId: 'f2', flowNonce: 'n', candidateRef: 'a' }
    expect(call).toHaveBeenLastCalledWith('usersV2', 'loginBySmsSelect', data, true)
    expect(sms.choice.value).toBeNull()
  })

  const useless: [name: string, reply: unknown, message: string][] = [
    ['nobody to choose', choice({ accounts: [] }), '账号选择信息不完整，请重新进行手机登录'],
    ['no time to choose', choice({ expiresIn: 0 }), '账号选择信息不完整，请重新进行手机登录'],
  ]
  for (const [name, reply, message] of useless)
    test(name, async () => {
      await askForCode()
      await enterCode(reply)
      expect([said, sms.flow.value, sms.choice.value]).toEqual([message, null, null])
    })

  test('a choice that runs out while the user thinks is not sent', async () => {
    await askForCode()
    await enterCode(choice({ expiresIn: 0.02 }))
    vi.mocked(showModal).mockImplementationOnce(() => new Promise((resolve) => setTimeout(() => resolve(true), 30)))
    await sms.keep(sms.choice.value!.accounts[0]!)
    expect([said, call.mock.calls.length]).toEqual(['账号选择已过期，请重新进行手机登录', 2])
  })
})
