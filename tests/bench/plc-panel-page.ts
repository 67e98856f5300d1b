// Runs inside the browser: a PLC that moves a slide, beside ten running motor starters.

import type { PlcEngineProgram } from '#plc/types.ts'
import { setKernelPlatform } from '#plc-runtime/kernel-platform.ts'
import type { RunningPlc } from '#plc-runtime/running-plc.ts'
import type { PlcDevice } from '#view/wiring/devices/plc/plc-device.ts'
import { painted } from './frames.ts'
import { buildStarters, deviceOf, openPanel, place, STARTERS, wireUp } from './starters.ts'

setKernelPlatform('android')
const { app, panel } = openPanel()

const x0 = { id: 'x', type: 'contact', op: 'NO', ref: { area: 'X', index: 0 } }
const constant = (value: number) => ({ kind: 'const', value })
/** Pulses for as long as its first input is on. */
const program = {
  version: '1.0',
  metadata: { name: '', description: '' },
  scanDefaultMs: 20,
  rungs: [
    {
      id: 'r',
      title: '',
      condition: x0,
      actions: [{ id: 'p', type: 'plsy', freq: constant(200), pulses: constant(0), output: { area: 'Y', index: 0 } }],
    },
  ],
} as unknown as PlcEngineProgram

/** The PLC's terminals by their numbers: 16 L, 17 N, 3 0V, 18 24V, 2 S/S, 4 X0, 44 +V0, 31 Y0. */
const WIRES = `L-A1.16 N-A1.17 A1.3-A1.2 A1.18-S1.1 S1.2-A1.4 A1.18-A1.44 A1.18-U1.12 A1.3-U1.11 A1.31-U1.6 A1.3-U1.5
U1.10-M1.1 U1.9-M1.2 U1.8-M1.3 U1.7-M1.4`

let scans = 0
const plc = () => panel.device('A1') as PlcDevice

const open = async () => {
  await buildStarters(panel)
  for (let starter = 0; starter < STARTERS; starter++) deviceOf(panel, starter, 'S2').onTap!({ x: 0, y: 0 })
  await place(panel, 'A1', 'Plc3umtSprite', { x: 0, y: -500 })
  await place(panel, 'S1', 'SpstSwitchSprite', { x: 400, y: -500 })
  await place(panel, 'U1', 'StepperDriverSprite', { x: 600, y: -500 })
  await place(panel, 'M1', 'StepperSlideSprite', { x: 900, y: -500 })
  await wireUp(panel, WIRES)
  plc().takeData({ extInfo: { program } })
  panel.circuit.run()
  app.scene.fit('page')
  const device = plc() as unknown as { plc: RunningPlc | null }
  while (!device.plc) await new Promise((resolve) => setTimeout(resolve, 20))
  const { scan } = device.plc
  device.plc.scan = function () {
    scans++
    return scan.call(this)
  }
  await painted()
  // Until its pictures are there and the motors have reached their speed.
  await new Promise((resolve) => setTimeout(resolve, 3000))
}

const rate = async () => {
  const [before, began] = [scans, performance.now()]
  await new Promise((resolve) => setTimeout(resolve, 4000))
  return (1000 * (scans - before)) / (performance.now() - began)
}

/** The time that one scan takes, with all that follows from it on the panel. */
const cost = () => {
  const device = plc() as unknown as { scan(): void }
  const times = Array.from({ length: 500 }, () => {
    const began = performance.now()
    device.scan()
    panel.circuit.run()
    return performance.now() - began
  })
  return times.sort((a, b) => a - b)[250]!
}

const tapSwitch = () => panel.device('S1')!.onTap!({ x: 0, y: 0 })
const watch = () => {
  panel.circuit.openDialog = () => {}
  plc().onTap(plc().record.taps!.monitor!)
}

Object.assign(window, { bench: { open, rate, cost, tapSwitch, watch } })
