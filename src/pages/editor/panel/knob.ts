/** Where a finger is, in CSS px. */
export interface Place {
  x: number
  y: number
}

/** The arc that the knob turns through, in degrees. */
const SWEEP = 270
/** So far a finger may shake before it turns the knob. */
const SHAKE = 3
/** Parts of the knob's size: a finger that goes down so near to its centre, or comes so near, pulls in a straight line. */
const MIDDLE = 0.2
const CENTRE = 0.12

const length = ({ x, y }: Place) => Math.hypot(x, y)
const minus = (a: Place, b: Place): Place => ({ x: a.x - b.x, y: a.y - b.y })
const limit = (percent: number) => Math.min(100, Math.max(0, percent))

/** The knob's place, and the number of the turn that brought it there. */
export interface KnobTurn {
  percent: number
  turn: number
}

/** Half of what the drive rounds to, and a little for binary fractions. */
const ROUNDED = 0.051

/** Where the knob stands after the drive has told what it knows: of older turns nothing, and of this one a rounded value. */
export const placeAfter = (mine: KnobTurn, told: KnobTurn): number =>
  told.turn < mine.turn || Math.abs(told.percent - mine.percent) < ROUNDED ? mine.percent : told.percent

/** How near the way from one place to another comes to the centre. */
function nearest(from: Place, to: Place): number {
  const way = minus(to, from)
  const part = -(from.x * way.x + from.y * way.y) / (length(way) ** 2 || 1)
  const at = Math.min(1, Math.max(0, part))
  return length({ x: from.x + way.x * at, y: from.y + way.y * at })
}

/** Degrees from one direction to another, clockwise on the screen. */
const turned = (from: Place, to: Place) =>
  (Math.atan2(from.x * to.y - from.y * to.x, from.x * to.x + from.y * to.y) * 180) / Math.PI

/**
 * A finger on the knob. On the ring it takes the knob round with it; through the centre, where a hair's breadth would be half
 * a turn, it pulls: to the right or up is more. Each move adds to the one before, so the knob never jumps.
 */
export class KnobDrag {
  /** Exact: rounding each small move would make a slow turn longer than a quick one. */
  percent: number
  hasMoved = false
  private readonly centre: Place
  private readonly size: number
  private last: Place
  private isRing: boolean
  private axis: 'x' | 'y' | null = null

  constructor(knob: { left: number; top: number; width: number; height: number }, at: Place, percent: number) {
    this.size = Math.min(knob.width, knob.height)
    this.centre = { x: knob.left + knob.width / 2, y: knob.top + knob.height / 2 }
    this.last = minus(at, this.centre)
    this.isRing = length(this.last) >= MIDDLE * this.size
    this.percent = percent
  }

  move(to: Place) {
    const at = minus(to, this.centre)
    const from = this.last
    const way = minus(at, from)
    if (!this.hasMoved && Math.abs(way.x) + Math.abs(way.y) <= SHAKE) return
    // What it took to tell a turn from a shake counts too: a quick finger makes all of its turn in one move.
    this.hasMoved = true
    this.last = at
    if (this.isRing && nearest(from, at) < CENTRE * this.size) {
      this.isRing = false
      return
    }
    if (this.isRing) {
      this.percent = limit(this.percent + (turned(from, at) / SWEEP) * 100)
      return
    }
    this.axis ??= Math.abs(way.x) >= Math.abs(way.y) ? 'x' : 'y'
    this.percent = limit(this.percent + ((this.axis === 'x' ? way.x : -way.y) / this.size) * 100)
  }
}
