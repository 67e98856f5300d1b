import { type Group, Polyline } from '#view/canvas/index.ts'
import type { Point } from '#view/wiring/wires/pin.ts'
import type { Wire } from '#view/wiring/wires/wire.ts'
import { Sleeves } from './sleeves.ts'
import { stretchPath } from './stretch-path.ts'
import { layeredStroke, SLEEVE, WIRE_CORNER } from './wire-style.ts'

/** Sleeves lie over all wires. */
const ORDER = { wire: 100, sleeves: 120 } as const

export const flat = (points: readonly Point[]) => points.flatMap(({ x, y }) => [x, y])

/** One wire as drawn: a round, insulated line with a sleeve at each end. */
export class WireView {
  private readonly wire: Wire
  private readonly ground: Group
  private readonly line = new Polyline({ order: ORDER.wire, hittable: false, cap: 'round', join: 'round' })
  private readonly sleeves = new Sleeves(ORDER.sleeves)
  /** The route that the wire had when a device under the finger took it along. */
  private carriedFrom: readonly Point[] | null = null

  constructor(wire: Wire, ground: Group) {
    this.wire = wire
    this.ground = ground
    this.line.id = wire.id
    ground.add(this.line, this.sleeves)
    this.update()
  }

  update() {
    const { wire, line, sleeves } = this
    if (this.carriedFrom === wire.fullPoints) return
    if (this.carriedFrom) {
      this.putBack()
      return
    }
    const { points, colour, visualWidth, visualType, shown } = wire
    const whole = shown >= 1
    line.set({
      points: flat(points),
      stroke: layeredStroke(colour, visualWidth, visualType),
      cornerRadius: WIRE_CORNER,
      drawTo: shown,
      visible: points.length > 1,
    })
    sleeves.show(whole ? wire.sleeves : [], visualWidth + SLEEVE.overhang)
  }

  /** Draws it plainly between two moving points until it gets a new route, or `putBack` is called. */
  carry(sky: Group, from: Point, to: Point) {
    const { wire, line } = this
    if (!this.carriedFrom) {
      this.carriedFrom = wire.fullPoints
      line.set({ stroke: wire.colour, strokeWidth: wire.visualWidth, cornerRadius: 0 })
      this.sleeves.show([], 0)
      sky.add(line)
    }
    line.points = flat(stretchPath(this.carriedFrom, from, to))
  }

  putBack() {
    if (!this.carriedFrom) return
    this.carriedFrom = null
    this.ground.add(this.line)
    this.update()
  }

  remove() {
    this.line.remove()
    this.sleeves.remove()
  }
}
