const WINDOW_MS = 100
const MOST_IN_WINDOW = 100

/** Runs of a circuit that nest can ask for each other without end: of a burst, the requests after the hundredth wait. */
export class RunBurst {
  private lastAt = Number.NEGATIVE_INFINITY
  private count = 0

  /** Whether a request may go through now. */
  admits(now: number): boolean {
    this.count = now - this.lastAt < WINDOW_MS ? this.count + 1 : 1
    if (this.count > MOST_IN_WINDOW) return false
    this.lastAt = now
    return true
  }
}
