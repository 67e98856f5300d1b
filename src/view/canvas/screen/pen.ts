import {
  IDENTITY,
  intersects,
  invert,
  type Matrix,
  mapRect,
  multiply,
  type Rect,
  scaleOf,
} from '#view/canvas/geometry.ts'
import type { ImageRegistry, Picture } from '#view/canvas/images.ts'
import type { Node } from '#view/canvas/tree/node.ts'

export interface PenOptions {
  images: ImageRegistry
  /** The clock of running dashes and picture sequences, ms. */
  now: number
  /** Canvas pixels per CSS px. */
  pixelRatio: number
  /** For pictures that people keep: draws also what is too small to see on the screen. */
  complete?: boolean
  /** Which of the root's children to leave out; `reach` is what they cover in its axes. */
  skip?: (child: Node, reach: Rect) => boolean
  /** Leaves out these nodes, wherever they lie. */
  without?: ReadonlySet<Node>
  /** Told of the nodes in sight that move by themselves. */
  onMover?: (node: Node) => void
  /** Told of the nodes in sight whose picture is still on its way. */
  onMissing?: (node: Node, url: string) => void
}

/** Walks a tree and draws it: holds the transform, the opacity and the part in sight of the node being painted. */
export class Pen {
  readonly options: PenOptions
  private readonly canvas: CanvasRenderingContext2D
  /** What is in sight, in the axes of the node being painted. */
  view: Rect
  private matrix: Matrix
  private alpha = 1
  /** What the canvas has been told; setting it costs time. */
  private setMatrix: Matrix | null = null
  private setAlpha = 1
  private node: Node
  private depth = 0
  private count = 0

  private constructor(root: Node, canvas: CanvasRenderingContext2D, toPixels: Matrix, view: Rect, options: PenOptions) {
    this.node = root
    this.canvas = canvas
    this.matrix = toPixels
    this.view = view
    this.options = options
  }

  /**
   * Draws what lies in `view`, a rectangle of the root's axes; `toPixels` maps those to the canvas. Returns how many nodes
   * were drawn.
   */
  static drawTree(
    root: Node,
    canvas: CanvasRenderingContext2D,
    toPixels: Matrix,
    view: Rect,
    options: PenOptions,
    alpha = 1,
  ): number {
    const pen = new Pen(root, canvas, toPixels, view, options)
    pen.alpha = alpha
    root.paint(pen)
    if (root.moves) options.onMover?.(root)
    canvas.setTransform(1, 0, 0, 1, 0, 0)
    canvas.globalAlpha = 1
    return pen.count
  }

  /** The canvas, set to the axes and the opacity of the node being painted. */
  get ctx(): CanvasRenderingContext2D {
    if (this.setMatrix !== this.matrix) {
      this.setMatrix = this.matrix
      const { a, b, c, d, e, f } = this.matrix
      this.canvas.setTransform(a, b, c, d, e, f)
    }
    if (this.setAlpha !== this.alpha) {
      this.setAlpha = this.alpha
      this.canvas.globalAlpha = this.alpha
    }
    return this.canvas
  }

  /** CSS px per unit of the node being painted: whether it's worth to draw a detail. */
  get scale(): number {
    if (this.options.complete) return Number.POSITIVE_INFINITY
    return scaleOf(this.matrix) / this.options.pixelRatio
  }

  /** Draws a child of the node being painted, if any of it is in sight. */
  draw(child: Node): void {
    if (!child.visible || child.opacity <= 0) return
    if (this.options.without?.has(child)) return
    const reach = child.reachInParent()
    if (!intersects(reach, this.view) || (this.depth === 0 && this.options.skip?.(child, reach))) return
    const { matrix, alpha, view, node } = this
    const own = child.matrix
    this.node = child
    if (own !== IDENTITY) {
      this.matrix = multiply(matrix, own)
      this.view = mapRect(invert(own), view)
    }
    this.alpha = alpha * child.opacity
    this.depth++
    this.count++
    child.paint(this)
    this.depth--
    if (child.moves) this.options.onMover?.(child)
    this.matrix = matrix
    this.alpha = alpha
    this.view = view
    this.node = node
  }

  /** A loaded picture. One that is still on its way has its node drawn again when it comes. */
  picture(url: string): Picture | null {
    const picture = this.options.images.get(url)
    if (!picture) this.options.onMissing?.(this.node, url)
    return picture
  }

  /** Runs `work` with the canvas's own settings saved, e.g. around a clip. */
  within(work: () => void): void {
    this.ctx.save()
    const { setMatrix, setAlpha } = this
    work()
    this.canvas.restore()
    this.setMatrix = setMatrix
    this.setAlpha = setAlpha
  }
}
