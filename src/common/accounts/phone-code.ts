import { ref, shallowRef, watch } from 'vue'
import { storage } from '#kit/storage.ts'
import { getCurrentUserId } from './login-record.ts'
import { isExpired, type PhoneFlow, useCountdown } from './phone-flow.ts'

/** A code on its way, and the number it was asked for. */
interface Sent {
  /** Who asked for it; empty when nobody was signed in. */
  owner: string
  typed: string
  /** When the next code may be asked for. */
  againAt: number
  flow: PhoneFlow
}

/**
 * A phone and the code that it was sent last, which serves its number, however often that is typed, and after a reload
 * too. `say` tells what has become of it while somebody types.
 */
export function usePhoneCode(storageKey: string, say: (text: string) => void) {
  const phone = ref('')
  const code = ref('')
  const flow = shallowRef<PhoneFlow | null>(null)
  const countdown = useCountdown()
  const owner = getCurrentUserId()

  function sentTo(typed: string): Sent | null {
    const sent = storage.get(storageKey) as Sent | null
    return sent?.owner === owner && sent.typed === typed && !isExpired(sent.flow) ? sent : null
  }

  watch(phone, (typed) => {
    const sent = sentTo(typed)
    if (sent) {
      flow.value = sent.flow
      const wait = Math.ceil((sent.againAt - Date.now()) / 1000)
      if (wait > 0) countdown.start(wait)
      return say(`验证码已发送至 ${sent.flow.phoneNumber}`)
    }
    if (!flow.value && !countdown.seconds.value) return
    flow.value = null
    countdown.stop()
    say('手机号已修改，请重新获取验证码')
  })

  /** `wait`: seconds until the next code may be asked for. */
  function keep(opened: PhoneFlow, wait: number) {
    flow.value = opened
    code.value = ''
    const sent: Sent = { owner, typed: phone.value, againAt: Date.now() + wait * 1000, flow: opened }
    storage.set(storageKey, sent)
  }

  function clear() {
    flow.value = null
    code.value = ''
    countdown.stop()
  }

  /** The code is worth nothing any more. */
  const forget = () => void storage.remove(storageKey)

  return { phone, code, flow, countdown, keep, clear, forget }
}
