import type { Sprite } from '#view/wiring/devices/sprite.ts'
import type { LiftedDevice } from '#view/wiring/drawing/lifted-device.ts'
import type { PanelView } from '#view/wiring/drawing/panel-view.ts'
import type { Panel } from '#view/wiring/panel.ts'
import type { Wire } from '#view/wiring/wires/wire.ts'

/** A phone searches new ways while a device moves only when it has a single wire. */
const MOST_WIRES = { touch: 1, mouse: 50 }
const SEARCH_MS = 128

/** Gives the wires of a device that is being carried new ways around the others, as long as there are few. */
export class LiveRoutes {
  private readonly panel: Panel
  private readonly view: PanelView
  private readonly device: Sprite
  private readonly lifted: LiftedDevice
  private readonly searching = new Set<Wire>()
  private lastSearch = Number.NEGATIVE_INFINITY
  private active: boolean

  constructor(panel: Panel, view: PanelView, device: Sprite, lifted: LiftedDevice, kind: 'mouse' | 'touch') {
    this.panel = panel
    this.view = view
    this.device = device
    this.lifted = lifted
    this.active = lifted.wires.length > 0 && lifted.wires.length <= MOST_WIRES[kind]
    if (!this.active) return
    // Its own old place is no obstacle.
    if (device.isObstacle) void panel.router.removeObstacle(device)
    for (const { id } of lifted.wires) void panel.router.removePathPoint(id)
  }

  search() {
    const { clock } = this.panel
    if (!this.active || clock.now() - this.lastSearch < SEARCH_MS) return
    this.lastSearch = clock.now()
    for (const wire of this.lifted.wires) if (!this.searching.has(wire)) void this.searchFor(wire)
  }

  stop() {
    this.active = false
  }

  /** The device stays where it was: what was lifted from the way-finder goes back, unless it was deleted meanwhile. */
  cancel() {
    if (!this.active) return
    this.active = false
    const { panel, device, lifted } = this
    if (device.isObstacle && panel.device(device.id) === device) void panel.router.addObstacle(device)
    for (const { id, gridPoints, destroyed } of lifted.wires)
      if (!destroyed) void panel.router.addPathPoint(id, gridPoints)
  }

  private async searchFor(wire: Wire) {
    this.searching.add(wire)
    const { fullPoints } = await this.panel.lines.wayOf(wire, ...this.lifted.endsOf(wire))
    this.searching.delete(wire)
    if (!this.active) return
    this.view.wireView(wire)?.lead(fullPoints)
    this.view.wireView(wire)?.stretch(...this.lifted.endsOf(wire))
  }
}
