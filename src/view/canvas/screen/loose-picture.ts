import { inflate, type Matrix, mapRect, type Point } from '#view/canvas/geometry.ts'
import type { Node } from '#view/canvas/tree/node.ts'
import { Pen, type PenOptions } from './pen.ts'
import { zoomed } from './picture.ts'
import { Print } from './print.ts'

/** Pixels that one picture may have; a larger one is drawn more coarsely. */
const MOST_PIXELS = 4_000_000

/** One thing on a canvas of its own size: drawn once, and moved by the browser from then on. */
export class LoosePicture {
  /** Something in it has changed since it was drawn. */
  stale = true
  private readonly node: Node
  private readonly print = new Print()
  private drawnWith: Matrix | null = null
  /** From the node's origin to the canvas's corner, in px. */
  private corner: Point = { x: 0, y: 0 }
  private shownAt = ''

  constructor(node: Node) {
    this.node = node
    this.print.canvas.style.willChange = 'transform'
  }

  show(layer: HTMLElement, level: number, matrix: Matrix, opacity: number, options: Omit<PenOptions, 'pixelRatio'>) {
    const { canvas } = this.print
    if (this.stale || !this.drawnWith || !sameShape(this.drawnWith, matrix)) this.draw(matrix, options)
    if (canvas.parentNode !== layer) layer.append(canvas)
    // Whole pixels keep it sharp.
    const snap = (px: number) => Math.round(px * devicePixelRatio) / devicePixelRatio
    const transform = `translate(${snap(matrix.e + this.corner.x)}px, ${snap(matrix.f + this.corner.y)}px)`
    const shownAt = `${transform} ${level} ${opacity}`
    if (shownAt === this.shownAt) return
    this.shownAt = shownAt
    Object.assign(canvas.style, { transform, zIndex: level, opacity })
  }

  hide(): void {
    this.print.canvas.remove()
  }

  draw(matrix: Matrix, options: Omit<PenOptions, 'pixelRatio'>): void {
    const { node, print } = this
    this.stale = false
    this.drawnWith = matrix
    const area = inflate(mapRect(matrix, node.reach()), 1)
    const pixelRatio = Math.min(devicePixelRatio, Math.sqrt(MOST_PIXELS / (area.width * area.height)))
    const width = Math.ceil(area.width * pixelRatio)
    const height = Math.ceil(area.height * pixelRatio)
    this.corner = { x: area.x - matrix.e, y: area.y - matrix.f }
    const toPixels = zoomed({ ...matrix, e: -this.corner.x, f: -this.corner.y }, pixelRatio)
    print.make(width, height, (ctx) => Pen.drawTree(node, ctx, toPixels, node.reach(), { ...options, pixelRatio }))
    Object.assign(print.canvas.style, { width: `${width / pixelRatio}px`, height: `${height / pixelRatio}px` })
  }
}

const sameShape = (one: Matrix, other: Matrix): boolean =>
  one.a === other.a && one.b === other.b && one.c === other.c && one.d === other.d
