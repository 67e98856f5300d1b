/** Proving that a phone is one's own: a code was sent, and is worth something for a while. */
import { onScopeDispose, ref } from 'vue'
import { isRecord } from '#records/parse.ts'

export interface PhoneFlow {
  flowId: string
  /** As the cloud writes it. */
  phoneNumber: string
  /** By this device's clock, in milliseconds since 1970: it may go wrong by minutes, but it runs as fast as any other. */
  expiresAt: number
  /** In whole seconds. */
  expiresIn: number
  /** What the cloud would like to tell the user; mostly nothing. */
  verificationHint: string
}

export const textOf = (value: unknown) => (typeof value === 'string' ? value.trim() : '')
/** Zero for everything that is no number above it. */
export const positive = (value: unknown) => Math.max(0, Number(value ?? 0)) || 0

/** Seconds that a refusal asks people to wait; zero when it doesn't. */
export const secondsToWait = (reply: { data?: unknown } | null) =>
  Math.ceil(positive(isRecord(reply?.data) ? reply.data.retryAfter : undefined))

/** The flow that a reply opened; null when it lacks something or has run out already. */
export function toPhoneFlow(data: unknown): PhoneFlow | null {
  if (!isRecord(data)) return null
  const expiresIn = Math.floor(positive(data.expiresIn))
  const flow = {
    flowId: textOf(data.flowId),
    phoneNumber: textOf(data.phoneNumber),
    expiresAt: endOf(expiresIn),
    expiresIn,
    verificationHint: textOf(data.verificationHint),
  }
  return flow.flowId && flow.phoneNumber && flow.expiresIn ? flow : null
}

export const endOf = (expiresIn: number) => Date.now() + expiresIn * 1000

export const isExpired = ({ expiresAt }: { expiresAt: number }) => Date.now() >= expiresAt

/** A mobile number of mainland China. */
export const isPhoneNumber = (text: string) => /^1\d{10}$/.test(text)
export const isPhoneCode = (text: string) => /^\d{4,8}$/.test(text)

/** Seconds that run down to zero, as long as the component lives. */
export function useCountdown() {
  const seconds = ref(0)
  let timer: ReturnType<typeof setInterval> | undefined

  function stop() {
    clearInterval(timer)
    seconds.value = 0
  }
  function start(from: number) {
    stop()
    // By the clock: a phone that was put away meanwhile counts on.
    const end = Date.now() + from * 1000
    seconds.value = from
    timer = setInterval(() => {
      seconds.value = Math.max(0, Math.ceil((end - Date.now()) / 1000))
      if (!seconds.value) stop()
    }, 1000)
  }
  onScopeDispose(stop)
  return { seconds, start, stop }
}
