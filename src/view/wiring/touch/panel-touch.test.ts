import { beforeEach, expect, test } from 'vitest'
import { CanvasApp } from '#view/canvas/index.ts'
import { PanelView } from '#view/wiring/drawing/panel-view.ts'
import { ControlManager } from '#view/wiring/scene/control-manager.ts'
import { testPanel } from '#view/wiring/testing/test-panel.ts'
import type { Point } from '#view/wiring/wires/pin.ts'
import { PanelTouch } from './panel-touch.ts'
import { Selection } from './selection.ts'

/** A breaker and a lamp that are not wired yet, with fingers on them. */
async function playground() {
  const { panel, clock } = testPanel({})
  const app = new CanvasApp({ width: 800, height: 800 })
  const scenes = new ControlManager(panel)
  const selection = new Selection(panel)
  const touch = new PanelTouch({ app, panel, view: new PanelView(app, panel), scenes, selection, magnify() {} })
  await scenes.load(new ControlManager(testPanel({ Q1: 'AirSwitchSprite', H1: 'LampSprite' }).panel).export())
  const [breaker, lamp] = [...panel.devices()]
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
  const tap = (at: Point) => drag(at, at)
  const wires = () => [...panel.lines.lineMap.values()].map(({ start, end }) => [start, end])
  return { panel, app, scenes, selection, touch, breaker: breaker!, lamp: lamp!, settle, drag, tap, wires }
}

let at: Awaited<ReturnType<typeof playground>>
beforeEach(async () => {
  at = await playground()
})

test('a finger draws a wire from pin to pin; drawn again, it is gone; dropped beside a pin, nothing happens', async () => {
  const { breaker, lamp, drag, wires } = at
  const [from, to] = [breaker.pins[1]!, lamp.pins[0]!]
  await drag(from.centre, { x: 300, y: 300 }, to.centre)
  expect(wires()).toEqual([[from, to]])
  await drag(to.centre, { x: 300, y: 300 }, from.centre)
  expect(wires()).toEqual([])
  await drag(to.centre, { x: 300, y: 300 }, { x: 700, y: 700 })
  expect(wires()).toEqual([])
})

test('two taps join two pins, two more part them, and a pin tapped twice is left alone', async () => {
  const { breaker, lamp, tap, wires, selection } = at
  const [a, b] = [breaker.pins[1]!, lamp.pins[0]!]
  await tap(a.centre)
  expect(selection.pin).toBe(a)
  await tap(b.centre)
  expect([wires(), selection.pin]).toEqual([[[a, b]], null])
  await tap(a.centre)
  await tap(a.centre)
  expect(selection.pin).toBe(null)
  await tap(b.centre)
  await tap(a.centre)
  expect(wires()).toEqual([])
})

test('a device goes with the finger, and is one step to undo', async () => {
  const { lamp, drag, scenes } = at
  const before = { x: lamp.x, y: lamp.y }
  await drag({ x: before.x + 20, y: before.y + 40 }, { x: before.x + 30, y: before.y + 40 }, { x: 400, y: 440 })
  expect([lamp.x, lamp.y]).toEqual([370, 400])
  await scenes.undo()
  expect([lamp.x, lamp.y]).toEqual([before.x, before.y])
})
