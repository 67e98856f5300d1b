/** Binding a phone to the account that is signed in, with a code sent to it. */
import { computed, ref } from 'vue'
import { CloudSession, isShutOut, type Reply, reasonOf, succeeded } from '#common/cloud-session.ts'
import { errorText, replyText } from '#common/shown-error.ts'
import { usePhoneCode } from './phone-code.ts'
import { isExpired, isPhoneCode, isPhoneNumber, secondsToWait, toPhoneFlow } from './phone-flow.ts'
import { useStatusLine } from './status-line.ts'

/**
 * Each key is an outcome and its function type lists the details that go with it; end derives its
 * arguments from these, so end('refresh') takes no message.
 */
export interface BindingOutcome {
  /** The phone is bound. */
  bound: (message: string) => void
  /** The account has a phone already: what the page shows is old. */
  refresh: () => void
  /** Nobody is signed in any more, or may be. */
  'auth-invalid': (message: string) => void
}

/**
 * Refusals after which the same flow can't be submitted again. They count for submit only; a
 * refused send leaves an earlier flow alone.
 */
const FLOW_OVER = ['PHONE_CODE_EXPIRED', 'AUTH_FLOW_REPLAYED', 'AUTH_FLOW_INVALID']
/**
 * Upper limit of the wait: a code valid for 300 seconds gives 60, one valid for 30 gives 30, so
 * nobody waits on a dead code.
 */
const RESEND_S = 60

/** `end` takes the form away and tells the page why. */
export function usePhoneBinding(
  end: <Name extends keyof BindingOutcome>(outcome: Name, ...detail: Parameters<BindingOutcome[Name]>) => void,
) {
  const sending = ref(false)
  const submitting = ref(false)
  const { status, say, fail } = useStatusLine()
  const { phone, code, flow, countdown, keep, clear, forget } = usePhoneCode('phone-binding', say)
  const busy = computed(() => sending.value || submitting.value)
  const canSend = computed(() => isPhoneNumber(phone.value) && !busy.value && !countdown.seconds.value)
  const canSubmit = computed(() => flow.value !== null && isPhoneCode(code.value) && !busy.value)

  // Drops the flow, so canSubmit stays false until a new code is sent. The message is set last and
  // is what remains on the status line.
  function failWithoutFlow(text: string) {
    forget()
    clear()
    fail(text)
  }

  function reset() {
    clear()
    phone.value = ''
    say('')
  }

  async function sendCode() {
    if (!canSend.value) return
    // Remembered because the field stays editable during the call; the answer is compared with it
    // below.
    const phoneNumber = phone.value
    sending.value = true
    say('正在发送短信验证码...')
    try {
      const reply = await CloudSession.call('usersV2', 'bindPhoneSendCode', { phoneNumber }, true)
      // Another number was typed meanwhile: this code is for the old one.
      if (phone.value !== phoneNumber) return say('手机号已修改，请重新获取验证码')
      if (!succeeded(reply)) {
        // A refusal can carry a waiting time of its own; without one, sending is possible again at
        // once.
        const wait = secondsToWait(reply)
        if (wait > 0) countdown.start(wait)
        return refuse(reply, 'send')
      }
      const opened = toPhoneFlow(reply.data)
      if (!opened) return failWithoutFlow('绑定流程信息无效，请重新获取验证码')
      const wait = Math.min(RESEND_S, opened.expiresIn)
      countdown.start(wait)
      keep(opened, wait)
      say(opened.verificationHint || `验证码已发送至 ${opened.phoneNumber}`)
    } catch (error) {
      stumble(error, '验证码发送失败')
    } finally {
      sending.value = false
    }
  }

  async function submit() {
    if (!canSubmit.value || !flow.value) return
    // Checked here because canSubmit doesn't look at the time, and a code can run out while the
    // form is open.
    if (isExpired(flow.value)) return failWithoutFlow('验证码已过期，请重新获取')
    submitting.value = true
    say('正在验证并绑定手机号...')
    try {
      const data = { flowId: flow.value.flowId, verificationCode: code.value }
      const reply = await CloudSession.call('usersV2', 'bindPhone', data, true)
      if (!succeeded(reply)) return refuse(reply, 'submit')
      // Forgotten before the page is told, so a form opened later doesn't find the used flow.
      forget()
      end('bound', reply.message || '手机号绑定成功')
    } catch (error) {
      stumble(error, '手机号绑定失败')
    } finally {
      // Runs after the early returns too, so the form doesn't stay busy after a refusal.
      submitting.value = false
    }
  }

  // The order matters: outcomes that end the form come first, then those that cost the flow. What
  // is left, such as PHONE_CODE_INVALID, keeps the flow so that the code can be retyped.
  function refuse(reply: Reply | null, step: 'send' | 'submit') {
    const reason = reasonOf(reply)
    const message = replyText(reply)
    if (reason === 'IDENTITY_REVOKED' || isShutOut(reply)) return end('auth-invalid', message)
    if (reason === 'PHONE_REBIND_NOT_SUPPORTED') return end('refresh')
    const text = reason === 'PHONE_ALREADY_BOUND' ? `${message}，请更换手机号或联系客服` : message
    if (step === 'send') return fail(text)
    if (FLOW_OVER.includes(reason)) return failWithoutFlow('绑定流程已失效，请重新获取验证码')
    if (['PHONE_ALREADY_BOUND', 'PHONE_INVALID'].includes(reason)) return failWithoutFlow(text)
    fail(text)
  }

  const stumble = (error: unknown, prefix: string) => fail(`${prefix}：${errorText(error)}`)

  return {
    phone,
    code,
    flow,
    sending,
    submitting,
    countdown,
    status,
    canSend,
    canSubmit,
    reset,
    sendCode,
    submit,
  }
}
