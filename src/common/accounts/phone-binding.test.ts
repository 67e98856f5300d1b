/*
 * Drives the phone binding form without a page: cloud replies are queued on a spy, and end is a
 * mock that records what the page would hear. Each test starts with empty storage, a fresh form
 * and a valid number typed in.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick } from 'vue'
import { CloudSession } from '#common/cloud-session.ts'
import { storage } from '#kit/storage.ts'
import { usePhoneBinding } from './phone-binding.ts'

vi.mock('#kit/dialogs.ts', () => ({}))
vi.mock('#kit/pages.ts', () => ({}))

const call = vi.spyOn(CloudSession, 'call') as unknown as ReturnType<typeof vi.fn>
const end = vi.fn()
let form: ReturnType<typeof usePhoneBinding>
beforeEach(() => {
  for (const mock of [call, end]) mock.mockReset()
  // The form keeps its code flow in storage, so leftovers would give the next test a running
  // countdown.
  for (const key of storage.keys()) storage.remove(key)
  openForm()
  form.phone.value = '13800000000'
})
/**
 * The effect scope gives the form's reactive effects an owner, as there is no component here.
 */
const openForm = () => {
  form = effectScope().run(() => usePhoneBinding(end))!
}

/**
 * Fields of reply override a successful answer; null stands for no answer.
 */
async function askForCode(reply: object | null = {}) {
  const data = { flowId: 'f', phoneNumber: '138****0000', expiresAt: Date.now() + 60_000, expiresIn: 300 }
  call.mockResolvedValueOnce(reply && { success: 0, data, ...reply })
  await form.sendCode()
}

test('the countdown never outlasts the code', async () => {
  const data = { flowId: 'f', phoneNumber: '1', expiresAt: Date.now() + 30_900, expiresIn: 30.9 }
  await askForCode({ data })
  expect(form.countdown.seconds.value).toBe(30)
})

test('a retyped number finds its code again, after a reload too; another one has none', async () => {
  await askForCode()
  const type = async (phone: string) => {
    form.phone.value = phone
    await nextTick()
    return [form.flow.value?.flowId, form.canSend.value]
  }
  // Ten digits are no valid number, so nothing can be sent, even without a countdown.
  expect(await type('1380000000')).toEqual([undefined, false])
  expect(await type('13800000000')).toEqual(['f', false])
  expect(await type('13900000000')).toEqual([undefined, true])
  // A second form shares nothing with the first but storage, as after a reload.
  openForm()
  expect(await type('13800000000')).toEqual(['f', false])
})

/** What is left of the form after a refusal, and what the page hears of it. */
const refusals: [reason: string, message: string, shown: string, flow: boolean, told: unknown[][]][] = [
  ['PHONE_CODE_INVALID', '验证码不正确', '验证码不正确', true, []],
  ['AUTH_FLOW_REPLAYED', '已使用', '绑定流程已失效，请重新获取验证码', false, []],
  ['AUTH_FLOW_INVALID', '缺少绑定流程标识', '绑定流程已失效，请重新获取验证码', false, []],
  ['PHONE_ALREADY_BOUND', '已绑定其他账号', '已绑定其他账号，请更换手机号或联系客服', false, []],
  ['PHONE_REBIND_NOT_SUPPORTED', '已有手机号', '正在验证并绑定手机号...', true, [['refresh']]],
  ['LOGIN_BLOCKED', '用户已被封禁', '正在验证并绑定手机号...', true, [['auth-invalid', '用户已被封禁']]],
]
for (const [reasonCode, message, shown, flow, told] of refusals)
  test(`binding refused: ${reasonCode || message}`, async () => {
    await askForCode()
    form.code.value = '123456'
    call.mockResolvedValueOnce({ success: 1, message, data: { reasonCode } })
    await form.submit()
    // Where end is called, the status line still shows the progress text, because refuse returns
    // before fail.
    expect([form.status.text, form.flow.value !== null, end.mock.calls]).toEqual([shown, flow, told])
  })

test('no code was sent: it can be asked for again at once', async () => {
  await askForCode({ success: 1, message: '该手机号已绑定', data: { reasonCode: 'PHONE_ALREADY_BOUND' } })
  expect([form.status.text, form.canSend.value]).toEqual(['该手机号已绑定，请更换手机号或联系客服', true])
})
