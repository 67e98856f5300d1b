/** Changes that follow each other faster than this belong to one burst. */
const BURST_MS = 50

/** Stops a relay that its own contact switches back and forth without end. Asked before each change. */
export class ChatterGuard {
  private readonly limit: number
  private count = 0
  private lastAt = Number.NEGATIVE_INFINITY

  /** `limit`: the change of a burst at which it says no. */
  constructor(limit: number) {
    this.limit = limit
  }

  allows(now: number): boolean {
    this.count = now - this.lastAt > BURST_MS ? 1 : this.count + 1
    this.lastAt = now
    return this.count < this.limit
  }
}
