import type { CanvasApp } from './app.ts'
import { type Point, rotationOf, type Size } from './geometry.ts'
import type { Gesture } from './touch/pointer-event.ts'
import { Group } from './tree/group.ts'
import type { Node } from './tree/node.ts'
import { Box, Polyline } from './tree/shapes.ts'

export interface SelectionOptions {
  /** The directions in which the node may be resized; `none` only marks it. */
  resize?: 'both' | 'x' | 'y' | 'none'
  /** Width and height keep their proportion. */
  keepShape?: boolean
  /** The least width and height, in the node's units. */
  smallest?: number
  /** Gives the node its size while a handle is dragged; by default that is its width and height. */
  setSize?: (size: Size) => void
  /** Told once a finger has moved or resized the node; not when that was cut short. */
  onChange?: (what: 'move' | 'resize') => void
}

const STROKE = '#0176FF'
const HANDLE = 15

/** Each handle's place as a share of the box, and the sides that it moves. */
const HANDLES: readonly { at: Point; moves: 'both' | 'x' | 'y' }[] = [
  { at: { x: 1, y: 1 }, moves: 'both' },
  { at: { x: 1, y: 0.5 }, moves: 'x' },
  { at: { x: 0.5, y: 1 }, moves: 'y' },
]

/** Marks one node with a frame, whose handles resize it. The frame hides while the node is dragged. */
export class SelectionFrame {
  private readonly frame = new Group({ loose: true, visible: false, order: 900 })
  private readonly outline = new Polyline({ stroke: STROKE, strokeWidth: 1.5, cap: 'square', hittable: false })
  private size: Size = { width: 0, height: 0 }
  private readonly handles: readonly Box[]
  private readonly cleanUp: (() => void)[]
  private node: Node | null = null
  private options: SelectionOptions = {}
  private moving = false
  private cancelResize: (() => void) | null = null

  constructor(app: CanvasApp) {
    this.handles = HANDLES.map(({ at }) => {
      const handle = new Box({
        width: HANDLE,
        height: HANDLE,
        cornerRadius: 3,
        fill: '#fff',
        stroke: STROKE,
        hitSpread: 8,
      })
      handle.on('press', (event) => {
        event.stop()
        if (this.node) event.claim(this.resize(this.node, at))
      })
      return handle
    })
    this.frame.add(this.outline, ...this.handles)
    app.overlay.add(this.frame)
    this.cleanUp = [
      app.on('frame', () => this.place()),
      app.on('dragstart', (event) => {
        this.moving = !!this.node && event.dragged === this.node
      }),
      app.on('dragend', (event) => {
        if (this.moving && !event.cancelled) this.options.onChange?.('move')
        this.moving = false
      }),
    ]
  }

  get selected(): Node | null {
    return this.node
  }

  select(node: Node, options: SelectionOptions = {}): void {
    this.node = node
    this.options = options
    const { resize = 'both', keepShape } = options
    HANDLES.forEach(({ moves }, i) => {
      this.handles[i]!.visible = keepShape
        ? moves === 'both' && resize !== 'none'
        : resize === 'both' || resize === moves
    })
    this.place()
  }

  /** A finger that is resizing the node loses it, and the node is as it was. */
  clear(): void {
    this.cancelResize?.()
    this.node = null
    this.frame.visible = false
  }

  destroy(): void {
    for (const undo of this.cleanUp) undo()
    this.frame.remove()
  }

  private place(): void {
    const { node, frame } = this
    if (!node) return
    if (!node.layer) {
      this.clear()
      return
    }
    const box = node.box()
    const matrix = node.matrixTo('world')
    const width = box.width * Math.hypot(matrix.a, matrix.b)
    const height = box.height * Math.hypot(matrix.c, matrix.d)
    frame.set({ ...node.fromLocal(box), rotation: rotationOf(matrix), visible: !this.moving })
    if (width === this.size.width && height === this.size.height) return
    this.size = { width, height }
    this.outline.points = [0, 0, width, 0, width, height, 0, height, 0, 0]
    HANDLES.forEach(({ at }, i) => {
      this.handles[i]!.set({ x: width * at.x - HANDLE / 2, y: height * at.y - HANDLE / 2 })
    })
  }

  private resize(node: Node, side: Point): Gesture {
    const { keepShape, smallest = 8, setSize = (size: Size) => node.set(size), onChange } = this.options
    const start = { width: node.width, height: node.height }
    const corner = node.fromLocal({ x: 0, y: 0 }, node.parent ?? 'world')
    const apply = (size: Size): void => {
      setSize(size)
      // A turned node turns about a point that has moved with its size; its first corner has to stay.
      const now = node.fromLocal({ x: 0, y: 0 }, node.parent ?? 'world')
      node.set({ x: node.x + corner.x - now.x, y: node.y + corner.y - now.y })
    }
    const cancel = (): void => {
      if (this.end(cancel)) apply(start)
    }
    this.cancelResize = cancel
    return {
      move: (event) => {
        if (this.cancelResize !== cancel) return
        const { x, y } = event.total(node)
        let width = Math.max(smallest, start.width + (side.x === 1 ? x : 0))
        let height = Math.max(smallest, start.height + (side.y === 1 ? y : 0))
        if (keepShape) {
          const grow = Math.max(width / start.width, height / start.height)
          width = start.width * grow
          height = start.height * grow
        }
        apply({ width, height })
      },
      up: () => {
        if (this.end(cancel)) onChange?.('resize')
      },
      cancel,
    }
  }

  /** False when it has ended before. */
  private end(resize: () => void): boolean {
    if (this.cancelResize !== resize) return false
    this.cancelResize = null
    return true
  }
}
