import { type CanvasApp, Group, ImageNode, type Pin as PinRow, PinTable, TextNode } from '#view/canvas/index.ts'
import type { Sprite } from '#view/wiring/devices/sprite.ts'
import { isSprite, type Panel } from '#view/wiring/panel.ts'
import { netsOf } from '#view/wiring/wires/nets.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import { MARKING, potentialColour, SOURCES } from '#view/wiring/wires/potentials.ts'
import type { Wire } from '#view/wiring/wires/wire.ts'
import { LiftedDevice } from './lifted-device.ts'
import { PinView } from './pin-view.ts'
import { ORDER, WireView } from './wire-view.ts'

/** Below the devices. */
const SOURCE_ORDER = 5

/** Draws a panel and follows it. */
export class PanelView {
  readonly pinTable = new PinTable()
  /** Lies over the panel and moves with it, for what a finger carries: only this part is drawn anew on each frame. */
  readonly sky = new Group({ loose: true, visible: false })
  /** Told of each device that comes. */
  onDevice: ((device: Sprite) => void) | null = null
  /** Told of what has left the panel. */
  onGone: ((gone: Sprite | Pin | Wire) => void) | null = null
  private readonly app: CanvasApp
  private readonly panel: Panel
  private readonly pins = new Map<Pin, PinView>()
  private readonly pinsByRow = new Map<PinRow, Pin>()
  private readonly wires = new Map<Wire, WireView>()
  private netsChanged = false

  constructor(app: CanvasApp, panel: Panel) {
    this.app = app
    this.panel = panel
    app.overlay.add(this.sky)
    // A tap on a breaker recolours half of all wires, but few devices.
    app.scene.sheetFrom = ORDER.wire
    // The contactor that a button has pulled in, and the motor that it starts, are seen together.
    app.changesSoon = () => panel.circuit.runsSoon
    app.on('frame', () => {
      this.sky.visible = this.sky.children.length > 0
      if (this.sky.visible) this.followScene()
      if (this.netsChanged) this.sortNets()
    })
    panel.watcher = {
      deviceAdded: (device) => this.addDevice(device),
      deviceRemoved: (device) => {
        device.node.remove()
        device.plate.remove()
        this.onGone?.(device)
      },
      reordered: (items) => {
        // What a finger carries finds its place when it is put down.
        for (const item of items) if (isSprite(item) && item.node.parent === app.scene) app.scene.add(item.node)
      },
    }
    panel.pins.watcher = {
      pinAdded: (pin) => this.addPin(pin),
      pinRemoved: (pin) => this.removePin(pin),
      pinChanged: (pin) => this.pins.get(pin)?.update(),
    }
    panel.lines.watcher = {
      wireAdded: (wire) => {
        this.wires.set(wire, new WireView(wire, app.scene))
        this.netsChanged = true
      },
      wireRemoved: (wire) => this.removeWire(wire),
      wireChanged: (wire) => this.wires.get(wire)?.update(),
    }
  }

  pinOf(row: PinRow | null): Pin | undefined {
    return row ? this.pinsByRow.get(row) : undefined
  }

  wireView(wire: Wire): WireView | undefined {
    return this.wires.get(wire)
  }

  /** Takes a device and the wires at it off the panel's ground and into the sky. */
  lift(device: Sprite): LiftedDevice {
    this.followScene()
    const ids = new Set(device.pins.flatMap((pin) => pin.lines))
    const wires = [...ids].map((id) => this.panel.lines.getShape(id)).filter((wire) => wire !== undefined)
    return new LiftedDevice(this, device, wires)
  }

  /** Back to its place among the others. */
  ground(device: Sprite) {
    const { items } = this.panel
    const above = items.slice(items.indexOf(device) + 1).find(isSprite)
    this.app.scene.insert(device.node, above?.node)
    this.app.scene.add(device.plate)
  }

  private followScene() {
    const { x, y, scale } = this.app.scene
    this.sky.set({ x, y, scaleX: scale, scaleY: scale })
  }

  private addDevice(device: Sprite) {
    this.app.scene.add(device.node, device.plate)
    this.onDevice?.(device)
  }

  private addPin(pin: Pin) {
    const owner = this.panel.deviceOf(pin)?.node ?? this.drawSource(pin)
    const view = new PinView(pin, owner, this.pinTable)
    this.pins.set(pin, view)
    this.pinsByRow.set(view.row, pin)
  }

  private removePin(pin: Pin) {
    const view = this.pins.get(pin)
    if (!view) return
    view.remove()
    if (pin.isOrigin) view.row.owner.remove()
    this.pins.delete(pin)
    this.pinsByRow.delete(view.row)
    this.onGone?.(pin)
  }

  private removeWire(wire: Wire) {
    this.wires.get(wire)?.remove()
    this.wires.delete(wire)
    this.netsChanged = true
    this.onGone?.(wire)
  }

  /** Each net lies on a level of its own, the same as long as its first wire is there. */
  private sortNets() {
    this.netsChanged = false
    for (const net of netsOf(this.wires.keys())) {
      const views = net.map((wire) => this.wires.get(wire)!)
      const level = Math.min(...views.map(({ serial }) => serial))
      for (const view of views) view.putOnLevel(level)
    }
  }

  /** A supply shows its marking on the panel itself. */
  private drawSource(pin: Pin): Group {
    const source = SOURCES.find(({ code }) => code === pin.pinType)
    const group = new Group({ x: pin.x, y: pin.y, order: SOURCE_ORDER })
    if (source) {
      group.add(
        new ImageNode({ x: -2.5, y: -2.5, width: 15, height: 15, url: `/${source.image}`, hittable: false }),
        new TextNode({
          text: source.marker,
          ...MARKING,
          // Two letters begin further left, so that they stand over their disc too.
          x: source.marker.length > 1 ? MARKING.x - 2 : MARKING.x,
          bold: true,
          fill: potentialColour(source.code),
          outline: '#1F2937',
          hittable: false,
        }),
      )
    }
    this.app.scene.add(group)
    return group
  }
}
