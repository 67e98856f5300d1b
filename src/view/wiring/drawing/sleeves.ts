/*
 * Draws tapered caps over a wire's ends, each with a thin shine along one side. `show` turns each
 * sleeve into an axis with unit vectors along and across it. Painting and measuring both work from
 * these axes and the shared width, so they must change together.
 */
import { inflate, Node, type Rect, union } from '#view/canvas/index.ts'
import type { Pen } from '#view/canvas/screen/pen.ts'
import type { Sleeve } from '#view/wiring/routing/route.ts'
import type { Point } from '#view/wiring/wires/pin.ts'
import { SLEEVE } from './wire-style.ts'

/** Below this length there is nothing to cover, px. */
const SHORTEST = 0.01
const SHORTEST_SHINE = 2
/** A sleeve narrows towards the wire. */
const NARROWING = 0.72

interface Axis {
  from: Point
  to: Point
  length: number
  /** Along the sleeve, away from the pin. */
  along: Point
  across: Point
}

/**
 * For [0, 0, 0, 10] the length is 10, `along` is (0, 1) and `across` is (-1, 0). Ends that
 * coincide give null, which also avoids dividing by zero.
 */
function axisOf([x1, y1, x2, y2]: Sleeve): Axis | null {
  const length = Math.hypot(x2 - x1, y2 - y1)
  if (length <= SHORTEST) return null
  const along = { x: (x2 - x1) / length, y: (y2 - y1) / length }
  return { from: { x: x1, y: y1 }, to: { x: x2, y: y2 }, length, along, across: { x: -along.y, y: along.x } }
}

const off = (point: Point, way: Point, by: number): Point => ({ x: point.x + way.x * by, y: point.y + way.y * by })

/**
 * At width 10 the outline is 10 wide at the pin and 7.2 at the wire. A curve reaches half as far
 * as its control point, so the pin's end bulges by 0.625, not 1.25.
 */
function traceOutline(ctx: CanvasRenderingContext2D, { from, to, length, along, across }: Axis, width: number) {
  const atPin = width / 2
  const atWire = atPin * NARROWING
  const points = [
    off(from, across, atPin),
    off(from, along, -0.25 * atPin),
    off(from, across, -atPin),
    off(to, across, -atWire),
    off(to, along, Math.min(0.55 * atWire, 0.35 * length)),
    off(to, across, atWire),
  ] as const
  ctx.moveTo(points[0].x, points[0].y)
  ctx.quadraticCurveTo(points[1].x, points[1].y, points[2].x, points[2].y)
  ctx.lineTo(points[3].x, points[3].y)
  ctx.quadraticCurveTo(points[4].x, points[4].y, points[5].x, points[5].y)
  ctx.closePath()
}

function traceShine(ctx: CanvasRenderingContext2D, { from, to, length, along, across }: Axis, width: number) {
  if (length <= SHORTEST_SHINE) return
  // Two insets take at most half the length, so the shine can't turn round: width 10 and length 12
  // give 3 at each end and leave 6.
  const inset = Math.min(0.55 * width, 0.25 * length)
  const start = off(off(from, across, 0.24 * width), along, inset)
  const end = off(off(to, across, 0.24 * width), along, -inset)
  ctx.moveTo(start.x, start.y)
  ctx.lineTo(end.x, end.y)
}

/** The insulating sleeves at the two ends of a wire. */
export class Sleeves extends Node {
  private axes: readonly Axis[] = []

  constructor(order: number) {
    super({ order, hittable: false })
  }

  show(sleeves: readonly Sleeve[], width: number) {
    // Comes before the axes and the width change, and `forgetMeasures` after, because the boxes
    // are worked out from both.
    this.beforeChange()
    this.axes = sleeves.map(axisOf).filter((axis) => axis !== null)
    this.width = width
    // What is empty would still count as lying in the panel's corner.
    this.visible = this.axes.length > 0
    this.forgetMeasures(true)
  }

  override box(): Rect {
    // Starts from the first patch, since an empty box at 0,0 would stretch the union to the
    // corner.
    return this.patches().reduce(union, this.patches()[0] ?? { x: 0, y: 0, width: 0, height: 0 })
  }

  /** They lie at far ends of the wire. */
  override patches(): readonly Rect[] {
    return this.axes.map(({ from, to }) => {
      const box = { x: Math.min(from.x, to.x), y: Math.min(from.y, to.y) }
      return inflate({ ...box, width: Math.abs(from.x - to.x), height: Math.abs(from.y - to.y) }, this.width)
    })
  }

  override paint({ ctx, scale }: Pen) {
    if (!this.axes.length) return
    ctx.fillStyle = SLEEVE.colour
    ctx.beginPath()
    for (const axis of this.axes) traceOutline(ctx, axis, this.width)
    ctx.fill()
    const shine = Math.max(0.8, this.width * 0.18)
    // At width 5 the shine is 0.9 wide, so it is left out below a scale of one third.
    if (shine * scale < 0.3) return
    ctx.strokeStyle = SLEEVE.shine
    ctx.lineWidth = shine
    ctx.lineCap = 'round'
    ctx.beginPath()
    for (const axis of this.axes) traceShine(ctx, axis, this.width)
    ctx.stroke()
  }
}
