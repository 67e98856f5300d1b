import { inflate, type Point, type Rect, union } from '#view/canvas/geometry.ts'
import type { Picture } from '#view/canvas/images.ts'
import type { Pen } from '#view/canvas/screen/pen.ts'
import { Group, type GroupProps } from './group.ts'
import { type Effect, type Hit, type Node, properties } from './node.ts'
import { cut, distanceTo, encloses, type Stretch } from './stretch.ts'

/** A colour as CSS writes it, or a picture. */
export type Fill = string | ImageFill

interface ImageFill {
  image: string
  /** `stretch` fills the box, `contain` shows all of the picture, `cover` fills the box and cuts, `tile` repeats it. */
  fit?: ImageFit
}

export type ImageFit = 'stretch' | 'contain' | 'cover' | 'tile'

/** One of several strokes along the same line, drawn in their order. */
export interface StrokeLayer {
  color: string
  width: number
  /** A second colour over it in dashes. */
  stripes?: { readonly color: string; readonly dash: readonly number[] }
}

export interface ShapeProps extends GroupProps {
  fill?: Fill | null
  stroke?: string | readonly StrokeLayer[] | null
  strokeWidth?: number
  strokeAlign?: 'inside' | 'centre' | 'outside'
  cap?: CanvasLineCap
  join?: CanvasLineJoin
  dash?: readonly number[] | null
  dashOffset?: number
  dashSpeed?: number
  drawFrom?: number
  drawTo?: number
}

/** px; a thinner stroke on top of a wider one can't be seen. */
const THINNEST_HIGHLIGHT = 0.3
/** px; thinner lines show their main colour alone. */
const THINNEST_STRIPES = 1

/** An outline with fill and strokes. What lies in it is drawn on top and moves with it. */
export abstract class Shape extends Group {
  declare fill: Fill | null
  declare stroke: string | readonly StrokeLayer[] | null
  declare strokeWidth: number
  declare strokeAlign: 'inside' | 'centre' | 'outside'
  declare cap: CanvasLineCap
  declare join: CanvasLineJoin
  declare dash: readonly number[] | null
  declare dashOffset: number
  /** Units a second by which the dashes run towards the line's end; below 0 towards its start. */
  declare dashSpeed: number
  /** The line is drawn between these shares (0 to 1) of its length. */
  declare drawFrom: number
  declare drawTo: number

  private shownStep = 0
  /** The stroke's reach when the shape was last measured. */
  private measuredStroke = -1

  override pictures(): readonly string[] {
    return this.fill && typeof this.fill !== 'string' ? [this.fill.image] : []
  }

  override get moves(): boolean {
    return !!this.dash && this.dashSpeed !== 0
  }

  override tick(now: number): boolean {
    const step = this.dashStep(now)
    if (step === this.shownStep) return false
    this.shownStep = step
    return true
  }

  /** Dashes run in steps of a unit, and of a px on the screen: finer ones can't be told apart, and each costs a drawing. */
  private dashStep(now: number): number {
    const step = Math.max(1, 1 / (this.layer?.scaleX || 1))
    return Math.round((this.dashSpeed * now) / 1000 / step) * step
  }

  /** How far into the pattern of dashes the line begins. */
  protected dashStart({ options }: Pen): number {
    return this.dashOffset - this.dashStep(options.now)
  }

  /** The outline as straight stretches, for hits and for drawing it in part. */
  protected abstract stretches(): readonly Stretch[]

  /** Adds the outline to the canvas's current path. `grow` moves a closed outline outwards. */
  protected abstract trace(ctx: CanvasRenderingContext2D, grow: number): void

  /** Adds a piece of the outline that was cut out of it. */
  protected tracePart(ctx: CanvasRenderingContext2D, { points }: Stretch): void {
    ctx.moveTo(points[0]!, points[1]!)
    for (let i = 2; i + 1 < points.length; i += 2) ctx.lineTo(points[i]!, points[i + 1]!)
  }

  protected strokes(): readonly StrokeLayer[] {
    const { stroke, strokeWidth } = this
    if (!stroke) return []
    return typeof stroke === 'string' ? [{ color: stroke, width: strokeWidth }] : stroke
  }

  protected widest(): number {
    return this.strokes().reduce((widest, { width }) => Math.max(widest, width), 0)
  }

  /** How far the strokes reach beyond the outline. */
  protected strokeReach(): number {
    return this.strokeAlign === 'inside' ? 0 : this.strokeAlign === 'centre' ? this.widest() / 2 : this.widest()
  }

  constructor(props?: ShapeProps) {
    super(props)
  }

  /** Of the shape without its children. */
  protected ownReach(): Rect {
    this.measuredStroke = this.strokeReach()
    // Half as much again for the tips of mitred corners.
    return inflate(this.box(), Math.max(this.measuredStroke * 1.5, this.hitSpread))
  }

