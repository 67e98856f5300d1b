/*
 * Gives the abstract Shape its concrete outlines: rectangles, ellipses, lines through points and
 * SVG paths. Each class supplies its outline twice, as straight stretches for hits and partly
 * drawn strokes, and as canvas calls for painting it whole. Boxes and ellipses measure by width
 * and height, while polylines and paths measure their stretches and keep the result. Polyline also
 * replaces stroking with plain rectangles where its line is thin and runs along the axes. The
 * calls to properties after the classes set the defaults and say what a change affects.
 */
import { contains, inflate, intersects, type Point, type Rect } from '#view/canvas/geometry.ts'
import type { Pen } from '#view/canvas/screen/pen.ts'
import { type Hit, type Node, properties } from './node.ts'
import { flatten, type PathStep, parsePath, tracePath } from './path-data.ts'
import { Shape, type ShapeProps, type StrokeLayer } from './shape.ts'
import { boxOf, type Stretch } from './stretch.ts'

const NO_BOX: Rect = { x: 0, y: 0, width: 0, height: 0 }

const rectangle = ({ x, y, width, height }: Rect): Stretch[] => [
  { points: [x, y, x + width, y, x + width, y + height, x, y + height], closed: true },
]

export interface BoxProps extends ShapeProps {
  cornerRadius?: number
  clip?: boolean
}

/** A rectangle, with rounded corners if wished. */
export class Box extends Shape {
  /**
   * `declare` creates no field. A real one would be defined after super(props) returns and could
   * cover what the constructor had set.
   */
  declare cornerRadius: number
  /** Children show and are hit only inside the box. */
  declare clip: boolean

  constructor(props?: BoxProps) {
    super(props)
  }

  override box(): Rect {
    return { x: 0, y: 0, width: this.width, height: this.height }
  }

  protected override measure(forFingers: boolean): Rect {
    // Clipped children can't show beyond the box, so its own reach, strokes included, is enough.
    return this.clip ? this.ownReach() : super.measure(forFingers)
  }

  override find(point: Point, slack: number, except?: Node): Hit | null {
    // A clipped box turns the point away before its children or its own outline are asked. Only
    // hitSpread goes into this check, not the finger's slack.
    return this.clip && !contains(this.box(), point, this.hitSpread) ? null : super.find(point, slack, except)
  }

  protected override paintChildren(pen: Pen): void {
    if (!this.clip) super.paintChildren(pen)
    else {
      pen.within(() => {
        pen.ctx.beginPath()
        this.trace(pen.ctx, 0)
        pen.ctx.clip()
        super.paintChildren(pen)
      })
    }
  }

  protected override stretches(): Stretch[] {
    // Corners stay square here even with a cornerRadius, so hits and strokes drawn in part go by
    // the full rectangle.
    return rectangle(this.box())
  }

  protected override trace(ctx: CanvasRenderingContext2D, grow: number): void {
    const { width, height, cornerRadius } = this
    const w = Math.max(0, width + 2 * grow)
    const h = Math.max(0, height + 2 * grow)
    // An outside stroke 4 wide gives a `grow` of 2: a box 40 wide with radius 6 is traced from -2,
    // 44 wide, with radius 8. Growing inwards can use up size and radius, and roundRect throws on
    // a negative radius, hence the limits at 0.
    const radius = Math.min(Math.max(0, cornerRadius + grow), w / 2, h / 2)
    // Asks for the radius as set, not as grown, so that sharp corners stay sharp under an outside
    // stroke.
    if (cornerRadius > 0) ctx.roundRect(-grow, -grow, w, h, radius)
    else ctx.rect(-grow, -grow, w, h)
  }
}

properties<Box>(Box, 'paint', { cornerRadius: 0 })
properties<Box>(Box, 'shape', { clip: false })

/**
 * With 32 chords the outline strays from a true circle by about 0.5% of the radius: half a unit at
 * radius 100.
 */
const CIRCLE_STEPS = 32

/** An ellipse that fills its width and height. */
export class Ellipse extends Shape {
  override box(): Rect {
    return { x: 0, y: 0, width: this.width, height: this.height }
  }

  protected override stretches(): Stretch[] {
    const { width, height } = this
    const points: number[] = []
    for (let i = 0; i < CIRCLE_STEPS; i++) {
      const angle = (2 * Math.PI * i) / CIRCLE_STEPS
      // Adding 1 to the cosine and sine moves the centre to the middle of the box. At 40 by 20 the
      // first point is (40, 10) and the ninth (20, 20).
      points.push((width / 2) * (1 + Math.cos(angle)), (height / 2) * (1 + Math.sin(angle)))
    }
    return [{ points, closed: true }]
  }

  protected override trace(ctx: CanvasRenderingContext2D, grow: number): void {
    const { width, height } = this
    // ctx.ellipse throws on a negative radius, which a wide inside stroke on a small ellipse would
    // otherwise give.
    const rx = Math.max(0, width / 2 + grow)
    const ry = Math.max(0, height / 2 + grow)
    ctx.ellipse(width / 2, height / 2, rx, ry, 0, 0, 2 * Math.PI)
  }
}

