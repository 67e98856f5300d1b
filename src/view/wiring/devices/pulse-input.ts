/** The input still counts as live so long after its last pulse. */
const LIVE_MS = 250
const SAMPLE_MS = 50

/** Counts the steps that arrive at a drive, and how fast they come, from the sender's running count. */
export class PulseInput {
  /** Steps a second. */
  velocity = 0
  private last: number | null = null
  private activeAt = Number.NEGATIVE_INFINITY
  private lostSince: number | null = null
  private sampled = 0
  private sampleAt = 0
  private lastPulseAt = 0

  /** Answers the steps since the last call. Those that come while the drive is off are lost. */
  read(now: number, count: number, isActive: boolean, isEnabled: boolean): number {
    if (isActive) this.activeAt = now
    if (isEnabled && now - this.activeAt <= LIVE_MS) {
      this.lostSince = null
      return this.follow(now, count)
    }
    if (isActive) this.lostSince ??= now
    else this.lostSince = null
    if (this.lostSince === null || now - this.lostSince >= SAMPLE_MS) this.last = count
    this.velocity = 0
    this.startSample(now, 0)
    return 0
  }

  /** Whatever was sent up to this count was not for this drive. */
  skipTo(count: number) {
    this.last = count
  }

  private follow(now: number, count: number): number {
    const before = this.last
    this.last = count
    if (before === null) {
      const steps = Math.max(0, Math.floor(count))
      this.startSample(now, steps)
      return steps
    }
    if (count < before) {
      // The sender has started anew.
      this.startSample(now, 0)
      return 0
    }
    if (count > before) {
      this.sampled += count - before
      this.lastPulseAt = now
    }
    if (this.sampled > 0 && now - this.sampleAt >= SAMPLE_MS) {
      const span = count > before ? now - this.sampleAt : Math.max(SAMPLE_MS, this.lastPulseAt - this.sampleAt)
      this.velocity = Math.round((this.sampled * 1000) / span)
      this.sampled = 0
      this.sampleAt = this.lastPulseAt
    }
    return count - before
  }

  private startSample(now: number, steps: number) {
    this.sampled = steps
    this.sampleAt = this.lastPulseAt = now
  }
}
