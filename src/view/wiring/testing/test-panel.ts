import { ManualClock } from '#view/wiring/clock.ts'
import { createDevice } from '#view/wiring/devices/index.ts'
import type { Sprite } from '#view/wiring/devices/sprite.ts'
import { Panel } from '#view/wiring/panel.ts'
import { directRouter } from '#view/wiring/routing/direct-router.ts'
import type { HostEvents } from '#view/wiring/run/host.ts'
import type { Pin } from '#view/wiring/wires/pin.ts'
import { SOURCES } from '#view/wiring/wires/potentials.ts'

type HostRequest = { [Type in keyof HostEvents]: { type: Type; payload: HostEvents[Type] } }[keyof HostEvents]

/**
 * A panel for tests that reads like an instruction to a trainee:
 * `testPanel({ S1: 'SpstSwitchSprite', H1: 'LampSprite' }).wire('L', 'S1.1').wire('S1.2', 'H1.1').wire('H1.2', 'N').tap('S1')`
 * A terminal is a device's name with the pin's marking or number; L, N, E, L1, L2 and L3 are the supplies.
 */
export class TestPanel {
  readonly clock = new ManualClock()
  /** What the devices asked of the page, in order. */
  readonly requests: HostRequest[] = []
  readonly panel = new Panel({
    router: directRouter(),
    clock: this.clock,
    host: (type, payload) => this.requests.push({ type, payload } as HostRequest),
  })
  private readonly named = new Map<string, Sprite>()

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

  device(name: string): Sprite {
    const device = this.named.get(name)
    if (!device) throw new Error(`No device is called ${name}`)
    return device
  }

  pin(terminal: string): Pin {
    const source = this.panel.pins.get(terminal)
    if (source) return source
    const [name = '', mark = ''] = terminal.split('.')
    const { pins } = this.device(name)
    const pin = pins.find((pin) => pin.label === mark) ?? pins[Number(mark) - 1]
    if (!pin) throw new Error(`${name} has no terminal ${mark}: ${pins.map((pin) => pin.label).join(' ')}`)
    return pin
  }

  wire(from: string, to: string): this {
    this.panel.lines.connect(this.pin(from), this.pin(to))
    return this.settle()
  }

  unwire(from: string, to: string): this {
    const wire = this.panel.lines.checkSameLine('', this.pin(from), this.pin(to))
    if (wire) this.panel.lines.removeLine(wire.id)
    return this.settle()
  }

  tap(name: string, at = { x: 0, y: 0 }): this {
    const device = this.device(name)
    device.onPress?.(at)
    device.onRelease?.()
    device.onTap?.(at)
    return this.wait(1)
  }

  press(name: string, at = { x: 0, y: 0 }): this {
    this.device(name).onPress?.(at)
    return this.wait(1)
  }

  release(name: string): this {
    this.device(name).onRelease?.()
    return this.wait(1)
  }

  /** Lets time pass. */
  wait(ms: number): this {
    this.clock.advance(ms)
    return this
  }

  state(name: string): string {
    return this.device(name).state
  }

  code(terminal: string): number {
    return this.pin(terminal).pinType
  }

  private settle() {
    this.panel.circuit.run()
    return this.wait(1)
  }
}

export const testPanel = (devices: Record<string, string>) => new TestPanel(devices)
