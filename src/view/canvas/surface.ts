/*
 * Shows one layer as a picture on a 2D canvas. Node changes, view changes and holds draw nothing
 * themselves: they at most set a flag and ask the loop for a paint. The paint then compares the
 * layer's matrix with the one last drawn, and either moves the finished picture by CSS, draws it
 * anew or leaves it.
 */
import { invert, type Matrix, mapRect, multiply, type Point, type Rect } from './geometry.ts'
import type { ImageRegistry } from './images.ts'
import type { Layer, LayerScreen } from './layer.ts'
import type { Loop } from './loop.ts'
import type { Node } from './node.ts'
import { Pen } from './pen.ts'

/** Device pixels per CSS px: while things move, and at rest. */
const MOVING_RATIO = 2
const RESTING_RATIO = 3

/** The canvas element of one layer. */
export class Surface implements LayerScreen {
  readonly canvas = document.createElement('canvas')
  private readonly ctx = this.canvas.getContext('2d')!
  private readonly layer: Layer
  private readonly loop: Loop
  private readonly images: ImageRegistry
  private readonly movers = new Set<Node>()
  /** The layer's place when the picture was drawn. */
  private drawnAt: Matrix | null = null
  private stale = true
  private held = false

  constructor(layer: Layer, loop: Loop, images: ImageRegistry) {
    this.layer = layer
    this.loop = loop
    this.images = images
    Object.assign(this.canvas.style, {
      position: 'absolute',
      left: '0',
      top: '0',
      width: '100%',
      height: '100%',
      transformOrigin: '0 0',
    })
  }

  nodeChanges(_node: Node): void {
    this.stale = true
    this.loop.requestPaint()
  }

  /**
   * Leaves `stale` alone: the paint finds out from the matrices whether the view has moved.
   */
  viewChanges(): void {
    this.loop.requestPaint()
  }

  clientCorner(): Point {
    // Measured on the parent, since the canvas's own box shifts with its CSS transform.
    const { left, top } = this.canvas.parentElement?.getBoundingClientRect() ?? { left: 0, top: 0 }
    return { x: left, y: top }
  }

  /** While fingers move the view, the drawn picture is moved and scaled; it is drawn sharply once they rest. */
  hold(held: boolean): void {
    this.held = held
    this.loop.requestPaint()
  }

  redraw(): void {
    this.stale = true
    this.loop.requestPaint()
  }

  paint(): void {
    for (const node of this.movers) if (node.tick(this.loop.now)) this.stale = true
    const { matrix } = this.layer
    // Leads from the drawn picture to the present view: drawn at scale 1 and now at scale 2 with e
    // = 10, it is scale 2, shifted by 10 px.
    const moved = this.drawnAt ? multiply(matrix, invert(this.drawnAt)) : null
    if (moved && this.held && !this.stale) {
      const { a, b, c, d, e, f } = moved
      this.canvas.style.transform = `matrix(${a},${b},${c},${d},${e},${f})`
    } else if (this.stale || !moved || moved.e || moved.f || moved.a !== 1) this.draw(matrix)
    if (this.movers.size) this.loop.requestPaint()
  }

  private draw(matrix: Matrix): void {
    const { canvas, ctx } = this
    const parent = canvas.parentElement
    // `stale` stays true here, so a later paint tries again.
    if (!parent) return
    const width = parent.clientWidth
    const height = parent.clientHeight
    const ratio = Math.min(devicePixelRatio, this.held ? MOVING_RATIO : RESTING_RATIO)
    const pixels = { width: Math.round(width * ratio), height: Math.round(height * ratio) }
    // Setting a canvas's size also empties it, so just an unchanged size needs clearing.
    if (canvas.width !== pixels.width || canvas.height !== pixels.height) Object.assign(canvas, pixels)
    else ctx.clearRect(0, 0, canvas.width, canvas.height)
    canvas.style.transform = ''
    // Emptied before the drawing gets the set, or nodes of the last picture would go on ticking.
    this.movers.clear()
    // The visible part in layer units: at scale 2 with e = 100, a width of 400 px spans x from -50
    // to 150.
    const view: Rect = mapRect(invert(matrix), { x: 0, y: 0, width, height })
    const toPixels = multiply({ a: ratio, b: 0, c: 0, d: ratio, e: 0, f: 0 }, matrix)
    Pen.drawTree(this.layer, ctx, toPixels, view, {
      images: this.images,
      now: this.loop.now,
      movers: this.movers,
      pixelRatio: ratio,
    })
    this.drawnAt = matrix
    this.stale = false
  }
}
