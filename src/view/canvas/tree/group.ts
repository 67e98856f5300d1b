import { contains, distance, invert, mapPoint, mapRect, type Point, type Rect, union } from '#view/canvas/geometry.ts'
import type { Pen } from '#view/canvas/screen/pen.ts'
import { type Effect, type Hit, Node, type NodeProps, properties } from './node.ts'
import type { Pin } from './pins.ts'

export interface GroupProps extends NodeProps {
  loose?: boolean
  children?: Node[]
}

/** px; below this a square looks the same and is drawn much faster. */
const SMALLEST_DISC = 1.5
const NOTHING: Rect = { x: 0, y: 0, width: 0, height: 0 }

/** Holds nodes that move, turn and fade with it. */
export class Group extends Node {
  /** On the overlay its children are shown each by itself: right for things that move apart from one another. */
  declare loose: boolean
  private readonly nodes: Node[] = []
  private rows: readonly Pin[] = []
  private sorted: Node[] | null = null
  /** What it paints, as of when it had this reach. */
  private painted: { patches: readonly Rect[]; reach: Rect } | null = null

  constructor(props: GroupProps = {}) {
    const { children, ...own } = props
    super(own)
    if (children) this.add(...children)
  }

  /** As they were added. */
  get children(): readonly Node[] {
    return this.nodes
  }

  /** Puts nodes in, each at its own x and y. A node that lies elsewhere leaves its old parent. */
  add(...nodes: Node[]): this {
    for (const node of nodes) {
      if (this.isIn(node)) throw new Error('A node cannot lie in itself')
      node.remove()
      node.parent = this
      this.nodes.push(node)
      this.sorted = null
      node.parentTurned()
      this.childChanged(node)
    }
    return this
  }

  /** Puts a node in just below a sibling, or on top of all without one. */
  insert(node: Node, below: Node | undefined): this {
    this.add(node)
    if (!below || below.parent !== this) return this
    this.nodes.pop()
    this.nodes.splice(this.nodes.indexOf(below), 0, node)
    return this
  }

  /** Takes nodes off the ground, under a finger: that is seen first, and the ground without them in the next frame. */
  lift(...nodes: Node[]): this {
    for (const node of nodes) node.canWait = 'frame'
    this.add(...nodes)
    for (const node of nodes) node.canWait = false
    return this
  }

  /** Takes a node over from another parent, also from another layer, without a jump on the screen. */
  adopt(node: Node): this {
    node.keepPlaceUnder(this)
    return this.add(node)
  }

  clear(): void {
    for (const child of [...this.nodes]) child.remove()
  }

  /** For `Node.remove`. */
  drop(node: Node): void {
    this.childChanged(node)
    this.nodes.splice(this.nodes.indexOf(node), 1)
    this.sorted = null
    node.parent = null
    this.forgetMeasures(true)
  }

  private childChanged(node: Node): void {
    this.layer?.nodeChanges(node, 'shape')
    this.forgetMeasures(true)
  }

  /** Its pins, drawn above its children. They are added and removed by their `PinTable`. */
  get pins(): readonly Pin[] {
    return this.rows
  }

  set pins(pins: readonly Pin[]) {
    this.pinsChange()
    this.rows = pins
    this.pinsChange()
  }

  /** For `Pin.set`: to call before and after. */
  pinsChange(): void {
    this.beforeChange()
    this.forgetMeasures(true)
  }

  reorder(): void {
    this.sorted = null
  }

  /** From the bottom to the top. */
  get inOrder(): readonly Node[] {
    this.sorted ??= [...this.nodes].sort((a, b) => a.order - b.order)
    return this.sorted
  }

  /** All nodes in it, itself first. */
  *walk(): Generator<Node> {
    yield this
    for (const child of this.nodes) {
      if (child instanceof Group) yield* child.walk()
      else yield child
    }
  }

  override box(): Rect {
    this.knownBox ??= this.childrenBox()
    return this.knownBox
  }

  private childrenBox(): Rect {
    let all: Rect | null = null
    for (const child of this.nodes) {
      if (!child.visible) continue
      const box = mapRect(child.matrix, child.box())
      all = all ? union(all, box) : box
    }
    return all ?? NOTHING
  }

