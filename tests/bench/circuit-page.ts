// Runs inside the browser: ten motor starters under power, each with lamps and a safety relay.

import { rehearsal } from '#view/wiring/controller/rehearsal.ts'
import { frames, painted, swing } from './frames.ts'
import { buildStarters, deviceOf, openPanel, STARTERS } from './starters.ts'

const { app, panel } = openPanel()

const median = (times: number[]) => times.sort((a, b) => a - b)[times.length >> 1]!
const device = (starter: number, name: string) => deviceOf(panel, starter, name)

const open = async () => {
  await buildStarters(panel)
  app.scene.fit('page')
  await painted()
  // As the editor does once it has opened.
  for (const _ of rehearsal()) await painted()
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

/** From the finger on the start button until the motor runs. */
const startOne = async (starter = 0) => {
  const began = performance.now()
  device(starter, 'S2').onTap!({ x: 0, y: 0 })
  while (device(starter, 'M').state !== 'forward') await new Promise((resolve) => setTimeout(resolve))
  return performance.now() - began
}

const start = async () => {
  const times: number[] = []
  for (let starter = 0; starter < STARTERS; starter++) {
    times.push(await startOne(starter))
    await painted()
  }
  return { median: median(times), longest: Math.max(...times) }
}

/** Ten fans turn in sight, and sounds follow their motors. */
const rest = () => frames(() => {})

const pan = async () => {
  app.pointer('down', { x: 5, y: 840 })
  const result = await frames((frame) => app.pointer('move', { x: 5 + swing(frame, 80), y: 840 + swing(frame, 200) }))
  app.pointer('up', { x: 5, y: 840 })
  return result
}

Object.assign(window, { bench: { open, pass, startOne, start, rest, pan } })
