import type { Circuit } from '#view/wiring/run/circuit.ts'

/** Changes that follow each other faster than this belong to one burst. */
const BURST_MS = 50
/** So long nothing has to switch before a relay that has chattered is trusted again. */
const CALM_MS = 1000

/** Stops a relay that its own contact switches back and forth without end. Asked before each change. */
export class ChatterGuard {
  private readonly limit: number
  private readonly burstMs: number
  private count = 0
  private lastAt = Number.NEGATIVE_INFINITY
  private hasLooked = false
  private cancelLook: (() => void) | null = null

  /** `limit`: the change of a burst at which it says no. */
  constructor(limit: number, burstMs = BURST_MS) {
    this.limit = limit
    this.burstMs = burstMs
  }

  allows(circuit: Circuit): boolean {
    const now = circuit.clock.now()
    const pause = now - this.lastAt
    if (pause > this.burstMs) this.count = 0
    if (pause > Math.max(CALM_MS, 2 * this.burstMs)) this.hasLooked = false
    this.count++
    this.lastAt = now
    if (this.count < this.limit) return true
    this.cancelLook?.()
    if (!this.hasLooked) this.cancelLook = circuit.clock.after(this.burstMs + 1, () => this.lookAgain(circuit))
    return false
  }

  /**
   * Whatever switched the coil so fast may have stopped, and the relay must not stay in with a dead coil. It may follow
   * once and come back: then it is its own contact.
   */
  private lookAgain(circuit: Circuit) {
    this.hasLooked = true
    this.lastAt = circuit.clock.now()
    this.count = this.limit - 3
    circuit.run()
  }
}
