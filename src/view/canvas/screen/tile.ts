import { areaOf, holds, overlap, type Rect, type Size, union } from '#view/canvas/geometry.ts'
import { drawBitmap, Print } from './print.ts'

/** Which of the layer's children to draw: those on the sheet below, those on the one above, or all. */
export type Sheet = 'below' | 'above' | 'both'

/** Draws what lies on a sheet in a part of the tile. */
export type PaintSheet = (ctx: CanvasRenderingContext2D, area: Rect, sheet: Sheet) => void

/** Where a tile lies among the others. */
export interface TilePlace {
  column: number
  row: number
}

/** When more than this share is out of date, all is drawn: keeping the rest would cost more. */
const MUCH = 0.6
/** Less than this share is drawn at once, with what lies below: a ground of its own would cost more. */
const SOME = 0.3

/** A piece of a layer's picture. All areas are in its own pixels. */
export class Tile {
  readonly print = new Print()
  place: TilePlace = { column: 0, row: 0 }
  private readonly whole: Rect
  /** What is out of date. */
  private stale: Rect | null
  /** The same, but it may be drawn in one of the next frames. */
  private late: Rect | null = null
  /** The sheet below by itself, so that a change above draws only what lies above. */
  private ground: ImageBitmap | null = null
  private staleGround: Rect | null
  /** All of it without what a finger may lift. */
  private bare: ImageBitmap | null = null

  constructor({ width, height }: Size) {
    this.whole = { x: 0, y: 0, width, height }
    this.stale = this.whole
    this.staleGround = this.whole
  }

  get isStale(): boolean {
    return this.stale !== null
  }

  get isLate(): boolean {
    return this.late !== null
  }

  /** Whether a change above would draw all. */
  get lacksGround(): boolean {
    return this.staleGround === this.whole
  }

  /** It will show another place. */
  reuse(place: TilePlace): void {
    this.place = place
    this.stale = this.whole
    this.staleGround = this.whole
    this.late = null
    this.ground?.close()
    this.ground = null
    this.forgetBare()
  }

  get isBareKnown(): boolean {
    return this.bare !== null
  }

  /** Draws ahead how it will look when a finger has lifted what lies in an area. */
  foresee(area: Rect, paint: PaintSheet): void {
    const own = overlap(area, this.whole)
    this.bare = drawBitmap(this.whole, (ctx) => paint(ctx, own, 'both'), { old: this.print.canvas, area: own })
  }

  /** Looks like that until it is drawn again. */
  showBare(): void {
    if (this.bare) this.print.show(this.bare)
    this.bare = null
  }

  forgetBare(): void {
    this.bare?.close()
    this.bare = null
  }

  spoil(area: Rect, above: boolean, canWait: boolean): void {
    const own = overlap(area, this.whole)
    if (!areaOf(own)) return
    this.forgetBare()
    if (canWait) this.late = this.add(this.late, own)
    else this.stale = this.add(this.stale, own)
    if (!above) this.staleGround = this.add(this.staleGround, own)
  }

  /** What could wait can't any more. */
  hurry(): void {
    if (this.late) this.stale = this.add(this.stale, this.late)
    this.late = null
  }

  private add(known: Rect | null, area: Rect): Rect {
    if (known === this.whole) return known
    const both = known ? union(known, area) : area
    return areaOf(both) > areaOf(this.whole) * MUCH ? this.whole : both
  }

  /** Draws what is stale, or else what is late. */
  draw(paint: PaintSheet): void {
    const { whole } = this
    const area = this.stale ?? this.late ?? whole
    const { x, y, width, height } = area
    // Where something moves below, its own place is all that the ground lacks.
    const isMuch = areaOf(area) > areaOf(whole) * SOME
    if (isMuch && this.staleGround && areaOf(this.staleGround) < areaOf(area) / 2) this.prepare(paint)
    const { ground, staleGround } = this
    const compose = (ctx: CanvasRenderingContext2D): void => {
      if (ground && !staleGround) {
        ctx.drawImage(ground, x, y, width, height, x, y, width, height)
        paint(ctx, area, 'above')
      } else paint(ctx, area, 'both')
    }
    this.print.make(whole, compose, area === whole ? undefined : area)
    this.stale = null
    if (this.late && holds(area, this.late, 0)) this.late = null
  }

  /** Draws the ground ahead of a change. */
  prepare(paint: PaintSheet): void {
    const { whole, ground, staleGround } = this
    const area = staleGround ?? whole
    const change = ground ? { old: ground, area } : undefined
    this.ground = drawBitmap(whole, (ctx) => paint(ctx, area, 'below'), change)
    ground?.close()
    this.staleGround = null
  }
}
