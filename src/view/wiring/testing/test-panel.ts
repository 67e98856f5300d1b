import type { DeviceRecord } from '#catalogue/devices/record.ts'
import { ManualClock } from '#clock.ts'
import type { HostEvents } from '#view/bridge/host-events.ts'
import { createDevice, fetchLateDevices } from '#view/wiring/devices/index.ts'
import type { Sprite } from '#view/wiring/devices/sprite.ts'
import { Panel } from '#view/wiring/panel.ts'
import { directRouter } from '#view/wiring/routing/direct-router.ts'
import { loadScene } from '#view/wiring/scene/load-scene.ts'
import { readScene } from '#view/wiring/scene/read-scene.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import { SOURCES } from '#view/wiring/wires/potentials.ts'

// A test builds its devices in one go.
await fetchLateDevices()

type HostRequest = { [Type in keyof HostEvents]: { type: Type; payload: HostEvents[Type] } }[keyof HostEvents]

/**
 * A panel for tests that reads like an instruction to a trainee:
 * `testPanel({ S1: 'SpstSwitchSprite', H1: 'LampSprite' }).wire('L', 'S1.1', 'S1.2', 'H1.1', 'H1.2', 'N').tap('S1')`
 * A terminal is a device's name with the pin's marking or, where no pin bears it, its number ("#7" is always the number);
 * L, N, E, L1, L2 and L3 are the supplies.
 */
class TestPanel {
  readonly clock = new ManualClock()
  /** What the devices asked of the page, in order. */
  readonly requests: HostRequest[] = []
  readonly panel = new Panel({
    router: directRouter(),
    clock: this.clock,
    host: (type, payload) => this.requests.push({ type, payload } as HostRequest),
  })
  private readonly named = new Map<string, Sprite>()
  private readonly fingers = new Map<string, () => void>()

  constructor(devices: Record<string, string>) {
    for (const { code, marker } of SOURCES) this.panel.addSource(code, { x: 0, y: 0 }, marker)
    let x = 100
    for (const [name, type] of Object.entries(devices)) {
      const device = createDevice({ type, x, y: 100 })
      if (!device) throw new Error(`There is no ${type}`)
      this.named.set(name, device)
      void this.panel.addDevice(device)
      x += device.width + 40
    }
    this.settle()
  }

  async load(sceneJson: string): Promise<this> {
    await loadScene(this.panel, readScene(sceneJson))
    for (const device of this.panel.devices()) this.named.set(device.alias, device)
    return this.settle()
  }

  device(name: string): Sprite {
    const device = this.named.get(name)
    if (!device) throw new Error(`No device is called ${name}`)
    return device
  }

  pin(terminal: string): Pin {
    const source = this.panel.pins.get(terminal)
    if (source) return source
    const [name = '', ...marks] = terminal.split('.')
    const mark = marks.join('.')
    const { pins, record } = this.device(name)
    const pin = pinMarked(pins, record, mark)
    if (!pin) throw new Error(`${name} has no terminal ${mark}: ${pins.map((pin) => pin.label).join(' ')}`)
    return pin
  }

  /** Joins the first terminal to the second, the third to the fourth and so on, then switches the supply on. */
  wire(...ends: string[]): this {
    for (let i = 0; i + 1 < ends.length; i += 2) this.panel.lines.connect(this.pin(ends[i]!), this.pin(ends[i + 1]!))
    return this.settle()
  }

  unwire(from: string, to: string): this {
    const wire = this.panel.lines.checkSameLine('', this.pin(from), this.pin(to))
    if (wire) this.panel.lines.removeLine(wire.id)
    return this.settle()
  }

  /** Taps a device, or the part of it that its record gives this name. */
  tap(name: string, part?: string): this {
    const device = this.device(name)
    const at = placeOf(device, part)
    device.onPress?.(at)?.()
    device.onTap?.(at)
    return this.wait(1)
  }

  /** Puts a finger on a device and leaves it there. */
  press(name: string, part = ''): this {
    const letGo = this.device(name).onPress?.(placeOf(this.device(name), part))
    if (letGo) this.fingers.set(`${name} ${part}`, letGo)
    return this.wait(1)
  }

  release(name: string, part = ''): this {
    this.fingers.get(`${name} ${part}`)?.()
    this.fingers.delete(`${name} ${part}`)
    return this.wait(100)
  }

  /** Lets time pass. */
  wait(ms: number): this {
    this.clock.advance(ms)
    return this
  }

  /** How often the circuit runs while this is done, or while so many ms pass. */
  runsIn(work: number | (() => unknown)): number {
    const { circuit } = this.panel
    const { run } = circuit
    let runs = 0
    circuit.run = (...args) => {
      runs++
      return run.apply(circuit, args)
    }
    if (typeof work === 'number') this.wait(work)
    else work()
    circuit.run = run
    return runs
  }

  /** What the user may take back is counted from here on. */
  countEdits(): () => number {
    let edits = 0
    this.panel.circuit.changeSetting = (change) => {
      edits++
      change()
    }
    return () => edits
  }

  state(name: string): string {
    return this.device(name).state
  }

  states(...names: string[]): string[] {
    return names.map((name) => this.state(name))
  }

  message(name: string): string {
    return this.device(name).message()
  }

  code(terminal: string): number {
    return this.pin(terminal).pinType
  }

  colour(from: string, to: string): string | undefined {
    return this.panel.lines.checkSameLine('', this.pin(from), this.pin(to))?.colour
  }

  /** The toasts that came up, in order. */
  get toasts(): string[] {
    return this.requests.flatMap((request) => (request.type === 'host.toast.request' ? [request.payload.title] : []))
  }

  /** The clips that sounded once, in order. */
  get clicks(): string[] {
    return this.requests.flatMap(({ type, payload }) =>
      type === 'audio.request' && payload.action === 'play' ? [payload.audioId] : [],
    )
  }

  /** The devices whose loops sound now, by the names of their channels. */
  get sounding(): string[] {
    const channels = new Set<string>()
    for (const { type, payload } of this.requests) {
      if (type !== 'audio.request' || !payload.channelId) continue
      if (payload.action === 'stopLoop') channels.delete(payload.channelId)
      else channels.add(payload.channelId)
    }
    return [...channels]
  }

  private settle() {
    this.panel.circuit.run()
    return this.wait(1)
  }
}

/** The one that bears this marking or, where none does, has this number. */
export const pinMarked = <One extends Pick<Pin, 'label'>>(pins: readonly One[], record: DeviceRecord, mark: string) =>
  pins.find((pin, at) => pin.label === mark || record.pins[at]?.mark === mark) ??
  pins[Number(mark.replace('#', '')) - 1]

function placeOf({ record, width, height }: Sprite, part?: string) {
  const box = (part && record.taps?.[part]) || { x: 0, y: 0, width, height }
  return { x: box.x + box.width / 2, y: box.y + box.height / 2 }
}

export const testPanel = (devices: Record<string, string>) => new TestPanel(devices)

/** A stored panel, whose devices are called by the names that they bear. */
export const loadTestPanel = (sceneJson: string) => new TestPanel({}).load(sceneJson)
