import {
  areaOf,
  holds,
  inflate,
  invert,
  type Matrix,
  mapRect,
  overlap,
  type Rect,
  type Size,
} from '#view/canvas/geometry.ts'
import type { Node } from '#view/canvas/tree/node.ts'
import { Pen, type PenOptions } from './pen.ts'
import { snapped, zoomed } from './picture.ts'
import { Print } from './print.ts'
import { roomyHeight } from './tiling.ts'

/** Pixels that one picture may have; a larger one is drawn more coarsely. */
const MOST_PIXELS = 4_000_000
/** Pixels per px of what has just appeared under a finger, where the screen has more: fewer are drawn sooner. */
const AT_FIRST = 2
/** What hasn't moved for so long is drawn sharply. */
const REST_MS = 150
/** What is larger than the view is drawn up to this many px around it: phones can't show a canvas of any length. */
const MARGIN = 50

export type PictureOptions = Omit<PenOptions, 'pixelRatio'>

/** One thing by itself: drawn once, on canvases one below the other, and moved by the browser from then on. */
export class LoosePicture {
  /** Something in it has changed since it was drawn. */
  stale = true
  private readonly node: Node
  private readonly element = document.createElement('div')
  private readonly pieces: Print[] = []
  private drawnWith: Matrix | null = null
  /** What the canvases show, in px from the node's origin. */
  private area: Rect = { x: 0, y: 0, width: 0, height: 0 }
  private isWhole = true
  private shownAt = ''
  private movedAt = 0
  private isCoarse = false

  constructor(node: Node) {
    this.node = node
    Object.assign(this.element.style, { position: 'absolute', left: '0', top: '0', willChange: 'transform' })
  }

  show(layer: HTMLElement, level: number, matrix: Matrix, opacity: number, view: Size, options: PictureOptions) {
    const { element } = this
    if (this.sharpensIn(options.now) === 0) this.stale = true
    if (this.stale || !this.drawnWith || !sameShape(this.drawnWith, matrix) || !this.fills(view, matrix))
      this.draw(matrix, view, options, this.drawnWith ? devicePixelRatio : AT_FIRST)
    if (element.parentNode !== layer) layer.append(element)
    // Whole pixels keep it sharp.
    const transform = `translate(${snapped(matrix.e + this.area.x)}px, ${snapped(matrix.f + this.area.y)}px)`
    const shownAt = `${transform} ${level} ${opacity}`
    if (shownAt === this.shownAt) return
    this.shownAt = shownAt
    this.movedAt = options.now
    Object.assign(element.style, { transform, zIndex: level, opacity })
  }

  get isShown(): boolean {
    return this.element.parentNode !== null
  }

  hide(): void {
    this.element.remove()
    if (!this.isCoarse) return
    this.isCoarse = false
    this.stale = true
  }

  /** In how many ms it is to be drawn sharply, if it doesn't move until then; null when it is. */
  sharpensIn(now: number): number | null {
    return this.isCoarse ? Math.max(0, this.movedAt + REST_MS - now) : null
  }

  /** Whether all that is in sight has been drawn. */
  private fills(view: Size, matrix: Matrix): boolean {
    if (this.isWhole) return true
    const { x, y, width, height } = this.area
    const seen = overlap(mapRect(matrix, this.node.reach()), { x: 0, y: 0, ...view })
    return !areaOf(seen) || holds({ x: x + matrix.e, y: y + matrix.f, width, height }, seen, 0)
  }

  draw(matrix: Matrix, view: Size, options: PictureOptions, sharpness = devicePixelRatio): void {
    const { node } = this
    this.stale = false
    this.drawnWith = matrix
    const whole = inflate(mapRect(matrix, node.reach()), 1)
    const around = inflate({ x: 0, y: 0, ...view }, MARGIN)
    this.isWhole = whole.width <= around.width && whole.height <= around.height
    const area = this.isWhole ? whole : overlap(whole, around)
    this.isCoarse = sharpness < devicePixelRatio
    const pixelRatio = Math.min(devicePixelRatio, sharpness, Math.sqrt(MOST_PIXELS / (areaOf(area) || 1)))
    const width = Math.ceil(area.width * pixelRatio) || 1
    const bottom = Math.ceil(area.height * pixelRatio) || 1
    this.area = { ...area, x: area.x - matrix.e, y: area.y - matrix.f }
    const toPixels = zoomed({ ...matrix, e: -this.area.x, f: -this.area.y }, pixelRatio)
    // Pixels that aren't those of the screen would show a gap between pieces.
    const height = pixelRatio < devicePixelRatio ? bottom : roomyHeight(width, bottom, view)
    for (const piece of this.pieces.splice(Math.ceil(bottom / height))) piece.canvas.remove()
    for (let top = 0, at = 0; top < bottom; top += height, at++) {
      const piece = this.pieces[at] ?? new Print()
      this.pieces[at] = piece
      const own = { ...toPixels, f: toPixels.f - top }
      const view = mapRect(invert(own), { x: 0, y: 0, width, height })
      piece.make({ width, height }, (ctx) => Pen.drawTree(node, ctx, own, view, { ...options, pixelRatio }))
      Object.assign(piece.canvas.style, {
        top: `${top / pixelRatio}px`,
        width: `${width / pixelRatio}px`,
        height: `${height / pixelRatio}px`,
      })
      this.element.append(piece.canvas)
    }
  }
}

const sameShape = (one: Matrix, other: Matrix): boolean =>
  one.a === other.a && one.b === other.b && one.c === other.c && one.d === other.d