  protected override afterChange(effect: Effect): void {
    // A circuit recolours hundreds of wires at once: another colour measures the same.
    if (effect !== 'stroke' || this.strokeReach() !== this.measuredStroke) super.afterChange(effect)
  }

  protected override measure(forFingers: boolean): Rect {
    const own = this.ownReach()
    const children = this.childrenReach(forFingers)
    return children ? union(own, children) : own
  }

  override find(point: Point, slack: number, except?: Node): Hit | null {
    return super.find(point, slack, except) ?? this.findSelf(point, slack, except)
  }

  private findSelf(point: Point, slack: number, except?: Node): Hit | null {
    if (!this.visible || !this.hittable || this.hittable === 'children' || this === except) return null
    return this.covers(point, slack) ? { node: this, pin: null } : null
  }

  protected override covers(point: Point, slack: number): boolean {
    if (this.hitArea === 'box') return super.covers(point, slack)
    const { hitSpread } = this
    const outline = this.stretches()
    if (this.fill && (encloses(outline, point) || (hitSpread && distanceTo(outline, point) <= hitSpread))) return true
    return !!this.stroke && distanceTo(outline, point) <= this.widest() / 2 + Math.max(slack, hitSpread)
  }

  override paint(pen: Pen): void {
    this.paintFill(pen)
    this.paintStrokes(pen)
    super.paint(pen)
  }

  protected paintFill(pen: Pen): void {
    const { fill } = this
    if (!fill) return
    const { ctx } = pen
    ctx.beginPath()
    this.trace(ctx, 0)
    if (typeof fill === 'string') {
      ctx.fillStyle = fill
      ctx.fill()
      return
    }
    const picture = pen.picture(fill.image)
    if (!picture) return
    ctx.save()
    ctx.clip()
    drawPicture(ctx, picture, this.box(), fill.fit ?? 'stretch')
    ctx.restore()
  }

  protected paintStrokes(pen: Pen): void {
    const strokes = this.strokes()
    if (!strokes.length || this.drawTo <= this.drawFrom) return
    const { ctx, scale } = pen
    const widest = this.widest()
    const { dash, drawFrom, drawTo, strokeAlign } = this
    ctx.lineCap = this.cap
    ctx.lineJoin = this.join
    if (dash) {
      ctx.setLineDash(dash as number[])
      ctx.lineDashOffset = this.dashStart(pen)
    }
    const part = drawFrom > 0 || drawTo < 1 ? cut(this.stretches(), drawFrom, drawTo) : null
    const shift = strokeAlign === 'inside' ? -0.5 : strokeAlign === 'outside' ? 0.5 : 0
    let traced: number | null = null
    for (const { color, width, stripes } of strokes) {
      if (width <= 0 || (width < widest && width * scale < THINNEST_HIGHLIGHT)) continue
      if (traced !== width * shift) {
        traced = width * shift
        ctx.beginPath()
        if (part) for (const stretch of part) this.tracePart(ctx, stretch)
        else this.trace(ctx, traced)
      }
      ctx.strokeStyle = color
      ctx.lineWidth = width
      ctx.stroke()
      if (!stripes || dash || width * scale < THINNEST_STRIPES) continue
      ctx.lineCap = 'butt'
      ctx.setLineDash(stripes.dash as number[])
      ctx.strokeStyle = stripes.color
      ctx.stroke()
      ctx.setLineDash([])
      ctx.lineCap = this.cap
    }
    if (dash) ctx.setLineDash([])
  }
}

properties<Shape>(Shape, 'paint', {
  fill: null,
  cap: 'butt',
  join: 'miter',
  dash: null,
  dashOffset: 0,
  dashSpeed: 0,
  drawFrom: 0,
  drawTo: 1,
})
properties<Shape>(Shape, 'stroke', {
  stroke: null,
  strokeWidth: 1,
  strokeAlign: 'centre',
})

export const drawPicture = (ctx: CanvasRenderingContext2D, picture: Picture, box: Rect, fit: ImageFit): void => {
  const { source, width, height } = picture
  if (!width || !height) return
  if (fit === 'tile') {
    const pattern = ctx.createPattern(source, 'repeat')
    if (pattern) ctx.fillStyle = pattern
    ctx.fillRect(box.x, box.y, box.width, box.height)
    return
  }
  const across = box.width / width
  const down = box.height / height
  const scale = fit === 'contain' ? Math.min(across, down) : Math.max(across, down)
  const w = fit === 'stretch' ? box.width : width * scale
  const h = fit === 'stretch' ? box.height : height * scale
  ctx.drawImage(source, box.x + (box.width - w) / 2, box.y + (box.height - h) / 2, w, h)
}
