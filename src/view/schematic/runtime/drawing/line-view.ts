import { type Group, inflate, Path, type Pen, Polyline, type Rect } from '#view/canvas/index.ts'
import type { Point } from '#view/schematic/model/scene-json.ts'
import { GRID } from '#view/schematic/model/symbol-shape.ts'
import { type Crossings, DOT_RADIUS, HOP_RADIUS, type Hop } from '#view/schematic/wires/crossings.ts'

/** Of the lines and all that belongs to them, from the bottom to the top. */
export const ORDERS = { band: 30, line: 31, flow: 32, dots: 33 } as const

const WIDTH = 2
const CHOSEN_WIDTH = 3.5
/** What a hop may cover around its middle. */
const HOP_ROOM = HOP_RADIUS + CHOSEN_WIDTH
/** Around a chosen line, as a chosen symbol has its frame. */
const BAND = { stroke: 'rgba(1,118,255,0.24)', strokeWidth: 14, cap: 'round', join: 'round' } as const

/** They fit the grid, so that the gaps of lines that share a way lie on one another. */
const FLOW_GAPS = [6, GRID - 6]
/** Covers the soft edges of the line below it. */
const FLOW_WIDTH = WIDTH + 0.6
/** Units a second. */
const FLOW_SPEED = 17

/** A line that hops over others. */
class HoppingLine extends Polyline {
  private hops: readonly Hop[] = []

  follow(points: readonly number[], hops: readonly Hop[]) {
    if (isSameList(points, this.points)) {
      // Another line crosses it now, or no longer.
      const isIn = (hops: readonly Hop[], hop: Hop) => hops.some((other) => isSameHop(hop, other))
      const changed = [...this.hops.filter((hop) => !isIn(hops, hop)), ...hops.filter((hop) => !isIn(this.hops, hop))]
      this.beforeDetails(changed.map(({ stretch, x }) => around({ x, y: points[2 * stretch + 1]! }, HOP_ROOM)))
      this.hops = hops
      this.forgetMeasures(true)
      return
    }
    // Told of the new points, the canvas clears the old place, hops included.
    this.points = points
    this.hops = hops
  }

  protected override ownReach(): Rect {
    return this.isPlain ? super.ownReach() : inflate(super.ownReach(), HOP_RADIUS)
  }

  override patches(): readonly Rect[] {
    const patches = super.patches()
    return this.isPlain ? patches : patches.map((patch) => inflate(patch, HOP_RADIUS))
  }

