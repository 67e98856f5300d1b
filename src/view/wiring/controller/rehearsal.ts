import { ManualClock } from '#clock.ts'
import { createDevice } from '#view/wiring/devices/index.ts'
import { Panel } from '#view/wiring/panel.ts'
import { directRouter } from '#view/wiring/routing/direct-router.ts'
import { SOURCES } from '#view/wiring/wires/potentials.ts'

/** A motor behind its contactor, and two lamps in series: with them a run does most of what it ever does. */
const STARTER = {
  Q: 'Air3PSwitchSprite',
  K: 'AcContactorSprite',
  F: 'ThermalRelaySprite',
  M: 'ThreePhaseMotorSprite',
  S: 'SelfLockSwitchGreenSprite',
  H1: 'LampSprite',
  H2: 'LampSprite',
}
/**
 * What is wired, by device and number of the terminal, and then tapped. One thing after the other: a run that did all of it
 * for the first time would hold up a frame.
 */
const STORY = [
  ['L-S.2 S.3-K.9 K.10-N', 'Q S S'],
  ['L1-Q.3 L2-Q.2 L3-Q.1 Q.4-K.4 Q.5-K.3 Q.6-K.2 K.5-F.3 K.6-F.2 K.7-F.1 F.4-M.3 F.5-M.2 F.6-M.1', 'S S'],
  ['L-K.12 K.13-H1.1 H1.2-H2.1 H2.2-N', 'S S'],
] as const

/**
 * A browser takes three times as long for what it does for the first time. So a panel that nobody sees or hears starts and
 * stops a motor before a finger does. In steps, between which whoever has opened the page may want something.
 */
export function* rehearsal(): Generator<Panel, undefined> {
  const clock = new ManualClock()
  const panel = new Panel({ clock, router: directRouter() })
  const at = { x: 0, y: 0 }
  for (const { code, marker } of SOURCES) panel.addSource(code, at, marker)
  for (const [id, type] of Object.entries(STARTER)) {
    panel.insert(createDevice({ type, ...at, saved: { id, ...at } })!)
    yield panel
  }
  const pin = (end: string) => {
    const [name = '', number] = end.split('.')
    return number ? panel.device(name)!.pins[Number(number) - 1]! : panel.pins.get(name)!
  }
  // The first text that is measured takes as long as a run.
  panel.device('K')!.showMsg({ text: '吸合' })
  for (const [wires, taps] of STORY) {
    yield panel
    for (const wire of wires.split(' ')) {
      const [from = '', to = ''] = wire.split('-')
      panel.lines.connect(pin(from), pin(to))
    }
    for (const name of taps.split(' ')) {
      yield panel
      panel.device(name)!.onTap!(at)
      yield panel
      clock.advance(1)
    }
  }
  yield panel
  panel.destroy()
}
