/** A stretch of a ramp: the frequency at its start, the rate there, and how the rate changes. Hz and seconds. */
interface Stretch {
  seconds: number
  from: number
  rate: number
  rateChange: number
}

export interface RampTimes {
  /** Hz a second. */
  rate: number
  /** How long the rate itself takes to rise: an S-curve. 0 is a straight ramp. */
  shape: number
}

const at = ({ from, rate, rateChange }: Stretch, seconds: number) => ({
  frequency: from + rate * seconds + (rateChange * seconds * seconds) / 2,
  rate: rate + rateChange * seconds,
})

/**
 * The way of the output frequency to its target as a function of time. Whoever moves the target goes on from where the
 * output is and as fast as it changes there.
 */
export class Ramp {
  readonly target: number
  /** In ms, as `now` everywhere. */
  readonly endsAt: number
  private readonly startedAt: number
  private readonly stretches: Stretch[] = []

  constructor(from: { frequency: number; rate: number }, target: number, { rate, shape }: RampTimes, now: number) {
    this.target = target
    this.startedAt = now
    const distance = target - from.frequency
    if (shape > 0 && Number.isFinite(rate)) this.bend(from, distance, rate, shape)
    else if (distance !== 0 && Number.isFinite(rate))
      this.add({ seconds: Math.abs(distance) / rate, ...start(from.frequency, Math.sign(distance) * rate) })
    this.endsAt = now + 1000 * this.stretches.reduce((sum, { seconds }) => sum + seconds, 0)
  }

  look(now: number): { frequency: number; rate: number } {
    if (now >= this.endsAt) return { frequency: this.target, rate: 0 }
    let left = Math.max(0, (now - this.startedAt) / 1000)
    for (const stretch of this.stretches) {
      if (left < stretch.seconds) return at(stretch, left)
      left -= stretch.seconds
    }
    return { frequency: this.target, rate: 0 }
  }

  /** The rate rises, stays and falls. From a standstill a whole ramp takes its straight time and the shape's. */
  private bend(from: { frequency: number; rate: number }, distance: number, rate: number, shape: number) {
    const straight = Math.abs(distance) / rate
    const isShort = from.rate === 0 && straight < shape
    const change = isShort ? (4 * Math.abs(distance)) / (straight + shape) ** 2 : rate / shape
    if (!(change > 0)) return
    // Where it would stop if it began to slow down now decides whether it has to speed up or down first.
    const stopsAfter = (from.rate * Math.abs(from.rate)) / (2 * change)
    if (from.rate * distance > 0 && Math.abs(stopsAfter) > Math.abs(distance)) {
      // Too near to slow down gently: it must not run past its target.
      const seconds = (2 * distance) / from.rate
      this.add({ ...start(from.frequency, from.rate), seconds, rateChange: -from.rate / seconds })
      return
    }
    const way = Math.sign(distance - stopsAfter) || 1
    const peak = Math.min(rate, Math.sqrt(Math.max(0, way * distance * change + from.rate ** 2 / 2)))
    const rise = Math.abs(way * peak - from.rate) / change
    const fall = peak / change
    const covered = ((way * peak + from.rate) / 2) * rise + (way * peak * fall) / 2
    const steady = peak > 0 ? Math.max(0, ((distance - covered) * way) / peak) : 0
    const first = { ...start(from.frequency, from.rate), rateChange: Math.sign(way * peak - from.rate) * change }
    this.add({ ...first, seconds: rise })
    const risen = at({ ...first, seconds: rise }, rise).frequency
    this.add({ ...start(risen, way * peak), seconds: steady })
    this.add({ ...start(risen + way * peak * steady, way * peak), seconds: fall, rateChange: -way * change })
  }

  private add(stretch: Stretch) {
    if (stretch.seconds > 0) this.stretches.push(stretch)
  }
}

const start = (from: number, rate: number) => ({ from, rate, rateChange: 0 })
