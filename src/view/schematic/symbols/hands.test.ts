/*
 * Checks what a press, a release or a tap does to a symbol that stands alone in its scene. `place`
 * loads the scene's devices into a registry, makes the symbol and returns it with a bench whose
 * `runOpen` notes whether the normally closed contact was open in mid-move. Buttons and the
 * thermal relay are then read from the device state, switches with several positions from the
 * serialized symbol.
 */
import { expect, test } from 'vitest'
import type { SymbolType } from '#catalogue/symbols/index.ts'
import { DeviceRegistry } from '#view/schematic/model/device-registry.ts'
import { PinManager } from '#view/schematic/model/pins.ts'
import { buildScene } from '#view/schematic/testing/build-scene.ts'
import { press, release, trigger } from './hands.ts'
import { createSchemaSymbol, serializeSymbol } from './symbol.ts'

function place(symbolType: SymbolType, tag: string) {
  const { devices, symbols } = buildScene({ [tag]: { symbolType } }, '')
  const deviceRegistry = new DeviceRegistry()
  deviceRegistry.import(devices)
  const symbol = createSchemaSymbol(symbols[0]!, new PinManager())
  const state = () => deviceRegistry.getState(symbol.deviceId)!
  const open: boolean[] = []
  return {
    symbol,
    state,
    open,
    bench: { deviceRegistry, runOpen: () => open.push(!state()?.derivedContacts.ncClosed) },
  }
}

test('a button breaks before it makes, and follows the finger', () => {
  const { symbol, state, open, bench } = place('button_nc', 'SB1')
  expect(press(symbol, bench)).toBe(true)
  expect(state()).toMatchObject({ manualState: true, transitionState: null })
  expect(press(symbol, bench)).toBe(false)
  expect(trigger(symbol, bench)).toBe(false)
  expect(release(symbol, bench)).toBe(true)
  expect(state().manualState).toBe(false)
  // One entry for each move that took place, here the press and the release. The second press and
  // the tap were refused before `runOpen` could be called.
  expect(open).toEqual([true, true])
})

test('a tap trips a thermal relay, the next one resets it', () => {
  const { symbol, state, bench } = place('thermal_relay', 'FR1')
  const seen = [1, 2].map(() => trigger(symbol, bench) && state().derivedContacts.frNcClosed)
  expect(seen).toEqual([false, true])
})

/**
 * The positions after each tap, the starting one left out. The first switch needs five taps to
 * show that the sides alternate.
 */
const turns: [SymbolType, string[]][] = [
  ['change_over_switch_a', ['left', 'state0', 'right', 'state0', 'left']],
  ['change_over_switch_b', ['state1', 'state2', 'state3', 'state0']],
  ['three_pos_rotary_switch', ['middle', 'right', 'middle', 'left']],
  ['cross_rotary_switch', ['straight', 'cross']],
  ['rcd_2p', ['on', 'off']],
]
for (const [symbolType, positions] of turns)
  test(`${symbolType} goes on with each tap`, () => {
    const { symbol, bench } = place(symbolType, 'X1')
    // A refused tap would put `false` into the list and so fail the comparison.
    const seen = positions.map(() => trigger(symbol, bench) && serializeSymbol(symbol).switchState)
    expect(seen).toEqual(positions)
  })