export interface PolylineProps extends ShapeProps {
  points?: readonly number[]
  cornerRadius?: number
  closed?: boolean
}

/** px */
const HAIR = 1

/** Straight pieces through a flat list of points x0, y0, x1, y1, …, rounded where they meet if wished. */
export class Polyline extends Shape {
  /**
   * Assign a new list to change the line: editing the old one in place assigns nothing, and the
   * kept box and patches would no longer match it.
   */
  declare points: readonly number[]
  declare cornerRadius: number
  declare closed: boolean
  private knownPatches: readonly Rect[] | null = null

  constructor(props?: PolylineProps) {
    super(props)
  }

  override box(): Rect {
    // Rounding only cuts corners off on their inner side, so the bare points are enough to
    // measure.
    this.knownBox ??= boxOf(this.stretches()) ?? NO_BOX
    return this.knownBox
  }

  /** A wire around the panel covers little of it, so each straight piece counts for itself. */
  override patches(): readonly Rect[] {
    // Fewer than 6 numbers make at most one piece, with nothing to gain. A fill, children or the
    // closing piece would draw outside the patches of the listed pieces.
    if (this.closed || this.fill || this.children.length || this.points.length < 6) return super.patches()
    this.knownPatches ??= this.findPatches()
    return this.knownPatches
  }

  private findPatches(): Rect[] {
    // Once the reach is known, the shape tells when it changes.
    this.reach()
    const { points } = this
    const reach = this.strokeReach() + 1
    const patches: Rect[] = []
    for (let i = 0; i + 3 < points.length; i += 2) {
      const x = Math.min(points[i]!, points[i + 2]!)
      const y = Math.min(points[i + 1]!, points[i + 3]!)
      const width = Math.abs(points[i]! - points[i + 2]!)
      // With a centred stroke 2 wide the reach is 2, so the piece from (5, 5) to (5, -5) gets a
      // patch at (3, -7), 4 wide and 14 high.
      patches.push(inflate({ x, y, width, height: Math.abs(points[i + 1]! - points[i + 3]!) }, reach))
    }
    return patches
  }

  protected override forgetMeasures(shape: boolean): void {
    if (shape) this.knownPatches = null
    super.forgetMeasures(shape)
  }

  /** Whether nothing but its straight pieces is drawn. */
  protected get isPlain(): boolean {
    return true
  }

  /** Lines of a hair's breadth: upright rectangles look the same and take a fifth of the time. */
  protected override paintStrokes(pen: Pen): void {
    const { points, dash, cap, closed, drawFrom, drawTo } = this
    const strokes = this.strokes()
    const width = this.widest()
    if (
      width * pen.scale >= HAIR ||
      closed ||
      (dash && (cap !== 'butt' || dash.length % 2)) ||
      drawFrom > 0 ||
      drawTo < 1 ||
      !strokes.length ||
      !this.isPlain ||
      !isUpright(points)
    ) {
      // Plain rectangles can't show slanted pieces, shares of the line or dashes with round caps.
      // A canvas doubles a dash list of odd length, so marks and gaps swap on each round, which
      // paintDashes doesn't follow.
      super.paintStrokes(pen)
      return
    }
    pen.ctx.fillStyle = mostSeen(strokes).color
    let walked = dash ? this.dashStart(pen) : 0
    for (let i = 0; i + 3 < points.length; i += 2) {
      const [x, y, toX, toY] = [points[i]!, points[i + 1]!, points[i + 2]!, points[i + 3]!]
      this.paintPiece(pen, { x, y }, { x: toX, y: toY }, width, walked)
      // One of the two differences is 0, so the sum is the piece's length. It counts for pieces
      // out of sight too, or the dashes after them would shift.
      walked += Math.abs(toX - x) + Math.abs(toY - y)
    }
  }

  /** A piece along an axis as a rectangle, or several if it is dashed. `walked`: how far into the dashes it begins. */
  protected paintPiece(pen: Pen, a: Point, b: Point, width: number, walked: number): void {
    const { dash } = this
    const size = { width: Math.abs(b.x - a.x), height: Math.abs(b.y - a.y) }
    // Half the width is added at the ends as well, so that two pieces meeting at a corner fill it.
    const piece = inflate({ x: Math.min(a.x, b.x), y: Math.min(a.y, b.y), ...size }, width / 2)
    if (!intersects(piece, pen.view)) return
    if (dash) paintDashes(pen, dash, walked, a, b, width)
    else pen.ctx.fillRect(piece.x, piece.y, piece.width, piece.height)
  }

  protected override stretches(): Stretch[] {
    return [{ points: this.points as number[], closed: this.closed }]
  }

  protected override trace(ctx: CanvasRenderingContext2D): void {
    this.tracePart(ctx, this.stretches()[0]!)
  }

  protected override tracePart(ctx: CanvasRenderingContext2D, { points, closed }: Stretch): void {
    const { cornerRadius } = this
    // Index of the last point's x: -2 without points, 0 with one. The last point stays out of the
    // loop because roundCorner needs a point after the corner, so the two ends are never rounded,
    // even when closed.
    const last = points.length - 2
    if (last < 0) return
    ctx.moveTo(points[0]!, points[1]!)
    for (let i = 2; i < last; i += 2) {
      if (cornerRadius > 0) roundCorner(ctx, points, i, cornerRadius)
      else ctx.lineTo(points[i]!, points[i + 1]!)
    }
    if (last > 0) ctx.lineTo(points[last]!, points[last + 1]!)
    if (closed) ctx.closePath()
  }
}

