import { Emitter } from '#view/canvas/emitter.ts'
import {
  IDENTITY,
  invert,
  type Matrix,
  mapPoint,
  mapRect,
  mapVector,
  multiply,
  type Point,
  type Rect,
  rotationOf,
} from '#view/canvas/geometry.ts'
import type { Pen } from '#view/canvas/screen/pen.ts'
import type { Gesture, PointerEvents } from '#view/canvas/touch/pointer-event.ts'
import type { Group } from './group.ts'
import type { Layer } from './layer.ts'
import type { Pin } from './pins.ts'

/**
 * What a changed property means for the picture: `place` moves the node in its parent, `turn` also turns it, `shape`
 * changes what it covers, `stroke` only when the strokes' width changes, `paint` only its looks, `order` its place among
 * its siblings. `none` changes nothing drawn.
 */
export type Effect = 'place' | 'turn' | 'shape' | 'stroke' | 'paint' | 'order' | 'none'

/**
 * Turns properties of a node class into plain data that marks its change: setting one to the value it has costs nothing.
 * Defaults live on the prototype, so that a node holds only what differs. Lists and records are compared as a whole:
 * replace them, don't change them inside. `undefined` puts the default back.
 */
export const properties = <T extends Node>(kind: { prototype: T }, effect: Effect, defaults: Partial<T>): void => {
  for (const [name, value] of Object.entries(defaults)) {
    const slot = `_${name}`
    Object.defineProperty(kind.prototype, slot, { value, writable: true })
    Object.defineProperty(kind.prototype, name, {
      get() {
        return this[slot]
      },
      set(next) {
        const wanted = next === undefined ? value : next
        if (wanted === this[slot]) return
        if (effect !== 'none') this.beforeChange(effect)
        this[slot] = wanted
        if (effect !== 'none') this.afterChange(effect)
      },
    })
  }
}

/** Where a point or box is measured: in a node's own axes, in px from the container's corner, or in the browser window. */
export type Space = Node | 'world' | 'client'

/** What lies under a finger. A pin's node is its owner. */
export interface Hit {
  node: Node
  pin: Pin | null
}

/** Pivot in the middle of the box. */
export const CENTRE: Readonly<Point> = { x: 0.5, y: 0.5 }

export interface NodeProps {
  id?: string
  name?: string
  data?: Record<string, unknown>
  x?: number
  y?: number
  width?: number
  height?: number
  rotation?: number
  scaleX?: number
  scaleY?: number
  pivot?: Point
  upright?: boolean
  opacity?: number
  visible?: boolean
  order?: number
  hittable?: boolean | 'self' | 'children'
  hitArea?: 'paint' | 'box'
  hitSpread?: number
  draggable?: boolean
  busy?: boolean | 'disc'
  canWait?: boolean | 'frame'
}

/** A thing in the drawing tree. The tree needs no browser: it measures, converts and finds hits without a canvas. */
export class Node extends Emitter<PointerEvents> {
  /** Top left corner of the unturned box, in the parent's axes. */
  declare x: number
  declare y: number
  declare width: number
  declare height: number
  /** Degrees, clockwise, about the pivot. */
  declare rotation: number
  declare scaleX: number
  declare scaleY: number
  /** What turning and scaling leave in place, as a share of the box: {0, 0} is its corner, `CENTRE` its middle. */
  declare pivot: Point
  /** Keeps its angle on the layer however its parents turn. */
  declare upright: boolean
  declare opacity: number
  declare visible: boolean
  /** Siblings are drawn from the lowest to the highest; equal ones as they were added. */
  declare order: number
  /** Whether fingers find the node and its children; `self` leaves out the children, `children` the node. */
  declare hittable: boolean | 'self' | 'children'
  /** `paint`: hit where a fill or stroke is set, however transparent its colour. `box`: anywhere in the box. */
  declare hitArea: 'paint' | 'box'
  /** Widens the area that catches fingers on all sides. */
  declare hitSpread: number
  /** A drag that starts in it moves it, unless a listener stops or claims the drag. */
  declare draggable: boolean
  /**
   * It will change again and again, while what lies around it stays the same: its changes are made cheap. `disc`: it fills
   * a circle about its middle, and all that changes is its angle.
   */
  declare busy: boolean | 'disc'
  /**
   * What changes in it may be seen some frames later: until then something else lies over it. `frame`: just one frame
   * later, so that a finger has its answer first; what appears above all comes so much later, too.
   */
  declare canWait: boolean | 'frame'

  id = ''
  name = ''
  /** The owner's own notes. The canvas never reads them. */
  data: Record<string, unknown> = {}
  parent: Group | null = null

