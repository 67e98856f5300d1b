/*
 * Checks the sound of valves and the messages about earth terminals. Each case wires a fresh panel
 * and reads its states, clips or toasts, where neutral on an earth terminal counts as misplaced
 * and a phase as a leak.
 */
import { expect, test } from 'vitest'
import { testPanel } from '#view/wiring/testing/test-panel.ts'

test.each([
  ['SolenoidValveSprite', ['L', 'S1.1', 'S1.2', 'Y1.1', 'N', 'Y1.2']],
  ['SolenoidValve2Sprite', ['L', 'S1.1', 'S1.2', 'Y1.#4', 'N', 'Y1.#5']],
])('%s lets off air when it opens, not whenever the circuit runs', (type, wires) => {
  const panel = testPanel({ S1: 'SpstSwitchSprite', S2: 'SpstSwitchSprite', Y1: type }).wire(...wires)
  // S2 has no wires: its taps come while the valve is already open, and must not bring the sound
  // again. Clip 10 is the valve's, which keeps the clicks of the switches out of the count.
  panel.tap('S1').wait(100).tap('S2').wait(100).tap('S2')
  expect([panel.state('Y1'), panel.message('Y1')]).toEqual(['on', '通'])
  expect(panel.clicks.filter((clip) => clip === '10')).toHaveLength(1)
})

test.each([
  ['E', []],
  ['N', ['PE 接错了']],
  ['L', ['漏电']],
])('a socket with %s at its earth terminal', (supply, toasts) => {
  const panel = testPanel({ X1: 'Receptacle3Sprite' }).wire('N', 'X1.N', 'L', 'X1.L', supply, 'X1.PE')
  expect(panel.toasts).toEqual(toasts)
})

test.each([
  'ReceptacleSpdcSwitchSprite',
  'Surge3PProtectorSprite',
  'SwitchPowerSprite',
  'LimitSwitch2Sprite',
  'VibratingMotorSprite',
  'SolenoidValveSprite',
  'SolenoidValve2Sprite',
  'SolenoidWaterValveSprite',
])('%s tells what is wrong at its earth terminal', (type) => {
  const toasts = ['E', 'N', 'L2'].map((supply) => testPanel({ X1: type }).wire(supply, 'X1.PE').toasts)
  expect(toasts).toEqual([[], ['PE 接错了'], ['漏电']])
})

test('one leak among misplaced earth wires is what the user hears of', () => {
  const panel = testPanel({ X1: 'Receptacle3Sprite', Y1: 'SolenoidValve2Sprite' })
  // Neutral at X1.PE is merely misplaced, while Y1 has earth against L at its coil; the leak has
  // to be the last toast.
  expect(panel.wire('N', 'X1.PE', 'E', 'Y1.#1', 'N', 'Y1.#2', 'E', 'Y1.#4', 'L', 'Y1.#5').toasts.at(-1)).toBe('漏电')
})
