import type { Clock } from '#clock.ts'
import { KeyRepeat } from '#drives/key-repeat.ts'

export type Key = 'M' | 'OK' | 'UP' | 'DOWN' | 'RUN' | 'STOP'
/** What fingers mean by the keys: held long or two together, they have a meaning of their own. */
export type Press = Key | 'LONG_M' | 'LONG_OK' | 'LONG_STOP' | 'M_OK' | 'UP_DOWN'

const LONG_MS = 500
const LONG: Partial<Record<Key, Press>> = { M: 'LONG_M', OK: 'LONG_OK', STOP: 'LONG_STOP' }
const PARTNERS: Partial<Record<Key, { key: Key; both: Press }>> = {
  M: { key: 'OK', both: 'M_OK' },
  OK: { key: 'M', both: 'M_OK' },
  UP: { key: 'DOWN', both: 'UP_DOWN' },
  DOWN: { key: 'UP', both: 'UP_DOWN' },
}

interface Finger {
  /** It has had its effect: lifting it is no press any more, however long it lay there. */
  isDone: boolean
  /** It belongs to a pair, until both are lifted. */
  isPaired: boolean
  /** Ends the wait for a long press, or the repeats. */
  rest(): void
}

/** Tells short presses, long ones, held arrows and pairs of keys apart, on the drive's body and in its dialog. */
export class Fingers {
  private readonly clock: Clock
  private readonly act: (press: Press, steps: number) => void
  private readonly repeat: KeyRepeat<Key>
  private readonly down = new Map<Key, Finger>()

  constructor(clock: Clock, act: (press: Press, steps: number) => void) {
    this.clock = clock
    this.act = act
    this.repeat = new KeyRepeat(clock)
  }

  /** The answer lifts the finger. `isPair`: the key counts only together with its partner. */
  press(key: Key, isPair = false): (calledOff?: boolean) => void {
    this.down.get(key)?.rest()
    const finger: Finger = { isDone: isPair, isPaired: false, rest: () => {} }
    this.down.set(key, finger)
    const partner = PARTNERS[key]
    const other = partner && this.down.get(partner.key)
    if (other) {
      const isNew = !other.isPaired
      other.rest()
      for (const each of [finger, other]) each.isDone = each.isPaired = true
      if (isNew) this.act(partner.both, 1)
    } else if (!isPair) finger.rest = this.hold(key, finger)
    if (key === 'STOP') this.stop(finger)
    return (calledOff = false) => {
      finger.rest()
      if (this.down.get(key) === finger) this.down.delete(key)
      if (!finger.isDone && !calledOff) this.act(key, 1)
      finger.isDone = true
    }
  }

  /** It acts as it is touched, and whatever another finger still holds isn't meant any more. */
  private stop(finger: Finger) {
    for (const other of this.down.values()) {
      if (other !== finger) other.rest()
      other.isDone = true
    }
    this.act('STOP', 1)
  }

  /** Whoever held keys has gone. */
  reset() {
    for (const finger of this.down.values()) {
      finger.rest()
      finger.isDone = true
    }
    this.down.clear()
  }

  private hold(key: Key, finger: Finger): () => void {
    const done = (press: Press, steps: number) => {
      finger.isDone = true
      this.act(press, steps)
    }
    const long = LONG[key]
    if (long) return this.clock.after(LONG_MS, () => done(long, 1))
    if (key === 'RUN') return () => {}
    this.repeat.start(key, (steps) => done(key, steps), false)
    return () => void this.repeat.stop(key)
  }
}
