import type { Point } from '#view/wiring/wires/pin.ts'

/** The way a hand draws at the moment: across, or up and down. */
export type DrawingDirection = 'X' | 'Y'

/** px that a finger moves before it counts as drawing that way. */
const SETS_DIRECTION = 10
/** px beside the line being drawn at which the wire turns. */
const TURNS = 15

/** A wire's corners as a finger draws them, one after the other, always at right angles. */
export class ManualCorners {
  readonly corners: Point[] = []
  direction: DrawingDirection | undefined
  private readonly start: Point

  constructor(start: Point) {
    this.start = start
  }

  moveTo({ x, y }: Point) {
    const from = this.corners.at(-1) ?? this.start
    const across = Math.abs(x - from.x)
    const upright = Math.abs(y - from.y)
    if (!this.direction && Math.max(across, upright) > SETS_DIRECTION) this.direction = across > upright ? 'X' : 'Y'
    if (this.direction === 'X' && upright > TURNS) this.turn({ x, y: from.y }, across)
    else if (this.direction === 'Y' && across > TURNS) this.turn({ x: from.x, y }, upright)
  }

  private turn(corner: Point, drawn: number) {
    if (drawn > 1) this.corners.push(corner)
    this.direction = undefined
  }
}

/** From pin to pin through these corners, at right angles also where it meets the pins. */
export function pathByHand(from: Point, to: Point, corners: readonly Point[], direction?: DrawingDirection): Point[] {
  const [first] = corners
  const last = corners.at(-1) ?? from
  const start = first ? cornerBetween(from, first, direction) : []
  return [from, ...start, ...corners, ...cornerBetween(last, to, direction), to]
}

/** Along the direction that the hand draws, else along the longer side first. */
function cornerBetween(a: Point, b: Point, direction?: DrawingDirection): Point[] {
  if (a.x === b.x || a.y === b.y) return []
  const isFlat = direction ? direction === 'X' : Math.abs(b.x - a.x) >= Math.abs(b.y - a.y)
  return [isFlat ? { x: b.x, y: a.y } : { x: a.x, y: b.y }]
}