/** Those in sight of a piece along an axis that begins so far into their pattern. */
const paintDashes = (
  { ctx, view }: Pen,
  dash: readonly number[],
  walked: number,
  a: Point,
  b: Point,
  width: number,
) => {
  const axis = a.y === b.y ? 'x' : 'y'
  const way = Math.sign(b[axis] - a[axis])
  const length = Math.abs(b[axis] - a[axis])
  // The view's edges as distances walked from `a`. For a piece from x 250 to 50 and a view from
  // 100 to 200 they are 150 and 50, so only 50 to 150 is painted.
  const edges = [view[axis], view[axis] + (axis === 'x' ? view.width : view.height)].map((at) => (at - a[axis]) * way)
  const [first, last] = [Math.max(0, Math.min(...edges)), Math.min(length, Math.max(...edges))]
  const period = dash.reduce((sum, part) => sum + part, 0)
  // Jumps to the start of the pattern's round at `first`, so that part 0 is a mark. With dashes of
  // 6 and 4, `walked` 13 and `first` 50, that is 47, and the first mark shows from 50 to 53.
  let from = Math.floor((first + walked) / period) * period - walked
  for (let part = 0; from < last; part = (part + 1) % dash.length) {
    const to = from + dash[part]!
    const [start, end] = [Math.max(first, from), Math.min(last, to)]
    from = to
    if (part % 2 || end <= start) continue
    // fillRect starts at the smaller coordinate, which is the mark's end when the piece runs
    // backwards: 250 - 53 = 197.
    const at = a[axis] + way * (way > 0 ? start : end)
    if (axis === 'x') ctx.fillRect(at, a.y - width / 2, end - start, width)
    else ctx.fillRect(a.x - width / 2, at, width, end - start)
  }
}

/** Whether every piece runs along an axis. */
const isUpright = (points: readonly number[]): boolean => {
  for (let i = 0; i + 3 < points.length; i += 2) {
    if (points[i] !== points[i + 2] && points[i + 1] !== points[i + 3]) return false
  }
  return true
}

/** The stroke that the ones above it cover least. */
const mostSeen = (strokes: readonly StrokeLayer[]): StrokeLayer => {
  // Widths of 6, 4 and 1 leave 2, 3 and 1 in sight, so the middle stroke wins. On a tie the lower
  // one stays. The list must not be empty.
  const seen = (at: number): number => strokes[at]!.width - (strokes[at + 1]?.width ?? 0)
  let most = 0
  for (let at = 1; at < strokes.length; at++) if (seen(at) > seen(most)) most = at
  return strokes[most]!
}

/** Both neighbours of a corner may be rounded too, so each gets at most half of the piece between them. */
const roundCorner = (ctx: CanvasRenderingContext2D, points: readonly number[], i: number, radius: number): void => {
  const corner: Point = { x: points[i]!, y: points[i + 1]! }
  const before = Math.hypot(corner.x - points[i - 2]!, corner.y - points[i - 1]!)
  const after = Math.hypot(points[i + 2]! - corner.x, points[i + 3]! - corner.y)
  // Between pieces 10 and 4 long, a radius of 6 shrinks to 2.
  const fitting = Math.min(radius, before / 2, after / 2)
  // arcTo also draws the straight line up to where the arc begins.
  if (fitting > 0) ctx.arcTo(corner.x, corner.y, points[i + 2]!, points[i + 3]!, fitting)
}

// These two decide the stretches, and with them the box; cornerRadius below changes only the
// drawing.
properties<Polyline>(Polyline, 'shape', { points: [], closed: false })
properties<Polyline>(Polyline, 'paint', { cornerRadius: 0 })

export interface PathProps extends ShapeProps {
  path?: string
}

/** SVG path data: lines, arcs and curves. */
export class Path extends Shape {
  declare path: string
  private parsed: { of: string; steps: PathStep[]; stretches: Stretch[] } | null = null

  constructor(props?: PathProps) {
    super(props)
  }

  private outline() {
    // The text itself is the key, so a new path is parsed at its next use and nothing has to clear
    // the old result.
    if (this.parsed?.of !== this.path) {
      const steps = parsePath(this.path)
      this.parsed = { of: this.path, steps, stretches: flatten(steps) }
    }
    return this.parsed!
  }

  override box(): Rect {
    this.knownBox ??= boxOf(this.stretches()) ?? NO_BOX
    return this.knownBox
  }

  protected override stretches(): Stretch[] {
    return this.outline().stretches
  }

  protected override trace(ctx: CanvasRenderingContext2D): void {
    // Follows the parsed steps, so the whole path keeps its true curves; a part of it is drawn
    // from the flattened stretches.
    tracePath(ctx, this.outline().steps)
  }
}

properties<Path>(Path, 'shape', { path: '' })
