import type { Panel } from '#view/wiring/panel.ts'
import type { SceneJson, SceneNode } from '#view/wiring/scene-json.ts'
import type { Wire } from '#view/wiring/wires/wire.ts'
import { joinWires } from './load-scene.ts'
import { type ReadWire, readStoredWires } from './read-scene.ts'
import { writeScene, writeWires } from './write-scene.ts'

const FLASH_MS = 500
const GROWTH_MS = 1000
const REST_MS = 100
/** Growth is drawn in so many steps; finer ones can't be seen. */
const STEP_MS = 16
const GROWING_WIDTH = 4

/** Wires the panel before the user's eyes: one wire after the other, in the order in which they were joined. */
export class Replay {
  private readonly panel: Panel
  rate = 1
  paused = false
  private stopped = false
  /** How the last replay was ended: while it stood still, or by somebody who wanted to see all at once. */
  wasPaused = false
  private skipsRest = false
  /** How many wires the last replay has drawn to their end. */
  private drawn = 0
  /** Ends the wait under way, whatever it waits for. */
  private release: (() => void) | null = null
  /** While a replay runs, the scene from before: the panel doesn't hold all of its wires. */
  sceneBefore: SceneJson | null = null

  constructor(panel: Panel) {
    this.panel = panel
  }

  pause() {
    this.paused = true
  }

  resume() {
    this.paused = false
    this.release?.()
  }

  /** The rest appears at once. `skipsRest`: nobody wants to see it drawn later either. */
  stop(skipsRest = false) {
    if (!this.stopped) Object.assign(this, { wasPaused: this.paused, skipsRest })
    this.stopped = true
    this.resume()
  }

  /**
   * Plays these stored wires, or the panel's own; with `goesOn` from where the last replay ended. One that fails gives back
   * the wires from before.
   */
  async play(given?: readonly SceneNode[], goesOn = false): Promise<void> {
    const { lines, circuit } = this.panel
    const before = writeWires(this.panel)
    const wires = this.playable(given ?? before)
    const colours = new Map(Array.from(lines.lineMap.values(), ({ id, colour }) => [id, colour]))
    const atOnce = wires.filter(({ node }) => node.data.skipPlayback === true)
    const animated = wires.filter((wire) => !atOnce.includes(wire))
    this.stopped = false
    const first = goesOn ? this.drawn : 0
    this.sceneBefore = writeScene(this.panel)
    try {
      lines.removeAll()
      circuit.run()
      await joinWires(this.panel, [...atOnce, ...animated.slice(0, first)])
      if (lines.lineMap.size > 0) circuit.run()
      let next = first
      while (next < animated.length && !this.stopped) await this.grow(animated[next++]!, colours)
      this.drawn = this.stopped && !this.skipsRest ? Math.max(first, next - 1) : animated.length
      await joinWires(this.panel, animated.slice(next))
      lines.reorder(wires.map(({ node }) => node.id))
      if (this.stopped) circuit.run()
    } catch (error) {
      lines.removeAll()
      await joinWires(this.panel, this.playable(before))
      circuit.run()
      throw error
    } finally {
      this.sceneBefore = null
    }
  }

  private playable(nodes: readonly SceneNode[]): ReadWire[] {
    const { pins } = this.panel
    return readStoredWires(nodes).filter(({ node: { data } }) => pins.get(data.start) && pins.get(data.end))
  }

  private async grow(stored: ReadWire, colours: ReadonlyMap<string, string>): Promise<void> {
    await this.whilePaused()
    await joinWires(this.panel, [stored])
    const wire = this.panel.lines.getShape(stored.node.id)
    if (!wire || this.stopped) return
    const { width } = wire
    try {
      this.show(wire, 0, GROWING_WIDTH, colours.get(wire.id))
      this.wink(wire, true)
      await this.wait(FLASH_MS / this.rate)
      this.wink(wire, false)
      await this.whilePaused()
      const length = GROWTH_MS / this.rate
      const began = this.panel.clock.now()
      for (let passed = 0; passed < length && !this.stopped; passed = this.panel.clock.now() - began) {
        this.show(wire, passed / length)
        await this.wait(STEP_MS)
      }
      this.show(wire, 1)
      if (!this.stopped) await this.wait(REST_MS / this.rate)
    } finally {
      this.wink(wire, false)
      this.show(wire, 1, width)
      this.panel.circuit.run()
    }
  }

  private show(wire: Wire, shown: number, width = wire.width, colour = wire.colour) {
    Object.assign(wire, { shown, width, colour })
    this.panel.lines.watcher?.wireChanged(wire)
  }

  private wink(wire: Wire, winking: boolean) {
    for (const pin of [wire.start, wire.end]) {
      if (!pin || pin.winking === winking) continue
      pin.winking = winking
      this.panel.pins.watcher?.pinChanged(pin)
    }
  }

  private async whilePaused() {
    while (this.paused && !this.stopped) await new Promise<void>((resolve) => this.letGo(resolve))
  }

  private wait(ms: number): Promise<void> {
    if (this.stopped) return Promise.resolve()
    return new Promise((resolve) => {
      const cancel = this.panel.clock.after(ms, () => this.release?.())
      this.letGo(() => {
        cancel()
        resolve()
      })
    })
  }

  private letGo(resolve: () => void) {
    this.release = () => {
      this.release = null
      resolve()
    }
  }
}
