// Runs inside the browser: a frequency converter with its motor and a speed meter, beside ten motor starters.

import { painted, rest } from './frames.ts'
import { buildStarters, openPanel, place, wireUp } from './starters.ts'

const { app, panel } = openPanel()

const RAMP_S = 8

const WIRES = 'L1-VF.28 L2-VF.29 L3-VF.30 VF.33-MV.1 VF.34-MV.2 VF.35-MV.3 L-PV.1 N-PV.2'
/** With a meter at its analog output, each step of the drive changes what the meter shows. */
const METER = 'VF.7-PV.3 VF.9-PV.4'

const open = async () => {
  await buildStarters(panel)
  await place(panel, 'VF', 'ACS510Sprite', { x: 0, y: -560 })
  await place(panel, 'PV', 'TachometerSprite', { x: 230, y: -560 })
  // Out of sight: its fan would be drawn on every frame.
  await place(panel, 'MV', 'ThreePhaseMotorSprite', { x: 1200, y: -560 })
  await wireUp(panel, WIRES)
  const parameters = { 2202: RAMP_S, 2203: RAMP_S, 2102: 2 }
  panel.device('VF')!.takeData({ panelState: { controlMode: 'LOC', referenceFrequency: 50, parameters } })
  panel.circuit.run()
  // Near enough that its display is drawn with all it says.
  app.scene.set({ x: 20, y: 600, scaleX: 1, scaleY: 1 })
  await app.images.ready()
  await rest(3000)
  return [[...panel.devices()].length, panel.pins.size, panel.lines.lineMap.size]
}

const press = (part: 'start' | 'stop') => {
  const drive = panel.device('VF')!
  const { x, y } = drive.record.taps![part]!
  drive.onPress!({ x: x + 1, y: y + 1 })?.()
}

let steps = 0
let runs = 0
let readings = 0
const count = () => {
  const drive = panel.device('VF') as unknown as { advance(now: number): void }
  const meter = panel.device('PV')!
  const { onCircuitSettled } = meter
  meter.onCircuitSettled = function () {
    readings++
    onCircuitSettled.call(this)
  }
  const { advance } = drive
  drive.advance = function (now) {
    steps++
    advance.call(this, now)
  }
  const { run } = panel.circuit
  panel.circuit.run = function (...args) {
    runs++
    return run.apply(this, args)
  }
}

/** What happens during these seconds: steps of the drive, readings of the meter, runs of the circuit. */
const watch = async (seconds: number) => {
  steps = runs = readings = 0
  await rest(1000 * seconds)
  await painted()
  return { steps, runs, readings }
}

const wireMeter = () => wireUp(panel, METER)

Object.assign(window, { bench: { open, press, count, watch, wireMeter } })
