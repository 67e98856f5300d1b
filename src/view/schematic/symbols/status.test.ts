/*
 * Checks the state a symbol is drawn in together with the word written for it. `look` builds a
 * scene of one part, brings its device into the wanted condition through the registry's
 * controller, and returns the pair of `shownState` and the text of `statusOf`. The colour is left
 * to the last test, which compares two motors.
 */
import { expect, test } from 'vitest'
import type { SymbolType } from '#catalogue/symbols/index.ts'
import { DeviceRegistry } from '#view/schematic/model/device-registry.ts'
import type { DeviceState } from '#view/schematic/model/device-state.ts'
import { PinManager } from '#view/schematic/model/pins.ts'
import type { SymbolJson } from '#view/schematic/model/scene-json.ts'
import { buildScene } from '#view/schematic/testing/build-scene.ts'
import { shownState, statusOf } from './status.ts'
import { createSchemaSymbol } from './symbol.ts'

type Fields = Partial<SymbolJson> & { symbolType: SymbolType }

function look(fields: Fields | SymbolType, state: Partial<DeviceState> & { bound?: false } = {}) {
  const part = typeof fields === 'string' ? { symbolType: fields } : fields
  const { devices, symbols } = buildScene({ KM1: part }, '')
  const registry = new DeviceRegistry()
  registry.import(devices)
  const symbol = createSchemaSymbol(symbols[0]!, new PinManager())
  // Without a `deviceId` the registry is asked for no device, so the setters below are skipped and
  // both results must come from the symbol itself.
  if (state.bound === false) delete symbol.deviceId
  const model = registry.getController(symbol.deviceId)
  if (state.manualState) model?.setManualState(true)
  if (state.coilEnergized) model?.setCoilEnergized(true)
  if (state.transitionState) model?.setTransitionState(state.transitionState)
  return [shownState(symbol, registry.getState(symbol.deviceId)), statusOf(symbol, registry).text]
}

/**
 * `look` is called while this table is built, before the first test runs, so each row already
 * holds its result. In the row with 'middle' the hand has set `manualState`, which is why the
 * contact reads closed although none conducts at that moment. The row with `positionCount: 2` has
 * no position with all contacts open, so its position 0 is called 1; its state is an empty string.
 */
const cases: [string, string[], [string, string]][] = [
  ['a stop button conducts until it is pressed', look('button_nc'), ['closed', '释放·闭合']],
  ['and opens then', look('button_nc', { manualState: true }), ['open', '按下·断开']],
  [
    'a contact on its way is seen where the hand has put it',
    look('contact_no', { manualState: true, transitionState: 'middle' }),
    ['closed', '闭合'],
  ],
  ['a contact of no device is open', look('contact_nc', { bound: false }), ['open', '断开']],
  ['a timed one waits for its device', look('on_delay_contact_nc', { bound: false }), ['closed', '待绑定']],
  ['a breaker too', look('circuit_breaker_2p', { bound: false }), ['off', '待绑定']],
  [
    'a contactor held by hand and coil says both',
    look('main_contact', { manualState: true, coilEnergized: true }),
    ['on', '吸合·手动按下'],
  ],
  ['a stored true is the second position', look({ symbolType: 'rcd_2p', switchState: true }), ['on', '闭合']],
  ['a change-over switch names its position', look('change_over_switch_b'), ['state0', '状态0']],
  [
    'positions count from 1 where none is off',
    look({
      symbolType: 'configurable_change_over_switch',
      switchConfig: {
        positionCount: 2,
        sectionCount: 1,
        contacts: [
          [true, false],
          [false, true],
        ],
      },
    }),
    ['', '档位 1'],
  ],
  ['a hold switch is thrown', look('switch', { manualState: true }), ['closed', '合闸']],
]
for (const [name, seen, wanted] of cases) test(name, () => expect(seen).toEqual(wanted))

test('a missing phase stands out from a motor at rest', () => {
  const motor = createSchemaSymbol(buildScene({ M1: 'motor_3phase' }, '').symbols[0]!, new PinManager())
  // Both motors stand still and are grounded, so only the text can part them: '停机' gets the idle
  // colour, other words at rest the fault colour. The registry may stay empty, since a motor's
  // status is settled by its load result.
  const colourOf = (state: string, text: string) => {
    const loadResult = { motorState: { state, text, running: false }, grounded: true }
    return statusOf({ ...motor, loadResult }, new DeviceRegistry()).colour
  }
  expect(colourOf('loss', '缺相')).not.toBe(colourOf('stop', '停机'))
})
