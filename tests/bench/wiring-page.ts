// Runs inside the browser: the wiring panel with a scene on it, and fingers that play on it.

import { systemClock } from '#clock.ts'
import { CanvasApp } from '#view/canvas/index.ts'
import { PanelView } from '#view/wiring/drawing/panel-view.ts'
import { Panel } from '#view/wiring/panel.ts'
import { WireRouter } from '#view/wiring/routing/wire-router.ts'
import { ControlManager } from '#view/wiring/scene/control-manager.ts'
import { PanelTouch } from '#view/wiring/touch/panel-touch.ts'
import { Selection } from '#view/wiring/touch/selection.ts'
import type { WorkerLike } from '#workers/path-worker-client.ts'
import { answered, drawingOf, explore, frames, isDrawn, painted, pinch, rest, swing } from './frames.ts'

const app = new CanvasApp({
  container: document.getElementById('canvas')!,
  view: { minScale: 0.1, maxScale: 3 },
})
const panel = new Panel({
  clock: systemClock,
  router: new WireRouter({
    clock: systemClock,
    workerUrls: ['/static/app/workers/path-worker'],
    createWorker: (url) => new Worker(url) as WorkerLike,
  }),
})
const scenes = new ControlManager(panel)
const selection = new Selection(panel)
const view = new PanelView(app, panel)
new PanelTouch({ app, panel, view, scenes, selection, magnify() {} })

/** Milliseconds from the text to the first picture; then waits for the devices' pictures. */
const load = async (text: string): Promise<number> => {
  const began = performance.now()
  await scenes.load(text)
  app.scene.fit('page', [20, 10, 20, 10])
  const { content } = drawingOf(app)
  do await painted()
  while (!isDrawn(content()))
  const took = performance.now() - began
  await app.images.ready()
  await rest(500)
  return took
}

const pan = async () => {
  app.pointer('down', { x: 5, y: 840 })
  const result = await frames((frame) => app.pointer('move', { x: 5 + swing(frame, 80), y: 840 + swing(frame, 200) }))
  app.pointer('up', { x: 5, y: 840 })
  await rest(1500)
  return result
}

/** The same at its real size, at which terminals can be read: all of it doesn't fit on many screens. */
const panNear = async () => {
  app.scene.set({ x: 0, y: 0, scaleX: 1, scaleY: 1 })
  await rest(1000)
  const result = await explore(drawingOf(app), ['down', 'down', 'right', 'up', 'right', 'down', 'left', 'up'])
  await rest(1000)
  return result
}

/** Carries a device with about ten wires over the panel, as seen at its real size, and drops it. */
const drag = async () => {
  const wiresAt = ({ pins }: { pins: readonly { lines: readonly string[] }[] }) =>
    new Set(pins.flatMap(({ lines }) => lines)).size
  const device = [...panel.devices()].find((device) => wiresAt(device) >= 10)!
  app.scene.set({ x: 100 - device.x, y: 200 - device.y, scaleX: 1, scaleY: 1 })
  await painted()
  await rest(500)
  // Between the terminals.
  const from = { x: 100 + device.width / 2, y: 200 + device.height / 2 }
  app.pointer('down', from)
  const result = await frames((frame) =>
    app.pointer('move', { x: from.x + swing(frame, 90), y: from.y + Math.abs(swing(frame, 350)) }),
  )
  app.pointer('up', from)
  await scenes.snapshot()
  return { ...result, wires: wiresAt(device) }
}

/** Takes ten devices off their places, one after the other, and puts them back: how long the first frame of each takes. */
const pickUp = async () => {
  const times: number[] = []
  const devices = [...panel.devices()].filter((_, at) => at % 10 === 4)
  for (const device of devices) {
    app.scene.set({ x: 100 - device.x, y: 300 - device.y, scaleX: 1, scaleY: 1 })
    await rest(1000)
    const from = { x: 100 + device.width / 2, y: 300 + device.height / 2 }
    app.pointer('down', from)
    await rest(50)
    times.push(await answered(app, () => app.pointer('move', { x: from.x + 9, y: from.y })))
    if (device.node.parent?.parent !== view.sky) throw new Error(`${device.type} wasn't picked up`)
    app.pointer('cancel', from)
    await rest(100)
  }
  return times
}

const wiring = { load, pickUp, pan, panNear, pinch: () => pinch(app), drag, app, panel, scenes }
export type Wiring = typeof wiring
Object.assign(window, { wiring })
