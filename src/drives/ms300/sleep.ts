import { numberOf, type Values } from './catalogue.ts'

const never = Number.POSITIVE_INFINITY

/** Lets a controlled pump rest while little is asked of it. */
export class Sleep {
  /** When it falls asleep or wakes, as far as that is certain by now. */
  dueAt = never
  private isAsleep = false
  private since: number | null = null

  /** What becomes of the controller's frequency. While it waits to fall asleep, the drive runs at `resting`. */
  pass(values: Values, frequency: number, feedback: number, resting: number, now: number): number {
    const sleepsAt = numberOf(values, '08-10')
    if (sleepsAt <= 0) {
      this.reset()
      return frequency
    }
    const wakesAt = numberOf(values, '08-11')
    const watched = Math.round(numberOf(values, '08-18')) === 1 ? feedback : frequency
    // With the sleep level on top, it is the higher value that sends it to sleep.
    const [value, sleeps, wakes] = sleepsAt > wakesAt ? [-watched, -sleepsAt, -wakesAt] : [watched, sleepsAt, wakesAt]
    const turns = this.isAsleep ? value >= wakes : value <= sleeps
    const delay = 1000 * Math.max(0, numberOf(values, this.isAsleep ? '08-22' : '08-12'))
    this.since = turns ? (this.since ?? now) : null
    this.dueAt = this.since === null ? never : this.since + delay
    if (now >= this.dueAt) {
      this.isAsleep = !this.isAsleep
      this.since = null
      this.dueAt = never
      return this.isAsleep ? 0 : frequency
    }
    if (this.isAsleep) return 0
    return turns ? resting : frequency
  }

  reset() {
    this.isAsleep = false
    this.since = null
    this.dueAt = never
  }
}