  private ownMatrix: Matrix | null = null
  private innerReach: Rect | null = null
  /** For kinds whose box takes time to find. */
  protected knownBox: Rect | null = null
  private outerReach: Rect | null = null

  constructor(props?: NodeProps) {
    super()
    if (!props) return
    // Past the setters: a node under construction has nobody to tell, and its own fields don't exist yet.
    const slots = this as unknown as Record<string, unknown>
    for (const [name, value] of Object.entries(props)) {
      if (value !== undefined) slots[`_${name}` in this ? `_${name}` : name] = value
    }
  }

  set(props: Partial<this>): this {
    return Object.assign(this, props)
  }

  /** The layer whose tree holds the node, or null while it is in none. */
  get layer(): Layer | null {
    return this.parent ? this.parent.layer : null
  }

  remove(): void {
    this.parent?.drop(this)
  }

  /** Whether it is `other` or lies in it. */
  isIn(other: Node): boolean {
    for (let node: Node | null = this; node; node = node.parent) if (node === other) return true
    return false
  }

  /** Whether neither it nor what it lies in is hidden. */
  get isShown(): boolean {
    for (let node: Node | null = this; node; node = node.parent) if (!node.visible || node.opacity <= 0) return false
    return true
  }

  /** Its own size. Kinds that measure themselves (groups, texts, lines) answer with what they cover. */
  box(): Rect {
    return { x: 0, y: 0, width: this.width, height: this.height }
  }

  /** From its own axes to its parent's. */
  get matrix(): Matrix {
    this.ownMatrix ??= this.findMatrix()
    return this.ownMatrix
  }

  private findMatrix(): Matrix {
    const { x, y, scaleX, scaleY } = this
    const turn = this.upright && this.parent ? this.rotation - this.parent.turnOnLayer : this.rotation
    // Wires lie at the origin: the pen then has nothing to set.
    if (!turn && scaleX === 1 && scaleY === 1) return x || y ? { ...IDENTITY, e: x, f: y } : IDENTITY
    const angle = (turn * Math.PI) / 180
    const cos = Math.cos(angle)
    const sin = Math.sin(angle)
    const own = { a: cos * scaleX, b: sin * scaleX, c: -sin * scaleY, d: cos * scaleY, e: 0, f: 0 }
    const { pivot } = this
    if (!pivot.x && !pivot.y) return { ...own, e: x, f: y }
    const box = this.box()
    const fixed = { x: box.x + box.width * pivot.x, y: box.y + box.height * pivot.y }
    const moved = mapVector(own, fixed)
    return { ...own, e: x + fixed.x - moved.x, f: y + fixed.y - moved.y }
  }

  /** Degrees by which its axes are turned on the layer. */
  get turnOnLayer(): number {
    return this.upright ? this.rotation : this.rotation + (this.parent?.turnOnLayer ?? 0)
  }

  /** From its own axes to the given space. Nodes of one tree, or of two layers of one canvas, find each other. */
  matrixTo(space: Space = 'world'): Matrix {
    if (space === this) return IDENTITY
    let way = this.matrix
    let root: Node = this
    for (let up: Node | null = this.parent; up; up = up.parent) {
      if (up === space) return way
      // Nodes of one tree meet at its root, so that zooming adds no rounding.
      if (!up.parent && typeof space === 'object' && space.isIn(up)) return multiply(invert(space.matrixTo(up)), way)
      way = multiply(up.matrix, way)
      root = up
    }
    if (space === 'world') return way
    if (space === 'client') {
      const corner = root.layer?.clientCorner() ?? { x: 0, y: 0 }
      return { ...way, e: way.e + corner.x, f: way.f + corner.y }
    }
    return multiply(invert(space.matrixTo('world')), way)
  }

  /** A point of the given space in the node's own axes. */
  toLocal(point: Point, from: Space = 'world'): Point {
    return mapPoint(invert(this.matrixTo(from)), point)
  }

  /** A point of the node's own axes in the given space. */
  fromLocal(point: Point, to: Space = 'world'): Point {
    return mapPoint(this.matrixTo(to), point)
  }

  /** Its box, upright in the given space. */
  bounds(space: Space = 'world'): Rect {
    return mapRect(this.matrixTo(space), this.box())
  }

  /** As it was last measured, if nothing has called that into question. */
  protected get knownReach(): Rect | null {
    return this.innerReach
  }

  /** All it may paint or be hit on, children included, in its own axes. */
  reach(): Rect {
    this.innerReach ??= this.findReach()
    return this.innerReach
  }

  /** The same in its parent's axes. */
  reachInParent(): Rect {
    this.outerReach ??= mapRect(this.matrix, this.reach())
    return this.outerReach
  }

  /** The same as several smaller boxes, where one would hold much empty ground. */
  patches(): readonly Rect[] {
    return [this.reach()]
  }

