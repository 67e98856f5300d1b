// Runs inside the browser: ten motor starters under power.
import { CanvasApp } from '#view/canvas/index.ts'
import { systemClock } from '#view/wiring/clock.ts'
import { PanelView } from '#view/wiring/drawing/panel-view.ts'
import { Panel } from '#view/wiring/panel.ts'
import { directRouter } from '#view/wiring/routing/direct-router.ts'
import { ControlManager } from '#view/wiring/scene/control-manager.ts'
import { motorHall } from '../fixtures/motor-hall.ts'

const app = new CanvasApp({ container: document.getElementById('canvas')!, view: { minScale: 0.1, maxScale: 4 } })
const panel = new Panel({ router: directRouter(), clock: systemClock })
new PanelView(app, panel)

const drawn = async () => {
  await new Promise((resolve) => requestAnimationFrame(resolve))
  await new Promise((resolve) => setTimeout(resolve))
}
const median = (times: number[]) => times.sort((a, b) => a - b)[times.length >> 1]!

const open = async () => {
  await new ControlManager(panel).load(JSON.stringify(motorHall()))
  app.scene.fit('page')
  for (let feeder = 0; feeder < 10; feeder++) panel.device(`${feeder}Q`)!.onTap!({ x: 0, y: 0 })
  await drawn()
  return [[...panel.devices()].length, panel.pins.size, panel.lines.lineMap.size]
}

const pass = () => {
  const times = Array.from({ length: 50 }, () => {
    const began = performance.now()
    panel.circuit.run()
    return performance.now() - began
  })
  return { median: median(times), longest: Math.max(...times) }
}

/** From the finger on the start button until the motor runs and the picture shows it. */
const start = async () => {
  const times: number[] = []
  for (let feeder = 0; feeder < 10; feeder++) {
    const motor = panel.device(`${feeder}M`)!
    const began = performance.now()
    panel.device(`${feeder}S2`)!.onTap!({ x: 0, y: 0 })
    while (motor.state !== 'forward') await new Promise((resolve) => setTimeout(resolve))
    times.push(performance.now() - began)
    await drawn()
  }
  return { median: median(times), longest: Math.max(...times) }
}

Object.assign(window, { bench: { open, pass, start } })
