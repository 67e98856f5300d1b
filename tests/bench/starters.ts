import { systemClock } from '#clock.ts'
import { CanvasApp } from '#view/canvas/index.ts'
import { createDevice, fetchLateDevices, isLate } from '#view/wiring/devices/index.ts'
import { PanelView } from '#view/wiring/drawing/panel-view.ts'
import { Panel } from '#view/wiring/panel.ts'
import { directRouter } from '#view/wiring/routing/direct-router.ts'
import { SOURCES } from '#view/wiring/wires/potentials.ts'

/** One motor starter: eleven devices, a hundred terminals. */
const STARTER = {
  X1: 'TerminalStripHorizontalSprite',
  Q: 'Air3PSwitchSprite',
  K1: 'AcContactorSprite',
  F: 'ThermalRelaySprite',
  M: 'ThreePhaseMotorSprite',
  X3: 'TerminalStripHorizontalSprite',
  K0: 'SafetyRelay1Sprite',
  S1: 'StopSwitchSprite',
  S2: 'SelfLockSwitchGreenSprite',
  H1: 'LampSprite',
  H2: 'LampSprite',
}

/**
 * Its wires, by device and number of the terminal. The stop button opens a channel of the safety relay, whose contact
 * lies before the start button; two lamps in series show that the motor runs.
 */
const WIRES = `
L1-X1.1 L2-X1.3 L3-X1.5 X1.2-Q.3 X1.4-Q.2 X1.6-Q.1 Q.4-K1.4 Q.5-K1.3 Q.6-K1.2 K1.5-F.3 K1.6-F.2 K1.7-F.1
F.4-M.3 F.5-M.2 F.6-M.1 L-X3.1 N-X3.3 X3.2-K0.1 X3.4-K0.13 K0.9-S1.1 S1.4-K0.10 K0.11-K0.12 K0.5-K0.6
X3.2-K0.2 K0.14-S2.2 S2.3-K1.9 K1.10-X3.4 X3.2-K1.12 K1.13-H1.1 H1.2-H2.1 H2.2-X3.4`
export const STARTERS = 10
const FIELD = { width: 1080, height: 400 }

/** An empty panel on the page's canvas. */
export function openPanel() {
  const app = new CanvasApp({ container: document.getElementById('canvas')!, view: { minScale: 0.1, maxScale: 4 } })
  const panel = new Panel({ router: directRouter(), clock: systemClock })
  new PanelView(app, panel)
  return { app, panel }
}

export const deviceOf = (panel: Panel, starter: number, name: string) => panel.device(`${starter}${name}`)!

/** Joins terminals, each named by its device and its number, or a supply. */
export async function wireUp(panel: Panel, wires: string, idOf = (name: string) => name) {
  const pin = (end: string) => {
    const [name = '', number] = end.split('.')
    return number ? panel.device(idOf(name))!.pins[Number(number) - 1]! : panel.pins.get(name)!
  }
  for (const wire of wires.trim().split(/\s+/)) {
    const [from = '', to = ''] = wire.split('-')
    await panel.lines.route(panel.lines.connect(pin(from), pin(to)))
  }
}

export async function place(panel: Panel, id: string, type: string, at: { x: number; y: number }) {
  if (isLate(type)) await fetchLateDevices()
  await panel.addDevice(createDevice({ type, ...at, saved: { id, ...at } })!)
}

/** Ten starters under power, waiting for their start buttons. */
export async function buildStarters(panel: Panel) {
  for (const [at, { code, marker }] of SOURCES.entries()) panel.addSource(code, { x: 60 * at, y: -80 }, marker)
  for (let starter = 0; starter < STARTERS; starter++) {
    const [left, top] = [(starter % 2) * FIELD.width, Math.floor(starter / 2) * FIELD.height]
    for (const [at, [name, type]] of Object.entries(STARTER).entries())
      await place(panel, `${starter}${name}`, type, { x: left + (at % 6) * 180, y: top + Math.floor(at / 6) * 200 })
    await wireUp(panel, WIRES, (name) => `${starter}${name}`)
  }
  for (let starter = 0; starter < STARTERS; starter++) deviceOf(panel, starter, 'Q').onTap!({ x: 0, y: 0 })
}
