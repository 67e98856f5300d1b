import { type Group, inflate, Polyline, type Rect } from '#view/canvas/index.ts'
import type { Point } from '#view/schematic/model/scene-json.ts'
import { HOP_RADIUS, type Hop } from '#view/schematic/wires/hops.ts'

export const LINE_ORDER = 30

const WIDTH = 2
const CHOSEN_WIDTH = 3.5

const FLOW_DASH = [10, 6]
/** Units a second. */
const FLOW_SPEED = 17

/** A line that hops over others. From afar nobody sees that, and it is drawn plainly. */
class HoppingLine extends Polyline {
  private hops: readonly Hop[] = []

  follow(points: readonly number[], hops: readonly Hop[]) {
    // Told of the new points, the canvas clears the old place, hops included.
    this.points = points
    this.hops = hops
  }

  override patches(): readonly Rect[] {
    const patches = super.patches()
    return this.hops.length > 0 ? patches.map((patch) => inflate(patch, HOP_RADIUS)) : patches
  }

  protected override trace(ctx: CanvasRenderingContext2D) {
    const { points } = this
    if (points.length < 4) return
    ctx.moveTo(points[0]!, points[1]!)
    let next = 0
    for (let stretch = 0; 2 * stretch + 3 < points.length; stretch++) {
      const [x, y, toX, toY] = points.slice(2 * stretch, 2 * stretch + 4) as [number, number, number, number]
      for (; this.hops[next]?.stretch === stretch; next++) {
        const isBack = toX < x
        ctx.arc(this.hops[next]!.x, y, HOP_RADIUS, isBack ? 0 : Math.PI, isBack ? Math.PI : 0, isBack)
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
  private readonly line = new HoppingLine({ order: LINE_ORDER, hittable: false, strokeWidth: WIDTH, join: 'round' })
  private carried: Polyline | undefined
  private way: { key: string; points: readonly number[]; hops: readonly Hop[] } = { key: '', points: [], hops: [] }

  constructor(ground: Group) {
    ground.add(this.line)
  }

  follow(course: readonly Point[], hops: readonly Hop[]) {
    const points = flat(course)
    const key = `${points} ${hops.map(({ x }) => x)}`
    if (key === this.way.key) return
    this.way = { key, points, hops }
    this.line.follow(points, hops)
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
