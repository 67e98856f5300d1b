/**
 * Time as the panel sees it. Nothing in the panel asks the system for it, so that a test can run an hour of a time
 * relay in a millisecond.
 */
export interface Clock {
  now(): number
  /** The time of day, for devices that show it. */
  date(): Date
  /** Runs `work` once after so many milliseconds; the answer cancels it. */
  after(ms: number, work: () => void): () => void
}

export const systemClock: Clock = {
  now: () => performance.now(),
  date: () => new Date(),
  after(ms, work) {
    // Browsers cut off what is less than a millisecond: whoever comes too early has to wait, and to draw, twice.
    const timer = setTimeout(work, Math.ceil(ms))
    return () => clearTimeout(timer)
  },
}

/** A clock that stands still until it is told to move. */
export class ManualClock implements Clock {
  private time = 0
  private sequence = 0
  private waiting: { at: number; order: number; work: () => void }[] = []

  now() {
    return this.time
  }

  /** It begins at midnight. */
  date() {
    return new Date(2026, 0, 1, 0, 0, 0, this.time)
  }

  after(ms: number, work: () => void) {
    const entry = { at: this.time + Math.max(0, ms), order: this.sequence++, work }
    this.waiting.push(entry)
    return () => {
      this.waiting = this.waiting.filter((other) => other !== entry)
    }
  }

  /** Moves on by `ms` and runs, in order, all that falls due on the way, also what is scheduled meanwhile. */
  advance(ms: number) {
    const end = this.time + ms
    for (;;) {
      const next = this.waiting
        .filter((entry) => entry.at <= end)
        .sort((a, b) => a.at - b.at || a.order - b.order)
        .at(0)
      if (!next) break
      this.waiting = this.waiting.filter((entry) => entry !== next)
      this.time = Math.max(this.time, next.at)
      next.work()
    }
    this.time = end
  }
}