  protected override findReach(): Rect {
    return this.measure(true)
  }

  /** Fingers find pins on the ground around them too, where nothing is painted. */
  override patches(): readonly Rect[] {
    const reach = this.reach()
    if (!this.rows.length) return [reach]
    if (this.painted?.reach !== reach) this.painted = { patches: [this.measure(false)], reach }
    return this.painted.patches
  }

  /** All it may paint, and with `forFingers` all it may be hit on. */
  protected measure(forFingers: boolean): Rect {
    return this.childrenReach(forFingers) ?? NOTHING
  }

  protected childrenReach(forFingers: boolean): Rect | null {
    let all: Rect | null = null
    for (const child of this.nodes) {
      if (!child.visible) continue
      const reach = child.reachInParent()
      all = all ? union(all, reach) : reach
    }
    for (const { x, y, radius, reach } of this.rows) {
      const far = forFingers ? Math.max(radius + 1, reach) : radius + 1
      const area = { x: x - far, y: y - far, width: 2 * far, height: 2 * far }
      all = all ? union(all, area) : area
    }
    return all
  }

  override find(point: Point, slack: number, except?: Node): Hit | null {
    if (!this.visible || !this.hittable || this.hittable === 'self' || this === except) return null
    const pin = this.findPin(point, slack)
    return pin ? { node: this, pin } : this.findChild(point, slack, except)
  }

  /** Seen from afar, a pin is smaller than a fingertip: then the slack counts. */
  private findPin(point: Point, slack: number): Pin | null {
    let nearest: Pin | null = null
    let least = Number.POSITIVE_INFINITY
    for (const pin of this.rows) {
      const far = distance(pin, point)
      if (!pin.hittable || far > Math.max(pin.reach, slack) || far >= least) continue
      nearest = pin
      least = far
    }
    return nearest
  }

  private findChild(point: Point, slack: number, except?: Node): Hit | null {
    const nodes = this.inOrder
    let found: Hit | null = null
    for (let i = nodes.length - 1; i >= 0; i--) {
      const child = nodes[i]!
      const { x, y, width, height } = child.reachInParent()
      if (point.x < x - slack || point.y < y - slack || point.x > x + width + slack || point.y > y + height + slack)
        continue
      const inChild = mapPoint(invert(child.matrix), point)
      const hit = child.find(inChild, slack, except)
      if (!hit) continue
      if (!found || (hit.pin && this.distanceTo(hit.pin, point) < this.distanceTo(found.pin!, point))) found = hit
      // A finger beside the node may rather mean a pin of its neighbour.
      if (!hit.pin || contains(child.box(), inChild)) break
    }
    return found
  }

  private distanceTo(pin: Pin, point: Point): number {
    return distance(pin.owner.fromLocal(pin, this), point)
  }

  protected override afterChange(effect: Effect): void {
    super.afterChange(effect)
    if (effect === 'turn') for (const child of this.nodes) child.parentTurned()
  }

  override parentTurned(): void {
    super.parentTurned()
    for (const child of this.nodes) child.parentTurned()
  }

  override paint(pen: Pen): void {
    this.paintChildren(pen)
    this.paintPins(pen)
  }

  private paintPins(pen: Pen): void {
    if (!this.rows.length) return
    const { ctx, scale } = pen
    for (const { visible, x, y, radius, rim, fill } of this.rows) {
      if (!visible) continue
      if (radius * scale < SMALLEST_DISC) {
        ctx.fillStyle = fill
        ctx.fillRect(x - radius, y - radius, 2 * radius, 2 * radius)
        continue
      }
      if (rim) disc(ctx, x, y, radius + 1, rim)
      disc(ctx, x, y, radius, fill)
    }
  }

  protected paintChildren(pen: Pen): void {
    for (const child of this.inOrder) pen.draw(child)
  }
}

properties<Group>(Group, 'order', { loose: false })

const disc = (ctx: CanvasRenderingContext2D, x: number, y: number, radius: number, fill: string): void => {
  ctx.fillStyle = fill
  ctx.beginPath()
  ctx.arc(x, y, radius, 0, 2 * Math.PI)
  ctx.fill()
}
