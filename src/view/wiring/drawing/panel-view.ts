import {
  type CanvasApp,
  Group,
  ImageNode,
  type Pin as PinRow,
  PinTable,
  Polyline,
  TextNode,
} from '#view/canvas/index.ts'
import type { Sprite } from '#view/wiring/devices/sprite.ts'
import { isSprite, type Panel } from '#view/wiring/panel.ts'
import { PIN_SIZE, type Pin } from '#view/wiring/wires/pin.ts'
import { DC_COLOUR, DEAD_COLOUR, POTENTIAL, potentialColour, SOURCES } from '#view/wiring/wires/potentials.ts'
import type { Wire } from '#view/wiring/wires/wire.ts'

/** Drawing order on the panel. */
const LAYER = { source: 5, device: 10, wire: 100 } as const

/** Draws a panel and follows it; passes taps and presses on to the devices. */
export class PanelView {
  readonly pinTable = new PinTable()
  private readonly app: CanvasApp
  private readonly panel: Panel
  private readonly rows = new Map<Pin, PinRow>()
  private readonly wires = new Map<Wire, Polyline>()

  constructor(app: CanvasApp, panel: Panel) {
    this.app = app
    this.panel = panel
    panel.watcher = {
      deviceAdded: (device) => this.addDevice(device),
      deviceRemoved: (device) => device.node.remove(),
      reordered: (items) => {
        for (const item of items) if (isSprite(item)) app.scene.add(item.node)
      },
    }
    panel.pins.watcher = {
      pinAdded: (pin) => this.addPin(pin),
      pinRemoved: (pin) => this.removePin(pin),
      pinChanged: (pin) => this.paintPin(pin),
    }
    panel.lines.watcher = {
      wireAdded: (wire) => this.addWire(wire),
      wireRemoved: (wire) => this.removeWire(wire),
      wireChanged: (wire) => this.paintWire(wire),
    }
  }

  private addDevice(device: Sprite) {
    device.node.order = LAYER.device
    device.node.on('tap', (event) => device.onTap?.(event.at(device.node)))
    let letGo: (() => void) | undefined
    device.node.on('press', (event) => {
      letGo = device.onPress?.(event.at(device.node))
    })
    device.node.on('release', () => letGo?.())
    this.app.scene.add(device.node)
  }

  private addPin(pin: Pin) {
    const owner = this.panel.deviceOf(pin)?.node ?? this.drawSource(pin)
    const offset = pin.owner ? { x: pin.x, y: pin.y } : { x: 0, y: 0 }
    const middle = PIN_SIZE / 2
    this.rows.set(
      pin,
      this.pinTable.add(owner, {
        id: pin.id,
        x: offset.x + middle,
        y: offset.y + middle,
        visible: false,
        reach: middle + pin.reach,
      }),
    )
  }

  /** A supply shows its marking on the panel itself. */
  private drawSource(pin: Pin): Group {
    const source = SOURCES.find(({ code }) => code === pin.pinType)
    const group = new Group({ x: pin.x, y: pin.y, order: LAYER.source })
    if (source) {
      group.add(
        new ImageNode({ x: -2.5, y: -2.5, width: 15, height: 15, url: `/${source.image}`, hittable: false }),
        new TextNode({
          text: source.marker,
          x: 2,
          y: -23,
          fontSize: 10,
          fill: potentialColour(source.code),
          hittable: false,
        }),
      )
    }
    this.app.scene.add(group)
    return group
  }

  private removePin(pin: Pin) {
    const row = this.rows.get(pin)
    row?.remove()
    if (pin.isOrigin) row?.owner.remove()
    this.rows.delete(pin)
  }

  private paintPin(pin: Pin) {
    if (pin.pinType === POTENTIAL.pending) return
    const dc = pin.resolvedWireDcPolarity
    const fill = dc === 'inherit' ? (potentialColour(pin.pinType) ?? DEAD_COLOUR) : DC_COLOUR[dc]
    const row = this.rows.get(pin)
    const visible = pin.lines.length > 0
    if (row && (row.fill !== fill || row.visible !== visible)) row.set({ fill, visible })
  }

  private addWire(wire: Wire) {
    const line = new Polyline({ id: wire.id, order: LAYER.wire, hittable: false, cornerRadius: 4 })
    this.wires.set(wire, line)
    this.app.scene.add(line)
    this.paintWire(wire)
  }

  private removeWire(wire: Wire) {
    this.wires.get(wire)?.remove()
    this.wires.delete(wire)
  }

  private paintWire(wire: Wire) {
    this.wires.get(wire)?.set({
      points: wire.points.flatMap(({ x, y }) => [x, y]),
      stroke: wire.colour,
      strokeWidth: wire.visualWidth,
    })
  }
}
