/*
 * Checks with a voltmeter what several drives show at their direct-current link and at mains
 * terminals that lack a phase. The first test feeds and cuts off each drive once for every
 * reference point, the second leaves out one phase at a time on a fresh panel.
 */
import { expect, test } from 'vitest'
import { testPanel } from '#view/wiring/testing/test-panel.ts'

test.each([
  ['V20Sprite', 'L1 L2 L3', 'DC+', { 'VF.DC-': 'v380', 'VF.DC+': 'v0' }],
  ['MD200Sprite', 'R S T', '(+)', { 'VF.BR': 'v0' }],
  ['ACS510Sprite', '#28 #29 #30', 'BRK+', { 'VF.BRK-': 'v0' }],
  ['VFDSprite', 'U1 V1 W1', 'BRK+', { 'VF.BRK-': 'v0' }],
])('%s: a voltmeter finds its direct-current link live as long as it is fed', (type, mains, plus, others) => {
  const panel = testPanel({ VF: type, PV: 'VoltmeterSprite', X: 'DinRailTerminalGraySprite' })
  const supply = mains.split(' ').map((name, at) => [`L${at + 1}`, `VF.${name}`] as const)
  panel.wire(`VF.${plus}`, 'X.1', 'X.2', 'PV.#1')
  // Each entry is the meter's other end with its expected reading: v220 against earth and neutral,
  // v0 between terminals of equal potential.
  for (const [end, reading] of Object.entries({ E: 'v220', N: 'v220', ...others })) {
    panel.wire(end, 'PV.#2')
    for (const wire of supply) panel.wire(...wire)
    expect(panel.wait(1500).state('PV'), end).toBe(reading)
    for (const wire of supply) panel.unwire(...wire)
    expect(panel.wait(1500).state('PV')).toBe('v0')
    panel.unwire(end, 'PV.#2')
  }
  expect(panel.toasts).toEqual([])
})

test.each([
  ['V20Sprite', 'L1 L2 L3'],
  ['MS300Sprite', 'R/L1 S/L2 T/L3'],
  ['MD200Sprite', 'R S T'],
  ['ACS510Sprite', '#28 #29 #30'],
  ['VFDSprite', 'U1 V1 W1'],
])('%s: a voltmeter finds the phase that it lacks dead', (type, mains) => {
  for (const [lost, terminal] of mains.split(' ').entries()) {
    const panel = testPanel({ VF: type, PV: 'VoltmeterSprite' }).wire('N', 'PV.1', `VF.${terminal}`, 'PV.2')
    // Connects the other two phases, so a reading would have to come through the drive.
    for (const [at, other] of mains.split(' ').entries()) if (at !== lost) panel.wire(`L${at + 1}`, `VF.${other}`)
    expect(panel.wait(1500).state('PV'), terminal).toBe('v0')
  }
})
