import { expect, test } from 'vitest'
import { testPanel } from '#view/wiring/testing/test-panel.ts'

test.each([
  ['SolenoidValveSprite', ['L', 'S1.1', 'S1.2', 'Y1.1', 'N', 'Y1.2']],
  ['SolenoidValve2Sprite', ['L', 'S1.1', 'S1.2', 'Y1.#4', 'N', 'Y1.#5']],
])('%s lets off air when it opens, not whenever the circuit runs', (type, wires) => {
  const panel = testPanel({ S1: 'SpstSwitchSprite', S2: 'SpstSwitchSprite', Y1: type }).wire(...wires)
  panel.tap('S1').wait(100).tap('S2').wait(100).tap('S2')
  expect([panel.state('Y1'), panel.message('Y1')]).toEqual(['on', '通'])
  expect(panel.clicks.filter((clip) => clip === '10')).toHaveLength(1)
})
