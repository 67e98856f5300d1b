/** So many events are made up for at once after a pause; the rest follows. */
const MOST_EVENTS = 20_000

/** The time of a drive's model. It leaps from one event to the next, so that it costs the same however often it is asked. */
export abstract class TimedDrive {
  /** In ms. */
  protected now = 0

  /** When something is due that changes the drive's course; `Infinity` while all is steady. */
  protected abstract get nextEvent(): number
  /** Brings what changes steadily, such as the output on a ramp, to the present time. */
  protected abstract follow(): void
  /** Does what is due. */
  protected abstract act(): void

  advance(now: number) {
    for (let events = 0; events < MOST_EVENTS && this.nextEvent <= now; events++) {
      this.now = Math.max(this.now, this.nextEvent)
      this.follow()
      this.act()
    }
    this.now = Math.max(this.now, now)
    this.follow()
  }
}