  protected findReach(): Rect {
    const { x, y, width, height } = this.box()
    const by = this.hitSpread
    return { x: x - by, y: y - by, width: width + 2 * by, height: height + 2 * by }
  }

  /** The topmost node at a point of its own axes. `slack` widens thin lines for fingers. */
  find(point: Point, slack: number, except?: Node): Hit | null {
    if (!this.visible || !this.hittable || this.hittable === 'children' || this === except) return null
    return this.covers(point, slack) ? { node: this, pin: null } : null
  }

  /** Whether a point of its own axes is on the node itself. */
  protected covers(point: Point, _slack: number): boolean {
    const { x, y, width, height } = this.box()
    const by = this.hitSpread
    return point.x >= x - by && point.y >= y - by && point.x <= x + width + by && point.y <= y + height + by
  }

  /** For nodes that use drags themselves, told how far the finger has moved (px). Null leaves the drag to the parents. */
  takeDrag(_total: Point): Gesture | null {
    return null
  }

  /** For nodes that scroll. False leaves the wheel to the parents. */
  takeWheel(_delta: Point): boolean {
    return false
  }

  /** Draws the node in its own axes. */
  paint(_pen: Pen): void {}

  /** The addresses of the pictures that it shows now. */
  pictures(): readonly string[] {
    return []
  }

  /** Whether it changes by itself as time goes by. */
  get moves(): boolean {
    return false
  }

  /** While it moves: ms that may pass from one picture to the next before it seems to stumble. */
  get pause(): number {
    return 0
  }

  /** Asked on each frame of a node that moves and is in sight: whether `now` (ms) needs a new picture. */
  tick(_now: number): boolean {
    return false
  }

  /** Must run before anything that changes the picture, so that the old place is cleared. */
  protected beforeChange(effect: Effect = 'paint'): void {
    this.layer?.nodeChanges(this, effect)
  }

  /** The same for mere details of it, in these places. They may be seen some frames later. */
  protected beforeDetails(places: readonly Rect[]): void {
    this.layer?.nodeChanges(this, 'paint', places)
  }

  protected afterChange(effect: Effect): void {
    if (effect === 'paint') return
    if (effect === 'order') {
      this.parent?.reorder()
      // Another surface may show it from now on.
      this.layer?.nodeChanges(this, effect)
    } else this.forgetMeasures(effect === 'shape' || effect === 'stroke')
  }

  protected forgetMeasures(shape: boolean): void {
    if (shape) {
      this.innerReach = null
      this.knownBox = null
    }
    // Who sees another matrix takes the node for moved, and a moved layer is drawn anew as a whole.
    if (!shape || this.pivot.x || this.pivot.y) this.ownMatrix = null
    this.outerReach = null
    for (let up: Node | null = this.parent; up; up = up.parent) {
      up.innerReach = null
      up.knownBox = null
      up.outerReach = null
      if (up.pivot.x || up.pivot.y) up.ownMatrix = null
    }
  }

  /** A parent turned: what stays upright has to turn back. */
  parentTurned(): void {
    if (this.upright) this.forgetMeasures(false)
  }

  /** For `Group.adopt`: places the node so that it will look the same under another parent. */
  keepPlaceUnder(under: Node): void {
    const now = multiply(invert(under.matrixTo('world')), this.matrixTo('world'))
    const scaleX = Math.hypot(now.a, now.b)
    const scaleY = (now.a * now.d - now.b * now.c) / (scaleX || 1)
    const rotation = this.upright ? this.rotation : rotationOf(now)
    const box = this.box()
    const fixed = { x: box.x + box.width * this.pivot.x, y: box.y + box.height * this.pivot.y }
    const at = mapPoint(now, fixed)
    this.x = tidy(at.x - fixed.x)
    this.y = tidy(at.y - fixed.y)
    this.scaleX = tidy(scaleX)
    this.scaleY = tidy(scaleY)
    this.rotation = tidy(rotation)
  }
}

/** Without the dust of the calculation: what goes to another layer and back has the numbers it had. */
const tidy = (value: number): number => Math.round(value * 1e6) / 1e6 + 0

properties<Node>(Node, 'place', {
  x: 0,
  y: 0,
  scaleX: 1,
  scaleY: 1,
  pivot: { x: 0, y: 0 },
  visible: true,
})
properties<Node>(Node, 'turn', { rotation: 0, upright: false })
properties<Node>(Node, 'shape', { width: 0, height: 0, hitSpread: 0 })
properties<Node>(Node, 'paint', { opacity: 1 })
properties<Node>(Node, 'order', { order: 0 })
properties<Node>(Node, 'none', { hittable: true, hitArea: 'paint', draggable: false, busy: false, canWait: false })
