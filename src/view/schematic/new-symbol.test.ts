/*
 * Adds a symbol kind to the shared `SYMBOLS` table while the tests run and checks that the page
 * and the checker treat it by its record alone. The hooks put the record in before the first test
 * and take it out after the last. Each test builds a scene from named parts and wires, then runs
 * it on a page or through `runCheckEngine`.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { SYMBOLS, type SymbolType } from '#catalogue/symbols/index.ts'
import { columns, type SymbolRecord } from '#catalogue/symbols/record.ts'
import { runCheckEngine } from './check/engine.ts'
import { openSheet } from './runtime/testing/test-page.ts'
import { buildScene, type Parts } from './testing/build-scene.ts'
import { TestSheet } from './testing/test-sheet.ts'

/** What somebody writes who adds a kind: nothing else in the house knows its name. */
const PRESSURE_SWITCH: SymbolRecord = {
  name: '压力开关(常闭)',
  role: 'switch',
  width: 56,
  height: 56,
  ...columns([28], 56, 'device.ncClosed'),
  label: { at: 'left' },
  deviceType: 'switch',
  states: { closed: 0, open: 1 },
  hand: 'toggle',
  senses: true,
}
const NEW = 'pressure_switch_nc' as SymbolType
/**
 * The same object under a wider type, not a copy: what is written here is seen wherever `SYMBOLS`
 * is read.
 */
const kinds: Record<string, SymbolRecord> = SYMBOLS
beforeAll(() => void Object.assign(kinds, { [NEW]: PRESSURE_SWITCH }))
afterAll(() => void delete kinds[NEW])

test('a new sensor clicks, and opens its contact', async () => {
  const page = await openSheet(buildScene({ SP1: NEW, HL1: 'lamp' }, 'L - SP1.1\nSP1.2 - HL1.1\nHL1.2 - N'))
  page.send('audio.set', { enabled: true }).heard('audio.request')
  expect(page.isOn('HL1')).toBe(true)
  page.tap('SP1')
  // The contact is the lamp's only way to L, so one tap that opens it puts the lamp out.
  expect(page.isOn('HL1')).toBe(false)
  expect(page.heard('audio.request').map(({ action, audioId }) => `${action} ${audioId}`)).toEqual(['stop ', 'play 4'])
})

test.for([
  ['toggle', 'switch_self_lock_nc'],
  ['momentary', 'button_nc'],
] as const)('to the checker a new sensor is none of its buttons (%s)', ([hand, button]) => {
  // Replaces the whole entry, so `PRESSURE_SWITCH` itself keeps its `toggle`.
  kinds[NEW] = { ...PRESSURE_SWITCH, hand }
  const words = (sensor: SymbolType) =>
    [
      // It starts the machine by itself.
      'L - SP1.1 - KM1 no.1 - SB2.1\nSP1.2 - KM1 no.2 - KM1.1',
      // When the stop button is pressed, the machine goes on until it opens.
      'L - SB1.1 - SP1.1\nSB1.2 - SB2.1 - KM1 no.1\nSP1.2 - KM1 run.1\nSB2.2 - KM1 no.2 - KM1 run.2 - KM1.1',
    ].map((wires) => {
      const parts: Parts = { SB1: 'button_nc', SB2: 'button_no', SP1: sensor, KM1: 'coil', 'KM1 no': 'contact_no' }
      const scene = buildScene({ ...parts, 'KM1 run': 'contact_no' }, `${wires}\nKM1.2 - N`)
      return runCheckEngine(new TestSheet(scene), ['coil']).map(({ title }) => title)
    })
  expect(words(NEW)).toEqual([[], []])
  // The counter-check: a real button must raise a finding in both circuits, or the empty lists
  // above would prove nothing.
  expect(words(button)).not.toContainEqual([])
})
