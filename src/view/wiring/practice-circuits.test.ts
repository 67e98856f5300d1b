/*
 * Builds a named circuit on a test panel, works it with taps and waits, and compares the states
 * its devices show. Each test wires a panel of its own, so what a tap switches lasts through that
 * test and not into the next.
 */
import { expect, test } from 'vitest'
import { CIRCUITS } from './testing/practice-panels.ts'
import { testPanel } from './testing/test-panel.ts'

/** What beginners wire and the works square shows, each as its description says. */
function wired(name: keyof typeof CIRCUITS) {
  const { devices, wires } = CIRCUITS[name]
  // A wire such as 'A.1 B.2' splits into its two ends, and flatMap lays them in one flat list,
  // where ends pair up by position.
  return testPanel(devices).wire(...wires.flatMap((wire) => wire.split(' ')))
}

test('the starter holds itself until the red button', () => {
  const panel = wired('direct').tap('QF')
  expect(panel.tap('SB2').wait(500).states('KM1', 'M')).toEqual(['down', 'forward'])
  expect(panel.tap('SB1').wait(500).states('KM1', 'M')).toEqual(['up', 'stop'])
})

test('a motor turns either way, never both', () => {
  const panel = wired('reversing').tap('QF')
  const after = (...buttons: string[]) => {
    for (const button of buttons) panel.tap(button)
    return panel.wait(500).states('KM1', 'KM2', 'M')
  }
  expect(after('SB2')).toEqual(['down', 'up', 'forward'])
  // KM1 is still down from the tap before, so SB3 must change nothing here.
  expect(after('SB3')).toEqual(['down', 'up', 'forward'])
  expect(after('SB1', 'SB3')).toEqual(['up', 'down', 'reverse'])
})

test('a motor starts in star and goes on in delta', () => {
  const panel = wired('starDelta').tap('QF').tap('SB2')
  const after = (ms: number) => panel.wait(ms).states('KM1', 'KM2', 'KM3', 'M')
  // The waits add up: the changeover must fall between 4000 and 6000 ms.
  expect(after(4000)).toEqual(['down', 'up', 'down', 'forward'])
  expect(after(2000)).toEqual(['down', 'down', 'up', 'forward'])
})

test('a flat has light once its breakers and switches are on', () => {
  const panel = wired('flat')
  for (const name of ['QF', 'Q3', 'Q4', 'S1', 'S2']) panel.tap(name)
  expect(panel.wait(500).states('H1', 'H2')).toEqual(['on', 'on'])
  expect(panel.tap('Q4').wait(500).states('H1', 'H2')).toEqual(['on', 'off'])
})
