/*
 * Checks tags, power kinds, timers, switches and the life of a device against the real registry
 * and models, without mocks. Tests that need a registry make their own. No state passes from one
 * test to the next, so their order doesn't matter.
 */
import { expect, test } from 'vitest'
import { createDeviceModel } from './device-model.ts'
import { DeviceRegistry } from './device-registry.ts'
import { hasPowerConflict, preferredPower } from './powers.ts'
import { bindingKeyOf, normalizeTag, SchemaTagInfer, toUpperTag } from './tags.ts'

test('tags are read as people write them', () => {
  // Spaces, dashes and underscores inside a tag go, full-width letters are folded, and text behind
  // it is cut off. With unknown letters the text stays: `x5 说明` gives `X5 说明` and no type.
  const cases: [string, string, string | undefined][] = [
    ['km1', 'KM1', 'contactor'],
    [' KM-2 ', 'KM2', 'contactor'],
    ['KM_3 自锁', 'KM3', 'contactor'],
    ['KM1.2', 'KM1', 'contactor'],
    ['ｋＭ１', 'KM1', 'contactor'],
    ['spdt2a', 'SPDT2A', 'spdt_switch'],
    ['KM', 'KM', 'contactor'],
    ['KM-Δ 三角形', 'KM△', 'contactor'],
    ['KM3△', 'KM3', 'contactor'],
    ['x5 说明', 'X5 说明', undefined],
    ['SL1', 'SL1', 'switch'],
    ['  ', '', undefined],
  ]
  for (const [text, tag, type] of cases) {
    expect(normalizeTag(text)).toBe(tag)
    expect(SchemaTagInfer(text)).toBe(type)
  }
  expect(bindingKeyOf('contactor', ' km1 自锁')).toBe('contactor:KM1')
})

test('the letters of a tag mean the same device, whatever kinds of symbol share them', () => {
  const devices = {
    KM: 'contactor',
    KA: 'relay',
    KT: 'timer',
    YV: 'solenoid_valve',
    FR: 'overload',
    QF: 'circuit_breaker',
    QS: 'isolation_switch',
    SB: 'switch',
    SA: 'switch',
    SL: 'switch',
    SQ: 'limit_switch',
    SPDT: 'spdt_switch',
  }
  const inferred = Object.keys(devices).map((letters) => [letters, SchemaTagInfer(`${letters}1`)])
  expect(Object.fromEntries(inferred)).toEqual(devices)
})

test('what is written behind a tag stays as it was typed', () => {
  const cases = [
    ['kt1 延时5s', 'KT1 延时5s'],
    ['kt1延时5s', 'KT1延时5s'],
    [' km-1 自锁 a', 'KM-1 自锁 a'],
    ['m1 5.5kW', 'M1 5.5kW'],
    ['m1(5.5kW)', 'M1(5.5kW)'],
    ['ｋｍ１ 主', 'KM1 主'],
    ['km△ 角接', 'KM△ 角接'],
    ['sb start', 'SB START'],
  ] as const
  for (const [typed, shown] of cases) {
    expect(toUpperTag(typed)).toBe(shown)
    // A second pass must change nothing.
    expect(toUpperTag(shown)).toBe(shown)
  }
})

test('one kind stands for a pin unless kinds conflict', () => {
  // Kinds from a current transformer step back behind N but win over PE. Of two such kinds the
  // first in sorted order is taken, here TA before TA_L2.
  expect(preferredPower(['TA_L1', 'PE'])).toBe('TA_L1')
  expect(preferredPower(['N', 'TA_L'])).toBe('N')
  expect(preferredPower(['TA_L2', 'TA'])).toBe('TA')
  expect(preferredPower(['L', 'N'])).toBeUndefined()
  expect(hasPowerConflict(['L1', 'TA_L1', 'L1'])).toBe(false)
  expect(hasPowerConflict(['N', 'PE'])).toBe(true)
})

test('timers switch their timed contacts at the right end of the count', () => {
  const registry = new DeviceRegistry()
  const on = registry.getController(registry.createDevice('timer').deviceId)!
  const off = registry.getController(registry.createDevice('off_delay_timer').deviceId)!
  // Reads the state afresh on each call, because the contacts object is replaced when the state is
  // set.
  const closed = () => [on, off].map(({ state }) => state.derivedContacts.timeDelayNoClosed)
  for (const timer of [on, off]) timer.setCoilEnergized(true)
  expect(closed()).toEqual([false, true])
  on.setTimerAction(true)
  for (const timer of [on, off]) timer.setCoilEnergized(false)
  // The same pair as before for another reason: the on-delay timer fell with its coil, the
  // off-delay timer still waits for `setTimerAction(false)`.
  expect(closed()).toEqual([false, true])
  off.setTimerAction(false)
  expect(closed()).toEqual([false, false])

  on.setCoilEnergized(true)
  on.setTimerAction(true)
  // Set before the coil goes off, or the timed contact would fall with it.
  on.setDebugPhase('coil_off_delay_hold')
  on.setCoilEnergized(false)
  expect(closed()[0]).toBe(true)
  // The coil change has cleared the phase, so export loses nothing that reading back can't fill
  // in.
  expect(createDeviceModel(on.export()).state).toEqual(on.state)
})

test('a device leaves with its last symbol and gives its number back', () => {
  const registry = new DeviceRegistry()
  const { deviceId } = registry.createDevice('contactor')
  expect(registry.createDevice('contactor').tagName).toBe('KM2')
  expect(() => registry.createDevice('contactor', 'km-2')).toThrow('编号 KM2 已存在')
  registry.bindSymbol(deviceId, 'a')
  registry.bindSymbol(deviceId, 'b')
  registry.unbindSymbol(deviceId, 'a')
  expect(registry.get(deviceId)?.members).toEqual(['b'])
  // Has to be fetched while the device is registered. It is the live record, so its `members` are
  // empty once the last symbol is unbound.
  const record = registry.get(deviceId)!
  registry.unbindSymbol(deviceId, 'b')
  expect(registry.get(deviceId)).toBeUndefined()
  expect(registry.getRecommendedTag('contactor')).toBe('KM1')
  expect(registry.restoreDevice(record)?.tagName).toBe('KM1')
})

test('a switch between two positions touches neither', () => {
  const registry = new DeviceRegistry()
  const model = registry.getController(registry.createDevice('switch').deviceId)!
  model.setManualState(true)
  model.setTransitionState('middle')
  expect(model.state.derivedContacts).toMatchObject({ switchClosed: false, noClosed: false, ncClosed: false })
  // `manualState` is true already; the change reported is the end of the middle position.
  expect(model.setManualState(true)).toBe(true)
  expect(model.setManualState(true)).toBe(false)
})