  protected override get isPlain() {
    return this.hops.length === 0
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

/** Where lines are joined, often far from one another. */
class Dots extends Path {
  readonly places: readonly Point[]

  constructor(places: readonly Point[], fill: string) {
    super({ path: discs(places), fill, order: ORDERS.dots, hittable: false })
    this.canWait = true
    this.places = places
  }

  override patches(): readonly Rect[] {
    return this.places.map((place) => around(place, DOT_RADIUS))
  }
}

/** Gaps that run along a line, above all others: where it shares its way with one that stands still, too. */
class Flow extends Polyline {
  private pieces: readonly (readonly [Point, Point])[] = []

  constructor() {
    super({ order: ORDERS.flow, hittable: false, stroke: '#ffffff', strokeWidth: FLOW_WIDTH })
    Object.assign(this, { dash: FLOW_GAPS, dashSpeed: FLOW_SPEED })
  }

  follow(course: readonly Point[], hops: readonly Hop[], flow: 1 | -1) {
    const pieces = course.slice(1).flatMap((end, stretch) => {
      const start = course[stretch]!
      const rim = Math.sign(end.x - start.x) * HOP_RADIUS
      const places = hops.filter((hop) => hop.stretch === stretch)
      const cuts = places.flatMap(({ x }) => [
        { x: x - rim, y: start.y },
        { x: x + rim, y: start.y },
      ])
      const ends = [start, ...cuts, end]
      return ends.flatMap((from, i) => (i % 2 ? [] : [[from, ends[i + 1]!] as const]))
    })
    this.points = flat(course)
    this.pieces = flow > 0 ? pieces : pieces.map(([from, to]) => [to, from])
  }

  protected override paintStrokes(pen: Pen) {
    pen.ctx.fillStyle = this.stroke as string
    const started = this.dashStart(pen)
    for (const [from, to] of this.pieces) {
      const place = from.x === to.x ? from.y * Math.sign(to.y - from.y) : from.x * Math.sign(to.x - from.x)
      this.paintPiece(pen, from, to, FLOW_WIDTH, started + place)
    }
  }
}

export interface LineLook {
  colour: string
  isChosen: boolean
  /** It has no way yet: nobody must take what it runs over for a joint. */
  isPale: boolean
  /** 1 or -1 while the current is shown, else 0. */
  flow: 1 | -1 | 0
}

const PALE = 0.25
const NO_CROSSINGS: Crossings = { hops: [], dots: [] }

const isSameList = <Item>(
  one: readonly Item[],
  other: readonly Item[],
  isSame = (a: Item, b: Item | undefined) => a === b,
) => one.length === other.length && one.every((item, at) => isSame(item, other[at]))

const isSameHop = (a: Hop, b: Hop | undefined) => a.x === b?.x && a.stretch === b.stretch
const isSamePlace = (a: Point, b: Point | undefined) => a.x === b?.x && a.y === b.y

const around = (place: Point, radius: number): Rect => inflate({ ...place, width: 0, height: 0 }, radius)

const flat = (course: readonly Point[]) => course.flatMap(({ x, y }) => [x, y])

const discs = (places: readonly Point[]) => {
  const half = `a ${DOT_RADIUS} ${DOT_RADIUS} 0 1 0`
  return places
    .map(({ x, y }) => `M ${x - DOT_RADIUS} ${y} ${half} ${2 * DOT_RADIUS} 0 ${half} ${-2 * DOT_RADIUS} 0`)
    .join('')
}

/** One line as drawn. */
export class LineView {
  private readonly ground: Group
  private readonly line = new HoppingLine({ order: ORDERS.line, hittable: false, strokeWidth: WIDTH, join: 'round' })
  private band: Polyline | undefined
  private flow: { node: Flow; way: 1 | -1 } | undefined
  private dots: Dots | undefined
  /** In the sky, plainly: there the browser moves it by itself. */
  private carried: Polyline | undefined
  private isCarried = false
  private way: { course: readonly Point[]; hops: readonly Hop[] } = { course: [], hops: [] }

  constructor(ground: Group) {
    this.ground = ground
    ground.add(this.line)
  }

  /** With a `sky`, the ground may take its time: until it shows the new way, that is seen in the sky. */
  follow(course: readonly Point[], { hops, dots }: Crossings = NO_CROSSINGS, sky?: Group) {
    this.showDots(dots)
    if (course === this.way.course && isSameList(hops, this.way.hops, isSameHop)) return
    this.way = { course, hops }
    const points = flat(course)
    if (sky && !isSameList(points, this.line.points)) this.cover(sky)
    if (this.carried) this.carried.points = points
    this.line.follow(points, hops)
    this.flow?.node.follow(course, hops, this.flow.way)
    if (this.band && !isSameList(points, this.band.points)) this.band.points = points
  }

  private showDots(places: readonly Point[]) {
    if (isSameList(places, this.dots?.places ?? [], isSamePlace)) return
    this.dots?.remove()
    this.dots = places.length > 0 ? new Dots(places, this.line.stroke as string) : undefined
    if (this.dots) this.ground.add(this.dots)
  }

  paint({ colour, isChosen, isPale, flow }: LineLook) {
    const look = { stroke: colour, strokeWidth: isChosen ? CHOSEN_WIDTH : WIDTH, opacity: isPale ? PALE : 1 }
    for (const node of [this.line, this.carried]) node?.set(look)
    this.dots?.set({ fill: colour })
    this.showBand(isChosen)
    // It would run where the line was before a finger led it elsewhere.
    const way = this.isCarried ? 0 : flow
    if (way === (this.flow?.way ?? 0)) return
    this.flow?.node.remove()
    this.flow = way ? { node: new Flow(), way } : undefined
    if (!this.flow) return
    this.flow.node.follow(this.way.course, this.way.hops, this.flow.way)
    this.ground.add(this.flow.node)
  }

  private showBand(isChosen: boolean) {
    if (isChosen === (this.band !== undefined)) return
    this.band?.remove()
    this.band = isChosen
      ? new Polyline({
          ...BAND,
          points: flat(this.way.course),
          order: ORDERS.band,
          hittable: false,
          visible: !this.isCarried,
        })
      : undefined
    if (this.band) this.ground.add(this.band)
  }

  /** Drawn in the sky while a finger leads it. */
  carry(sky: Group, course: readonly Point[]) {
    this.cover(sky).points = flat(course)
    if (!this.isCarried) this.showOnGround(false)
  }

  /** On the ground again. It stays in the sky, too, until it is told to `settle`: then the ground is drawn. */
  putBack() {
    if (this.carried) this.carried.points = flat(this.way.course)
    this.showOnGround(true)
  }

  settle() {
    if (this.isCarried || !this.carried) return
    this.carried.remove()
    this.carried = undefined
    for (const node of [this.line, this.band]) node?.set({ canWait: false })
  }

  /** What lies in the sky hides what comes and goes below it. */
  private cover(sky: Group): Polyline {
    const { stroke, strokeWidth, opacity } = this.line
    if (!this.carried) {
      this.carried = new Polyline({ stroke, strokeWidth, opacity, hittable: false })
      sky.add(this.carried)
      for (const node of [this.line, this.band]) node?.set({ canWait: true })
    }
    return this.carried
  }

  private showOnGround(visible: boolean) {
    this.isCarried = !visible
    for (const node of [this.line, this.band, this.dots]) node?.set({ visible })
  }

  remove() {
    for (const node of [this.line, this.band, this.flow?.node, this.dots, this.carried])
      node?.set({ canWait: false }).remove()
  }
}
