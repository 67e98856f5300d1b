import type { Matrix } from '#view/canvas/geometry.ts'
import type { Node } from '#view/canvas/tree/node.ts'
import { Polyline } from '#view/canvas/tree/shapes.ts'

const SVG = 'http://www.w3.org/2000/svg'

/** Whether a node is a plain line of one colour. */
export const isPlainLine = (node: Node): node is Polyline =>
  node instanceof Polyline &&
  typeof node.stroke === 'string' &&
  !node.fill &&
  !node.cornerRadius &&
  !node.closed &&
  !node.dashSpeed &&
  node.strokeAlign === 'centre' &&
  node.drawFrom === 0 &&
  node.drawTo === 1 &&
  !node.children.length &&
  !node.pins.length

/**
 * A line that changes on every frame. The browser draws it itself, on a thread of its own; a canvas would have to be
 * filled and copied on this one.
 */
export class LooseLine {
  readonly element = document.createElementNS(SVG, 'polyline')
  private readonly node: Polyline
  /** What the element has been told; it begins with the defaults. */
  private readonly told = new Map<string, unknown>([
    ['stroke-linecap', 'butt'],
    ['stroke-linejoin', 'miter'],
    ['stroke-dasharray', null],
    ['stroke-dashoffset', 0],
    ['opacity', 1],
  ])

  constructor(node: Polyline) {
    this.node = node
  }

  show(matrix: Matrix, opacity: number): void {
    const { node } = this
    this.tell('points', node.points)
    this.tell('stroke', node.stroke)
    this.tell('stroke-width', node.strokeWidth)
    this.tell('stroke-linecap', node.cap)
    this.tell('stroke-linejoin', node.join)
    this.tell('stroke-dasharray', node.dash)
    this.tell('stroke-dashoffset', node.dashOffset)
    this.tell('opacity', opacity)
    const { a, b, c, d, e, f } = matrix
    this.tell('transform', `matrix(${a} ${b} ${c} ${d} ${e} ${f})`)
  }

  get isShown(): boolean {
    return this.element.parentNode !== null
  }

  hide(): void {
    this.element.remove()
  }

  private tell(name: string, value: unknown): void {
    if (this.told.get(name) === value) return
    this.told.set(name, value)
    this.element.setAttribute(name, value === null ? 'none' : String(value))
  }
}

/** Holds lines between which nothing else lies. */
export class LineSheet {
  readonly element = document.createElementNS(SVG, 'svg')
  private count = 0

  constructor() {
    this.element.setAttribute('fill', 'none')
    // As on a canvas.
    this.element.setAttribute('stroke-miterlimit', '10')
    Object.assign(this.element.style, { position: 'absolute', width: '100%', height: '100%', willChange: 'transform' })
  }

  /** From here on, `add` tells all its lines anew, from the bottom to the top. */
  begin(level: number): void {
    this.count = 0
    this.element.style.zIndex = String(level)
  }

  add({ element }: LooseLine): void {
    const there = this.element.children[this.count++] ?? null
    if (there !== element) this.element.insertBefore(element, there)
  }
}
