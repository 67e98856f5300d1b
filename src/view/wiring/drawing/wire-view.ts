import { type Group, Polyline } from '#view/canvas/index.ts'
import type { Point } from '#view/wiring/wires/pin.ts'
import type { Wire } from '#view/wiring/wires/wire.ts'
import { Sleeves } from './sleeves.ts'
import { stretchPath } from './stretch-path.ts'
import { chosenStroke, EDGE, layeredStroke, SLEEVE, shortedStroke, WIRE_CORNER } from './wire-style.ts'

/** Sleeves lie over all wires. */
export const ORDER = { wire: 100, sleeves: 120 } as const

export const flat = (points: readonly Point[]) => points.flatMap(({ x, y }) => [x, y])

let lastSerial = 0

/** One wire as drawn: a round, insulated line with a sleeve at each end. */
export class WireView {
  /** Counts the wires in the order in which they came. */
  readonly serial = ++lastSerial
  private readonly wire: Wire
  private readonly ground: Group
  private readonly line = new Polyline({ order: ORDER.wire, hittable: false, cap: 'round', join: 'round' })
  private readonly edge = new Polyline({
    order: ORDER.wire,
    hittable: false,
    stroke: EDGE.colour,
    join: 'round',
    cornerRadius: WIRE_CORNER,
  })
  private readonly sleeves = new Sleeves(ORDER.sleeves)
  private way: { of: readonly Point[]; flat: readonly number[] } = { of: [], flat: [] }
  /** While a finger carries the device at its end: the way it follows, and the route that it had on the panel. */
  private carried: { way: readonly Point[]; route: readonly Point[] } | null = null

  constructor(wire: Wire, ground: Group) {
    this.wire = wire
    this.ground = ground
    this.line.id = wire.id
    ground.add(this.edge, this.line, this.sleeves)
    this.update()
  }

  update() {
    const { wire, line, edge, sleeves } = this
    if (this.carried) {
      if (this.carried.route === wire.fullPoints) this.paintPlainly()
      else this.putBack()
      return
    }
    const { points, colour, visualWidth, visualType, shown, selected, isShorted } = wire
    const plain = layeredStroke(colour, visualWidth, visualType)
    const stroke = selected ? chosenStroke(plain) : isShorted ? shortedStroke(plain) : plain
    // Most changes are of colour alone: the same list then tells the canvas that nothing has moved.
    if (this.way.of !== points) this.way = { of: points, flat: flat(points) }
    const way = { points: this.way.flat, drawTo: shown, visible: points.length > 1 }
    edge.set({ ...way, strokeWidth: visualWidth + EDGE.overhang })
    line.set({ ...way, stroke, cornerRadius: WIRE_CORNER })
    sleeves.show(shown < 1 ? [] : wire.sleeves, visualWidth + SLEEVE.overhang)
  }

  /** From now on it is drawn plainly, in the sky, wherever `stretch` leads it, until it has a new route. */
  lift(sky: Group) {
    const { fullPoints } = this.wire
    this.carried = { way: fullPoints, route: fullPoints }
    // It covers what it leaves on the ground.
    this.canWait = true
    this.paintPlainly()
    this.edge.visible = false
    this.sleeves.show([], 0)
    sky.add(this.line)
  }

  private set canWait(canWait: boolean) {
    for (const node of [this.line, this.edge, this.sleeves]) node.canWait = canWait
  }

  private paintPlainly() {
    const { colour, visualWidth } = this.wire
    this.line.set({ stroke: colour, strokeWidth: visualWidth, cornerRadius: 0 })
  }

  stretch(from: Point, to: Point) {
    if (this.carried) this.line.points = flat(stretchPath(this.carried.way, from, to))
  }

  /** A better way for the place where its device is now. */
  lead(way: readonly Point[]) {
    if (this.carried) this.carried.way = way
  }

  /** Back to its route on the panel. */
  putBack() {
    if (!this.carried) return
    this.carried = null
    this.canWait = false
    this.ground.add(this.line)
    this.update()
  }

  /** Wires of one net lie on one level, all of their edges below: joined wires stay joined. */
  putOnLevel(level: number) {
    // However many there are, all lie below the sleeves.
    const order = (at: number) => ORDER.wire + at / (at + 1)
    this.edge.order = order(level)
    this.line.order = order(level + 0.5)
  }

  remove() {
    this.edge.remove()
    this.line.remove()
    this.sleeves.remove()
  }
}
