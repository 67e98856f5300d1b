import { centreOf, Group } from '#view/canvas/index.ts'
import type { Sprite } from '#view/wiring/devices/sprite.ts'
import type { Pin, Point } from '#view/wiring/wires/pin.ts'
import type { Wire } from '#view/wiring/wires/wire.ts'
import type { WireView } from './wire-view.ts'

/** Where the device was taken from. */
interface Ground {
  readonly sky: Group
  wireView(wire: Wire): WireView | undefined
  /** Puts it back among the others. */
  ground(device: Sprite): void
}

/**
 * A device that a finger carries, with its wires following. Only the picture moves: until it is dropped, the panel
 * knows the device at its old place, so a save or an undo meanwhile finds everything where it was.
 */
export class LiftedDevice {
  readonly wires: readonly Wire[]
  /** How far it is from its place on the panel, in scene units. */
  offset: Point = { x: 0, y: 0 }
  private readonly view: Ground
  private readonly device: Sprite
  private readonly carrier = new Group()

  constructor(view: Ground, device: Sprite, wires: readonly Wire[]) {
    this.view = view
    this.device = device
    this.wires = wires
    this.carrier.lift(device.node, device.plate)
    view.sky.add(this.carrier)
    for (const wire of wires) view.wireView(wire)?.lift(view.sky)
    this.moveTo(this.offset)
    device.onCarried?.(true)
  }

  moveTo(offset: Point) {
    this.offset = offset
    this.carrier.set(offset)
    for (const wire of this.wires) this.view.wireView(wire)?.stretch(...this.endsOf(wire))
  }

  /** Where a wire at it begins and ends now. */
  endsOf({ start, end }: Wire): [Point, Point] {
    return [this.endAt(start), this.endAt(end ?? start)]
  }

  /** Its middle on the screen, in px from the container's corner. */
  get middle(): Point {
    return centreOf(this.device.node.bounds())
  }

  /** Back on the ground. Its wires follow it until they have a new route. */
  putDown() {
    if (this.device.node.parent === this.carrier) {
      this.view.ground(this.device)
      this.device.onCarried?.(false)
    }
    this.carrier.remove()
  }

  /** As if nothing had happened. */
  putBack() {
    this.putDown()
    for (const wire of this.wires) this.view.wireView(wire)?.putBack()
  }

  private endAt({ owner, centre: { x, y } }: Pin): Point {
    return owner === this.device ? { x: x + this.offset.x, y: y + this.offset.y } : { x, y }
  }
}
