// Runs inside the browser: the ways of all wires on a large panel.

import { systemClock } from '#clock.ts'
import { CanvasApp } from '#view/canvas/index.ts'
import { PanelView } from '#view/wiring/drawing/panel-view.ts'
import { Panel } from '#view/wiring/panel.ts'
import { WireRouter } from '#view/wiring/routing/wire-router.ts'
import { ControlManager } from '#view/wiring/scene/control-manager.ts'
import { inThreadWorker } from '#workers/in-thread-worker.ts'
import { seededPanel } from '../fixtures/seeded-panel.ts'
import { painted } from './frames.ts'

/** A browser slows its page down for a test, but no worker. So the worker's work is done here, as slowly as the rest. */
const router = new WireRouter({ clock: systemClock, workerUrls: ['page'], createWorker: inThreadWorker })
const app = new CanvasApp({ container: document.getElementById('canvas')!, view: { minScale: 0.1, maxScale: 4 } })
const panel = new Panel({ router, clock: systemClock })
new PanelView(app, panel)
const scenes = new ControlManager(panel)

const timed = async (work: () => Promise<unknown>): Promise<number> => {
  const began = performance.now()
  await work()
  await painted()
  return performance.now() - began
}

/** Each wire alone, as after an edit: the time that such a part of them, up to 1, stays under. */
const routeOne = async (part: number) => {
  const times: number[] = []
  for (const wire of panel.lines.lineMap.values()) {
    const began = performance.now()
    await panel.lines.route(wire)
    times.push(performance.now() - began)
  }
  return times.sort((a, b) => a - b)[Math.floor(part * (times.length - 1))]
}

Object.assign(window, {
  bench: {
    open: () => timed(() => scenes.load(JSON.stringify(seededPanel()))),
    routeAll: () => timed(() => scenes.beautify()),
    wireAlone: () => routeOne(0.95),
    slowestWire: () => routeOne(1),
  },
})
