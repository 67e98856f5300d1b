import { type Group, inflate, type Pen, Polyline, type Rect } from '#view/canvas/index.ts'
import type { Point } from '#view/schematic/model/scene-json.ts'
import { type Crossings, DOT_RADIUS, HOP_RADIUS } from '#view/schematic/wires/crossings.ts'

export const LINE_ORDER = 30

const WIDTH = 2
const CHOSEN_WIDTH = 3.5

const FLOW_DASH = [10, 6]
/** Units a second. */
const FLOW_SPEED = 17

const NO_CROSSINGS: Crossings = { hops: [], dots: [] }

/** A line that hops over others, and shows by dots where its net is joined. */
class CrossingLine extends Polyline {
  private crossings = NO_CROSSINGS

  follow(points: readonly number[], crossings: Crossings) {
    // Told of the new points, the canvas clears the old place, hops included.
    this.points = points
    this.crossings = crossings
  }

  protected override ownReach(): Rect {
    return inflate(super.ownReach(), this.rim)
  }

  override patches(): readonly Rect[] {
    const { rim } = this
    return rim ? super.patches().map((patch) => inflate(patch, rim)) : super.patches()
  }

  /** By how much it is drawn wider than a plain line. */
  private get rim() {
    const { hops, dots } = this.crossings
    return hops.length > 0 ? HOP_RADIUS : dots.length > 0 ? DOT_RADIUS : 0
  }

  protected override get isPlain() {
    return this.crossings.hops.length === 0
  }

  protected override paintStrokes(pen: Pen) {
    super.paintStrokes(pen)
    const { dots } = this.crossings
    if (dots.length === 0) return
    const { ctx } = pen
    ctx.fillStyle = this.stroke as string
    ctx.beginPath()
    for (const { x, y } of dots) {
      ctx.moveTo(x + DOT_RADIUS, y)
      ctx.arc(x, y, DOT_RADIUS, 0, 2 * Math.PI)
    }
    ctx.fill()
  }

  protected override trace(ctx: CanvasRenderingContext2D) {
    const { points } = this
    const { hops } = this.crossings
    if (points.length < 4) return
    ctx.moveTo(points[0]!, points[1]!)
    let next = 0
    for (let stretch = 0; 2 * stretch + 3 < points.length; stretch++) {
      const [x, y, toX, toY] = points.slice(2 * stretch, 2 * stretch + 4) as [number, number, number, number]
      for (; hops[next]?.stretch === stretch; next++) {
        const isBack = toX < x
        ctx.arc(hops[next]!.x, y, HOP_RADIUS, isBack ? 0 : Math.PI, isBack ? Math.PI : 0, isBack)
      }
      ctx.lineTo(toX, toY)
    }
  }
}

export interface LineLook {
  colour: string
  isChosen: boolean
  /** 1 or -1 while the current is shown, else 0. */
  flow: 1 | -1 | 0
}

const flat = (course: readonly Point[]) => course.flatMap(({ x, y }) => [x, y])

/** One line as drawn. */
export class LineView {
  private readonly line = new CrossingLine({ order: LINE_ORDER, hittable: false, strokeWidth: WIDTH, join: 'round' })
  private carried: Polyline | undefined
  private way = ''

  constructor(ground: Group) {
    ground.add(this.line)
  }

  follow(course: readonly Point[], crossings: Crossings) {
    const points = flat(course)
    const way = `${points} ${crossings.hops.map(({ x }) => x)} ${flat(crossings.dots)}`
    if (way === this.way) return
    this.way = way
    this.line.follow(points, crossings)
  }

  paint({ colour, isChosen, flow }: LineLook) {
    this.line.set({
      stroke: colour,
      strokeWidth: isChosen ? CHOSEN_WIDTH : WIDTH,
      dash: flow ? FLOW_DASH : null,
      dashSpeed: flow * FLOW_SPEED,
    })
  }

  /** Drawn plainly in the sky while a finger leads it: there the browser moves such a line by itself. */
  carry(sky: Group, course: readonly Point[]) {
    const { stroke, strokeWidth } = this.line
    if (!this.carried) {
      this.carried = new Polyline({ stroke, strokeWidth, hittable: false })
      sky.add(this.carried)
      this.line.visible = false
    }
    this.carried.points = flat(course)
  }

  putBack() {
    this.carried?.remove()
    this.carried = undefined
    this.line.visible = true
  }

  remove() {
    this.carried?.remove()
    this.line.remove()
  }
}
