import type { Clock } from '#clock.ts'
import type { HostBridge } from '#view/bridge/host-events.ts'
import { Sprite } from './devices/sprite.ts'
import type { Router } from './routing/route.ts'
import { Circuit } from './run/circuit.ts'
import type { RunMode } from './run/coordinator.ts'
import type { SceneNode } from './scene-json.ts'
import { LineManager } from './wires/line-manager.ts'
import type { Pin, Point } from './wires/pin.ts'
import { PinManager } from './wires/pin-manager.ts'

/** A node of a stored scene that this app can't build: kept as it was read, and written back. */
export interface KeptNode {
  kept: SceneNode
}

/** What stands on the panel, in drawing and storing order: devices, supplies and kept nodes. Wires have their own. */
export type PanelItem = Sprite | Pin | KeptNode

export const isSprite = (item: PanelItem): item is Sprite => item instanceof Sprite
export const isKept = (item: PanelItem): item is KeptNode => 'kept' in item
export const isSource = (item: PanelItem): item is Pin => !isSprite(item) && !isKept(item)

export interface PanelWatcher {
  deviceAdded(device: Sprite): void
  deviceRemoved(device: Sprite): void
  reordered(items: readonly PanelItem[]): void
}

export interface PanelOptions {
  router: Router
  clock: Clock
  host?: HostBridge
  runMode?: RunMode
}

/**
 * The live panel without its picture: devices, pins, wires, the way-finder and the circuit. One for each view. It runs
 * in a test as it does in the app; drawing and touch follow it from outside. Edits go through the scene manager.
 */
export class Panel {
  readonly clock: Clock
  readonly pins = new PinManager()
  readonly lines: LineManager
  readonly router: Router
  readonly circuit: Circuit<Sprite>
  items: PanelItem[] = []
  /** Stored wires that hang on kept nodes. */
  keptWires: SceneNode[] = []
  /** The drawing, when there is one. */
  watcher: PanelWatcher | null = null

  constructor({ router, clock, host, runMode }: PanelOptions) {
    this.clock = clock
    this.router = router
    this.lines = new LineManager(this.pins, router)
    this.circuit = new Circuit<Sprite>({
      pins: this.pins,
      lines: this.lines,
      devices: { [Symbol.iterator]: () => this.devices() },
      clock,
      host,
      mode: runMode,
    })
  }

  *devices(): Generator<Sprite, undefined> {
    for (const item of this.items) if (isSprite(item)) yield item
  }

  *sources(): Generator<Pin, undefined> {
    for (const item of this.items) if (isSource(item)) yield item
  }

  device(id: string): Sprite | undefined {
    for (const device of this.devices()) if (device.id === id) return device
  }

  deviceOf(pin: Pin): Sprite | undefined {
    return pin.owner instanceof Sprite ? pin.owner : undefined
  }

  /** Puts a device on the panel. Wires don't run around it yet: see `addDevice`. */
  insert(device: Sprite) {
    this.items.push(device)
    device.render(this.circuit, this.pins)
    this.watcher?.deviceAdded(device)
  }

  /** The wires' ways around it are known when the promise settles. */
  async addDevice(device: Sprite): Promise<void> {
    this.insert(device)
    await this.router.addObstacle(device)
  }

  /** It stands there at once. Its wires stay as they run: whoever moves it routes them. */
  async moveDevice(device: Sprite, to: Point): Promise<void> {
    const freed = this.router.removeObstacle(device)
    device.moveTo(to)
    await freed
    await this.router.addObstacle(device)
  }

  addSource(code: number, at: Point, id?: string): Pin {
    const pin = this.pins.newSource(code, at, { id })
    this.items.push(pin)
    this.circuit.resetStartPinList(this.sources())
    void this.router.addObstacle(pin)
    return pin
  }

  removeSource(pin: Pin) {
    this.removeWiresAt([pin])
    void this.router.removeObstacle(pin)
    this.items = this.items.filter((item) => item !== pin)
    this.pins.removePin(pin.id)
    this.circuit.resetStartPinList(this.sources())
  }

  /** With its pins and wires. */
  async removeDevice(device: Sprite): Promise<void> {
    this.removeWiresAt(device.pins)
    const freed = this.router.removeObstacle(device)
    this.withdraw(device)
    await freed
  }

  /** Takes a device off that has no wires. */
  withdraw(device: Sprite) {
    this.items = this.items.filter((item) => item !== device)
    device.leave(this.pins)
    this.watcher?.deviceRemoved(device)
  }

  /** The same things, drawn and stored in another order. */
  reorder(items: PanelItem[]) {
    this.items = items
    this.watcher?.reordered(items)
  }

  clear() {
    this.router.reset()
    this.lines.reset()
    for (const device of [...this.devices()]) this.withdraw(device)
    this.items = []
    this.keptWires = []
    this.pins.reset()
    this.circuit.resetStartPinList([])
  }

  private removeWiresAt(pins: Iterable<Pin>) {
    for (const pin of pins) for (const wire of [...pin.lines]) this.lines.removeLine(wire)
  }

  destroy() {
    this.clear()
    this.circuit.destroy()
    this.router.destroy()
  }
}
