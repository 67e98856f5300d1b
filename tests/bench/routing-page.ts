// Runs inside the browser: a busy panel and all of its wires' ways.
import { CanvasApp } from '#view/canvas/index.ts'
import { systemClock } from '#view/wiring/clock.ts'
import { PanelView } from '#view/wiring/drawing/panel-view.ts'
import { Panel } from '#view/wiring/panel.ts'
import { WireRouter } from '#view/wiring/routing/wire-router.ts'
import { ControlManager } from '#view/wiring/scene/control-manager.ts'
import { inThreadWorker } from '#workers/in-thread-worker.ts'
import { busyPanel } from '../fixtures/busy-panel.ts'

/** A browser slows its page down for a test, but no worker. So the worker's work is done here, as slowly as the rest. */
const router = new WireRouter({ clock: systemClock, workerUrls: ['page'], createWorker: inThreadWorker })
const app = new CanvasApp({ container: document.getElementById('canvas')!, view: { minScale: 0.1, maxScale: 4 } })
const panel = new Panel({ router, clock: systemClock })
new PanelView(app, panel)
const scenes = new ControlManager(panel)

const timed = async (work: () => Promise<unknown>): Promise<number> => {
  const began = performance.now()
  await work()
  await new Promise((resolve) => requestAnimationFrame(resolve))
  await new Promise((resolve) => setTimeout(resolve))
  return performance.now() - began
}

const open = (text: string) =>
  timed(async () => {
    await scenes.load(text)
    app.scene.fit('page')
  })

/** Each wire alone, as after an edit. */
const slowestWire = async () => {
  const times: number[] = []
  for (const wire of panel.lines.lineMap.values()) {
    const began = performance.now()
    await panel.lines.route(wire)
    times.push(performance.now() - began)
  }
  return Math.max(...times)
}

Object.assign(window, {
  bench: {
    openWithoutRoutes: () => open(JSON.stringify(busyPanel())),
    openStored: () => open(scenes.export()),
    routeAll: () => timed(() => scenes.beautify()),
    slowestWire,
    size: () => [[...panel.devices()].length, panel.pins.size, panel.lines.lineMap.size],
  },
})
