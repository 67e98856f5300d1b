import {
  areaOf,
  holds,
  inflate,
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
import type { Node } from '#view/canvas/tree/node.ts'
import { Pen } from './pen.ts'
import { follow, newCanvas, zoomed } from './picture.ts'

/** Canvas pixels that the coarse picture may have. */
const MOST_PIXELS = 900_000
/** px at the edges of a moving view that nobody misses: often no more than the rim of the outermost things. */
const UNSEEN = 8

/** A coarse picture of what lies around the view. It fills the edges while fingers move the sharp one. */
export class Overview {
  readonly canvas = newCanvas()
  private readonly ctx = this.canvas.getContext('2d')!
  private readonly layer: Layer
  private readonly images: ImageRegistry
  private readonly shows: (child: Node) => boolean
  /** The part of the layer that the picture shows, and the layer's place when it was drawn. */
  private drawn: { area: Rect; matrix: Matrix } | null = null

  constructor(layer: Layer, images: ImageRegistry, shows: (child: Node) => boolean) {
    this.layer = layer
    this.images = images
    this.shows = shows
    this.hide()
  }

  hide(): void {
    this.canvas.style.display = 'none'
    this.drawn = null
  }

  /** Follows the layer. `sharp` is the part of the layer that the sharp picture shows: the coarse one leaves it out. */
  follow(size: Size, sharp: Rect): void {
    const { matrix } = this.layer
    const view = mapRect(invert(matrix), { x: 0, y: 0, ...size })
    const content = this.layer.reach()
    const needed = overlap(view, content)
    const unseen = UNSEEN / this.layer.scaleX
    if (!areaOf(needed) || holds(sharp, needed, unseen)) return
    if (!this.drawn || !holds(this.drawn.area, needed, unseen)) this.draw(view, content, sharp)
    if (this.drawn) follow(this.canvas, this.drawn.matrix, matrix)
  }

  private draw(view: Rect, content: Rect, sharp: Rect): void {
    const { canvas, ctx, layer } = this
    const area = overlap(inflate(view, Math.max(view.width, view.height)), content)
    const onScreen = mapRect(layer.matrix, area)
    const ratio = Math.min(1, Math.sqrt(MOST_PIXELS / (onScreen.width * onScreen.height)))
    canvas.width = Math.ceil(onScreen.width * ratio)
    canvas.height = Math.ceil(onScreen.height * ratio)
    // Drawn as if its corner were the screen's, and put in place by the transform.
    const corner = { a: 1, b: 0, c: 0, d: 1, e: -onScreen.x, f: -onScreen.y }
    const matrix = multiply(corner, layer.matrix)
    Object.assign(canvas.style, { display: '', width: `${onScreen.width}px`, height: `${onScreen.height}px` })
    const skip = (child: Node) => !this.shows(child)
    // A ratio of 1 although it is less: what the coarse picture can't show is left out.
    Pen.drawTree(layer, ctx, zoomed(matrix, ratio), area, { images: this.images, now: 0, pixelRatio: 1, skip })
    const { x, y, width, height } = mapRect(zoomed(matrix, ratio), sharp)
    ctx.clearRect(x, y, width, height)
    this.drawn = { area, matrix }
  }
}
