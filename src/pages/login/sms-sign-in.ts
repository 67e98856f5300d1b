/** Signing in with a code sent to a phone, and the choice between older accounts that share one. */
import { ref, shallowRef } from 'vue'
import { usePhoneCode } from '#common/accounts/phone-code.ts'
import { isExpired, isPhoneCode, isPhoneNumber, secondsToWait, toPhoneFlow } from '#common/accounts/phone-flow.ts'
import { CloudSession, type Reply, type ReplyWith, reasonOf, succeeded } from '#common/cloud-session.ts'
import { replyText } from '#common/shown-error.ts'
import { showModal } from '#kit/dialogs.ts'
import type { SignedIn } from '#records/cloud-calls.ts'
import { type AccountChoice, type Candidate, toAccountChoice } from './account-choice.ts'
import type { SignIn } from './sign-in.ts'

const RESEND_S = 60

/** After these the code is worth nothing any more; after all others it may be typed again. */
const ENDS_FLOW = [
  'PHONE_INVALID',
  'PHONE_CODE_EXPIRED',
  'PHONE_ALREADY_BOUND',
  'ACCOUNT_NOT_FOUND',
  'AUTH_FLOW_EXPIRED',
  'AUTH_FLOW_REPLAYED',
  'AUTH_FLOW_INVALID',
  'IDENTITY_REVOKED',
  'LOGIN_BLOCKED',
]

export function useSmsSignIn({ busy, say, fail, run, enter }: SignIn) {
  const { phone, code, flow, countdown, keep: keepCode, clear, forget } = usePhoneCode('sms-sign-in', say)
  const choice = shallowRef<AccountChoice | null>(null)
  const sending = ref(false)

  function reset() {
    forget()
    clear()
    choice.value = null
  }

  function resetWith(text: string) {
    reset()
    fail(text)
  }

  async function sendCode() {
    if (sending.value || countdown.seconds.value) return
    const phoneNumber = phone.value
    if (!isPhoneNumber(phoneNumber)) return fail('请输入正确手机号，如 13800000000')
    sending.value = true
    say('正在发送短信验证码...')
    reset()
    countdown.start(RESEND_S)
    const reply = await CloudSession.call('usersV2', 'loginBySmsSendCode', { phoneNumber }, true)
    sending.value = false
    // Another number was typed meanwhile: this code is for the old one.
    if (phone.value !== phoneNumber) return
    const wait = secondsToWait(reply)
    if (!succeeded(reply)) {
      resetWith(replyText(reply))
      if (wait > 0) countdown.start(wait)
      return
    }
    const opened = toPhoneFlow(reply.data)
    if (!opened) return resetWith('短信验证流程信息无效，请重新获取验证码')
    // A code that somebody else has asked for may end sooner.
    const again = Math.min(RESEND_S, opened.expiresIn)
    countdown.start(again)
    keepCode(opened, again)
    say(opened.verificationHint || `验证码已发送至 ${opened.phoneNumber}`)
  }

  async function signIn() {
    const current = flow.value
    if (!current) return fail('请先获取短信验证码')
    if (isExpired(current)) return resetWith('验证码已过期，请重新获取')
    if (!isPhoneCode(code.value)) return fail('请输入 4–8 位数字验证码')
    await run('短信登录', async () => {
      say('正在验证短信验证码...')
      const typed = { flowId: current.flowId, verificationCode: code.value }
      const reply = await CloudSession.call('usersV2', 'loginBySms', typed, true)
      if (!succeeded(reply)) return refuse(reply)
      const { data } = reply
      if ('needSelect' in data) return offer(reply)
      await finish({ ...reply, data }, '短信登录', '短信登录未完成，请重新获取验证码')
    })
  }

  function offer(reply: Reply) {
    const offered = toAccountChoice(reply.data)
    if (!offered) return resetWith('账号选择信息不完整，请重新进行手机登录')
    if (isExpired(offered)) return resetWith('账号选择已过期，请重新进行手机登录')
    reset()
    choice.value = offered
    say(reply.message || '请选择要保留的历史账号')
  }

  async function keep({ candidateRef, userName }: Candidate) {
    if (busy.value) return
    const offered = choice.value
    if (!offered) return resetWith('账号选择信息已失效，请重新获取验证码')
    if (isExpired(offered)) return resetWith('账号选择已过期，请重新进行手机登录')
    await run('选择账号', async () => {
      const confirmed = await showModal({
        title: '确认保留账号',
        content: `确认保留“${userName}”吗？选定后，其他历史账号将解绑这个手机号。`,
        confirmText: '确认保留',
      })
      if (!confirmed) return
      if (isExpired(offered)) return resetWith('账号选择已过期，请重新进行手机登录')
      say('正在保留所选账号...')
      const data = { flowId: offered.flowId, flowNonce: offered.flowNonce, candidateRef }
      const reply = await CloudSession.call('usersV2', 'loginBySmsSelect', data, true)
      if (!succeeded(reply)) return refuse(reply)
      await finish(reply, '短信账号选择', '账号选择未完成，请重新进行手机登录')
    })
  }

  /** A code serves once: whatever came of it, the next try begins with a new one. */
  async function finish(reply: ReplyWith<SignedIn>, way: string, unfinished: string) {
    forget()
    const outcome = await enter(reply, way)
    if (outcome === 'failed') resetWith(unfinished)
    else if (outcome === 'account-restricted') reset()
    else choice.value = null
  }

  function refuse(reply: Reply | null) {
    if (ENDS_FLOW.includes(reasonOf(reply))) resetWith(replyText(reply))
    else fail(replyText(reply))
  }

  return { phone, code, flow, choice, sending, countdown, sendCode, signIn, keep }
}
