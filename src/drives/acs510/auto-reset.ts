import type { Values } from './catalogue.ts'

/** Faults that may reset themselves, and the parameter that allows it. */
const ALLOWED_BY: Readonly<Record<string, string>> = {
  F0001: '3104',
  F0002: '3105',
  F0007: '3107',
  F0008: '3107',
  F0014: '3108',
  F0015: '3108',
}

/** Resets a fault by itself once its cause is gone, a limited number of times within a while. */
export class AutoReset {
  /** When the present fault will be reset. */
  dueAt: number | null = null
  private attempts: number[] = []
  private locked = false

  /** A fault whose cause is gone waits for its reset, if it may have one. */
  schedule(fault: string, values: Values, now: number) {
    const allowed = ALLOWED_BY[fault]
    if (!allowed || values[allowed] !== 1 || this.dueAt !== null || !this.mayTry(values, now)) return
    this.dueAt = now + Math.max(0, values['3103'] ?? 6) * 1000
  }

  /** The time has come: whether the reset still counts among the allowed ones. */
  take(values: Values, now: number): boolean {
    this.dueAt = null
    if (!this.mayTry(values, now)) return false
    this.attempts.push(now)
    return true
  }

  /** A person has reset the fault, or the power was off: all trials are free again. */
  forget() {
    this.dueAt = null
    this.attempts = []
    this.locked = false
  }

  private mayTry(values: Values, now: number): boolean {
    const window = Math.max(1, values['3102'] ?? 30) * 1000
    this.attempts = this.attempts.filter((at) => now - at <= window)
    const trials = Math.min(5, Math.max(0, Math.round(values['3101'] ?? 5)))
    this.locked ||= this.attempts.length >= trials
    return !this.locked
  }
}
