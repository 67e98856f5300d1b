/*
 * Plays thirty random moves on a panel of eight randomly picked devices, once for each seed from 1
 * to 100, and checks that the circuit has come to rest with no pin pending. It then deletes the
 * devices and checks that no new timer starts and nothing sounds. The choices come from the seeded
 * generator, so calling play with the same seed repeats a run.
 */
import { expect, test, vi } from 'vitest'
import { DEVICES } from '#catalogue/devices/index.ts'
import { seeded } from '#view/wiring/testing/seeded.ts'
import { testPanel } from '#view/wiring/testing/test-panel.ts'
import { POTENTIAL } from '#view/wiring/wires/potentials.ts'
import { createDevice } from './index.ts'

const TYPES = Object.keys(DEVICES).filter((type) => createDevice({ type, x: 0, y: 0 }))
const SUPPLIES = ['L', 'N', 'E', 'L1', 'L2', 'L3']
const NAMES = ['A', 'B', 'C', 'D', 'F', 'G', 'H', 'J']

/** Wires, taps and waits without a plan. */
function play(seed: number) {
  const random = seeded(seed)
  const pick = <Item>(items: readonly Item[]) => items[Math.floor(random() * items.length)]!
  const panel = testPanel(Object.fromEntries(NAMES.map((name) => [name, pick(TYPES)])))
  const ends = [...SUPPLIES, ...NAMES.flatMap((name) => panel.device(name).pins.map((_, at) => `${name}.#${at + 1}`))]
  for (let step = 0; step < 30; step++) {
    const move = random()
    const name = pick(NAMES)
    const [from, to] = [random() < 0.4 ? pick(SUPPLIES) : pick(ends), pick(ends)]
    // Two equal ends make no wire: the move then falls through to a tap, even below 0.6.
    if (move < 0.6 && from !== to) panel.wire(from, to)
    else if (move < 0.9) panel.tap(name, pick(Object.keys(panel.device(name).record.taps ?? { whole: 0 })))
    else panel.wait(3000)
  }
  return panel
}

test('whatever is wired and tapped, the panel comes to rest, and nothing of it goes on once it is deleted', () => {
  for (let seed = 1; seed <= 100; seed++) {
    const panel = play(seed)
    const { circuit, pins } = panel.panel
    expect(circuit.coordinator.isRunning(), `seed ${seed}`).toBe(false)
    expect([...pins.pinList].filter(({ pinType }) => pinType === POTENTIAL.pending)).toEqual([])

    for (const device of panel.panel.devices()) void panel.panel.removeDevice(device)
    panel.wait(100)
    // The spy is set only after 100 ms, so timers started by the removal itself don't count.
    const timer = vi.spyOn(panel.clock, 'after')
    panel.wait(20_000)
    expect([timer.mock.calls.length, panel.sounding], `deleted, seed ${seed}`).toEqual([0, []])
  }
})
