import { IDENTITY, invert, type Matrix, mapRect, multiply, type Rect, scaleOf } from './geometry.ts'
import type { ImageRegistry } from './images.ts'
import type { Node } from './node.ts'

export interface PenOptions {
  images: ImageRegistry
  /** The clock of running dashes and picture sequences, ms. */
  now: number
  /** Canvas pixels per CSS px. */
  pixelRatio: number
  /** Collects the nodes in sight that move by themselves. */
  movers?: Set<Node>
}

/** Walks a tree and draws it: holds the transform, the opacity and the part in sight of the node being painted. */
export class Pen {
  readonly ctx: CanvasRenderingContext2D
  readonly images: ImageRegistry
  readonly now: number
  readonly pixelRatio: number
  /** What is in sight, in the axes of the node being painted. */
  view: Rect
  private readonly movers: Set<Node> | undefined
  private matrix: Matrix = IDENTITY
  private alpha = 1

  constructor(ctx: CanvasRenderingContext2D, view: Rect, options: PenOptions) {
    this.ctx = ctx
    this.view = view
    this.images = options.images
    this.now = options.now
    this.pixelRatio = options.pixelRatio
    this.movers = options.movers
  }

  /** Draws what lies in a rectangle of the root's axes, `toPixels` mapping those to the canvas. */
  static drawTree(root: Node, ctx: CanvasRenderingContext2D, toPixels: Matrix, view: Rect, options: PenOptions): void {
    const pen = new Pen(ctx, view, options)
    pen.matrix = toPixels
    pen.use()
    root.paint(pen)
    ctx.setTransform(1, 0, 0, 1, 0, 0)
    ctx.globalAlpha = 1
  }

  /** Canvas pixels per unit of the node being painted. */
  get scale(): number {
    return scaleOf(this.matrix)
  }

  draw(node: Node): void {
    const { matrix, alpha, view } = this
    this.matrix = multiply(matrix, node.matrix)
    this.alpha = alpha * node.opacity
    this.view = mapRect(invert(node.matrix), view)
    this.use()
    node.paint(this)
    if (node.moves) this.movers?.add(node)
    this.matrix = matrix
    this.alpha = alpha
    this.view = view
    this.use()
  }

  /** Runs `work` with the canvas's own settings saved, e.g. around a clip. */
  within(work: () => void): void {
    this.ctx.save()
    work()
    this.ctx.restore()
    this.use()
  }

  private use(): void {
    const { a, b, c, d, e, f } = this.matrix
    this.ctx.setTransform(a, b, c, d, e, f)
    this.ctx.globalAlpha = this.alpha
  }
}
