import {
  areaOf,
  holds,
  invert,
  type Matrix,
  mapRect,
  multiply,
  overlap,
  type Rect,
  type Size,
} from '#view/canvas/geometry.ts'
import type { ImageRegistry } from '#view/canvas/images.ts'
import type { Layer } from '#view/canvas/tree/layer.ts'
import { Pen } from './pen.ts'
import { follow, zoomed } from './picture.ts'
import { Print, QUICK_PIXELS } from './print.ts'

/** px at the edges of a scaled view that nobody misses: often no more than the rim of the outermost things. */
const UNSEEN = 8
/** Details that the coarse picture would only blur are left out, as if there were so few pixels. */
const BLUR = 2

/** A coarse picture of what lies around the view. It fills the edges while fingers scale the sharp one down. */
export class Overview {
  private readonly print = new Print()
  readonly canvas = this.print.canvas
  private readonly layer: Layer
  private readonly images: ImageRegistry
  /** The part of the layer that the picture shows, and the layer's place when it was drawn. */
  private drawn: { area: Rect; matrix: Matrix } | null = null

  constructor(layer: Layer, images: ImageRegistry) {
    this.layer = layer
    this.images = images
    this.canvas.style.display = 'none'
  }

  hide(): void {
    if (!this.drawn) return
    this.canvas.style.display = 'none'
    this.drawn = null
  }

  /** Follows the layer. `sharp` is the part of the layer that the sharp picture shows: the coarse one leaves it out. */
  follow(size: Size, sharp: Rect): void {
    const { matrix } = this.layer
    const back = invert(matrix)
    const content = this.layer.reach()
    const needed = overlap(mapRect(back, { x: 0, y: 0, ...size }), content)
    const unseen = UNSEEN / this.layer.scaleX
    const isNeeded = areaOf(needed) > 0 && !holds(sharp, needed, unseen)
    this.canvas.style.display = isNeeded ? '' : 'none'
    if (!isNeeded) return
    if (!this.drawn || !holds(this.drawn.area, needed, unseen)) {
      const { width, height } = size
      const around = { x: -width / 2, y: -height / 2, width: 2 * width, height: 2 * height }
      this.draw(overlap(mapRect(back, around), content), sharp)
    }
    if (this.drawn) follow(this.canvas, this.drawn.matrix, matrix)
  }

  private draw(area: Rect, sharp: Rect): void {
    const { canvas, layer, images } = this
    const onScreen = mapRect(layer.matrix, area)
    const ratio = Math.min(1, Math.sqrt(QUICK_PIXELS / areaOf(onScreen)))
    const pixels = { width: Math.ceil(onScreen.width * ratio), height: Math.ceil(onScreen.height * ratio) }
    // Drawn as if its corner were the screen's, and put in place by the transform.
    const corner = { a: 1, b: 0, c: 0, d: 1, e: -onScreen.x, f: -onScreen.y }
    const matrix = multiply(corner, layer.matrix)
    const toPixels = zoomed(matrix, ratio)
    this.print.make(pixels, (ctx) => {
      Pen.drawTree(layer, ctx, toPixels, area, { images, now: 0, pixelRatio: BLUR })
      const { x, y, width, height } = mapRect(toPixels, sharp)
      const [left, top] = [Math.ceil(x), Math.ceil(y)]
      ctx.clearRect(left, top, Math.floor(x + width) - left, Math.floor(y + height) - top)
    })
    const { width, height } = pixels
    Object.assign(canvas.style, { width: `${width / ratio}px`, height: `${height / ratio}px` })
    this.drawn = { area, matrix }
  }
}
