/*
 * Sets up a touchable panel for gesture tests. A second panel lines the devices up and exports
 * them as a scene, which the touched panel loads. The gestures settle before they resolve, so a
 * test can look at the wires right after awaiting one.
 */
import { ControlManager } from '#view/wiring/scene/control-manager.ts'
import type { Point } from '#view/wiring/wires/pin.ts'
import { testPanel } from './test-panel.ts'
import { touchedPanel } from './touched-panel.ts'

/** Devices of these types side by side, not wired yet, and fingers on them. */
export async function playground(...types: string[]) {
  const { clock, panel, app, scenes, selection, view, touch } = touchedPanel()
  const shelf = testPanel(Object.fromEntries(types.map((type, at) => [`D${at}`, type])))
  await scenes.load(new ControlManager(shelf.panel).export())
  const settle = async () => {
    await scenes.snapshot()
    clock.advance(100)
    app.advance(100)
  }
  const drag = async (from: Point, ...way: Point[]) => {
    app.pointer('down', from)
    for (const at of way) app.pointer('move', at)
    app.pointer('up', way.at(-1)!)
    await settle()
  }
  const hold = async (at: Point) => {
    app.pointer('down', at)
    // Both the panel's clock and the app's pass 600 ms while the finger is still down.
    clock.advance(600)
    app.advance(600)
    app.pointer('up', at)
    await settle()
  }
  return {
    app,
    panel,
    scenes,
    selection,
    view,
    touch,
    clock,
    settle,
    drag,
    hold,
    devices: [...panel.devices()],
    // Given twice because drag lifts the finger at the last point of its way and needs at least
    // one.
    tap: (at: Point) => drag(at, at),
    wires: () => [...panel.lines.lineMap.values()].map(({ start, end }) => [start, end]),
  }
}

export const middleOf = ({ x, y, width, height }: { x: number; y: number; width: number; height: number }) => ({
  x: x + width / 2,
  y: y + height / 2,
})
