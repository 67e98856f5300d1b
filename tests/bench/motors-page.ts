// Runs inside the browser: ten motors on the mains, each behind a switch of its own. Some wires lie over a fan.

import { SOURCES } from '#view/wiring/wires/potentials.ts'
import { frames } from './frames.ts'
import { openPanel, place, wireUp } from './starters.ts'

const { app, panel } = openPanel()

const MOTORS = 10

/** Two columns, as on a phone that shows all of them. */
const open = async () => {
  for (const [at, { code, marker }] of SOURCES.entries()) panel.addSource(code, { x: 60 * at, y: -80 }, marker)
  for (let at = 0; at < MOTORS; at++) {
    const [x, y] = [(at % 2) * 340, Math.floor(at / 2) * 170]
    await place(panel, `Q${at}`, 'Air3PSwitchSprite', { x, y })
    await place(panel, `M${at}`, 'ThreePhaseMotorSprite', { x: x + 150, y })
    await wireUp(panel, `L1-Q${at}.1 L2-Q${at}.2 L3-Q${at}.3 Q${at}.4-M${at}.1 Q${at}.5-M${at}.2 Q${at}.6-M${at}.3`)
  }
  panel.circuit.run()
  app.scene.fit('page')
  await app.images.ready()
}

/** A motor or two in sight, large enough to read what is on them. */
const near = () => void app.scene.set({ x: -150, y: 60, scaleX: 1.5, scaleY: 1.5 })
const far = () => app.scene.fit('page')

/** Switches a motor on or off. */
const tap = (motor: number) => void panel.device(`Q${motor}`)!.onTap!({ x: 0, y: 0 })

const rest = () => frames(() => {})

Object.assign(window, { bench: { open, near, far, tap, rest } })
