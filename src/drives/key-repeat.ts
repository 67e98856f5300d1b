import type { Clock } from '#clock.ts'

const FIRST_REPEAT_MS = 500
/** From so long after the press: how often the key repeats, and how many steps each repeat counts. Times in ms. */
const PACES = [
  { from: 2400, every: 70, steps: 10 },
  { from: 1200, every: 110, steps: 5 },
  { from: 0, every: 180, steps: 1 },
]

/** A held arrow key of a drive's keypad: one step at once, then more and more. One key at a time. */
export class KeyRepeat<Key> {
  private readonly clock: Clock
  private held: { key: Key; startedAt: number; act: (steps: number) => void } | null = null
  private cancel = () => {}

  constructor(clock: Clock) {
    this.clock = clock
  }

  /** False while another key is held. Without a step at once the first one comes when the key is held on. */
  start(key: Key, act: (steps: number) => void, atOnce = true): boolean {
    if (this.held) return false
    this.held = { key, startedAt: this.clock.now(), act }
    this.cancel = this.clock.after(FIRST_REPEAT_MS, () => this.repeat())
    if (atOnce) act(1)
    return true
  }

  /** Without a key whichever is held. */
  stop(key?: Key): boolean {
    if (!this.held || (key !== undefined && key !== this.held.key)) return false
    this.held = null
    this.cancel()
    return true
  }

  private repeat() {
    const { held } = this
    if (!held) return
    const elapsed = this.clock.now() - held.startedAt
    const { every, steps } = PACES.find(({ from }) => elapsed >= from)!
    this.cancel = this.clock.after(every, () => this.repeat())
    held.act(steps)
  }
}
