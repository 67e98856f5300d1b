/*
 * Decides when relay contacts switch. Supervisions compares chosen signals with two limits and
 * remembers its side between calls, which gives hysteresis. Relays takes the wanted states and
 * delays each change, so update must be called again once nextAt is reached.
 */
import type { Values } from './catalogue.ts'

interface Supervision {
  over: boolean
  under: boolean
  usesLow: boolean
}

/** Three watches over monitored values, each with a low and a high limit. */
export class Supervisions {
  private readonly states = [0, 1, 2].map((): Supervision => ({ over: false, under: false, usesLow: false }))

  look(values: Values, index: number): Supervision {
    const first = 3201 + 3 * index
    // A stored 103 has to become '0103' to find its signal.
    const value = values[String(values[first] ?? 0).padStart(4, '0')] ?? 0
    const [low, high] = [values[first + 1] ?? 0, values[first + 2] ?? 0]
    const state = this.states[index]!
    if (low <= high) {
      state.over = value > high || (state.over && value >= low)
      state.under = value < low || (state.under && value <= high)
      state.usesLow = false
    } else {
      // With low 40 above high 30, the threshold is 30 until the value passes 40, then 40 until it
      // drops below 30.
      state.usesLow = value > low || (state.usesLow && value >= high)
      const reference = state.usesLow ? low : high
      state.over = value > reference
      state.under = value < reference
    }
    return state
  }
}

/** Three changeover contacts that follow their conditions after a delay. */
export class Relays {
  readonly active = [false, false, false]
  private readonly due: (number | null)[] = [null, null, null]

  /** When the next one switches. */
  get nextAt(): number {
    return Math.min(...this.due.map((at) => at ?? Number.POSITIVE_INFINITY))
  }

  update(wanted: readonly boolean[], values: Values, powered: boolean, now: number) {
    for (const [at, target] of wanted.entries()) {
      if (target === this.active[at]) {
        // Falling back in time cancels the pending change.
        this.due[at] = null
        continue
      }
      const delay = powered ? Math.max(0, values[1404 + 2 * at + (target ? 0 : 1)] ?? 0) * 1000 : 0
      // A running delay keeps its end however often update is called.
      const due = powered ? (this.due[at] ?? now + delay) : now
      this.due[at] = due > now ? due : null
      if (due <= now) this.active[at] = target
    }
  }
}
