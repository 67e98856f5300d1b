import { Group } from '#view/canvas/index.ts'
import type { Sprite } from '#view/wiring/devices/sprite.ts'
import type { Pin, Point } from '#view/wiring/wires/pin.ts'
import type { Wire } from '#view/wiring/wires/wire.ts'
import type { PanelView } from './panel-view.ts'

/**
 * A device that a finger carries, with its wires following. Only the picture moves: until it is dropped, the panel
 * knows the device at its old place, so a save or an undo meanwhile finds everything where it was.
 */
export class LiftedDevice {
  private readonly view: PanelView
  private readonly device: Sprite
  private readonly wires: readonly Wire[]
  private readonly carrier = new Group()

  constructor(view: PanelView, device: Sprite, wires: readonly Wire[]) {
    this.view = view
    this.device = device
    this.wires = wires
    this.carrier.add(device.node)
    view.sky.add(this.carrier)
    this.moveTo({ x: 0, y: 0 })
  }

  /** By how much it is away from its place on the panel, in scene units. */
  moveTo(offset: Point) {
    this.carrier.set(offset)
    const at = (pin: Pin | null) => {
      if (!pin) return { x: 0, y: 0 }
      const { x, y } = pin.centre
      return pin.owner === this.device ? { x: x + offset.x, y: y + offset.y } : { x, y }
    }
    for (const wire of this.wires) this.view.wireView(wire)?.carry(this.view.sky, at(wire.start), at(wire.end))
  }

  /** Back on the ground. Its wires keep their looks until they have a new route. */
  putDown() {
    this.carrier.remove()
    if (this.device.node.parent === this.carrier) this.view.ground(this.device)
  }

  /** As if nothing had happened. */
  putBack() {
    this.putDown()
    for (const wire of this.wires) this.view.wireView(wire)?.putBack()
  }
}
