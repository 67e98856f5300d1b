import { expect, test } from 'vitest'
import { SYMBOLS } from './index.ts'
import { SchemaSymbolCatalogue } from './palette.ts'

test('the picker offers every kind once, and sources once for each supply', () => {
  const offered: string[] = SchemaSymbolCatalogue.map(({ type }) => type)
  // Old drawings have them.
  const kept = ['switch', 'double_no_button', 'double_nc_button', 'latching_button']
  expect(Object.keys(SYMBOLS).filter((type) => !offered.includes(type))).toEqual(kept)
  const sources = SchemaSymbolCatalogue.flatMap(({ type, originPower }) => (type === 'power' ? [originPower] : []))
  expect(new Set(sources).size).toBe(sources.length)
  expect(offered.filter((type, at) => type !== 'power' && offered.indexOf(type) !== at)).toEqual([])
})

const TAGGED_ALONE = `circuit_breaker_with_protection_1p circuit_breaker_with_protection_2p
  circuit_breaker_with_protection_3p circuit_breaker_with_protection_4p rcd_1pn rcd_2p rcd_3pn rcd_4p surge_protector
  motor_3phase star_delta_motor two_speed_motor lamp lamp_red lamp_green alarm bell buzzer receptacle current_transformer
  ammeter voltmeter single_phase_transformer three_phase_autotransformer switching_power_supply rectifier_bridge`
const PARTS_WITHOUT_TAG = `button_no button_nc switch_self_lock_no switch_self_lock_nc manual_button_no manual_button_nc
  manual_switch_self_lock_no manual_switch_self_lock_nc reset_button stop_switch_no stop_switch_nc rotary_switch_no
  rotary_switch_nc main_contact contact_no contact_nc on_delay_contact_no on_delay_contact_nc off_delay_contact_no
  off_delay_contact_nc thermal_relay thermal_relay_contact_no thermal_relay_contact_nc coil on_delay_time_coil
  off_delay_time_coil solenoid_valve_coil`

test('a symbol that is part of a device takes its tag; others that carry one ask for it', () => {
  const typesOf = (hasTag: boolean, hasDevice: boolean) =>
    SchemaSymbolCatalogue.filter(
      ({ requiresTag, requiresDevice }) => Boolean(requiresTag) === hasTag && requiresDevice === hasDevice,
    ).map(({ type }) => type)
  expect(typesOf(true, false)).toEqual(TAGGED_ALONE.split(/\s+/))
  expect(typesOf(false, true)).toEqual(PARTS_WITHOUT_TAG.split(/\s+/))
})

test('whatever asks for a tag or is part of a device offers the letters for it', () => {
  for (const { type, requiresTag, requiresDevice, defaultTagPrefix } of SchemaSymbolCatalogue)
    if (requiresTag || requiresDevice) expect(defaultTagPrefix, type).toMatch(/^[A-Z]/)
})

test('contacts and positions name pins that the symbol has', () => {
  for (const [type, { pins, contacts = [], positions = {} }] of Object.entries(SYMBOLS)) {
    const ends = [...contacts.map(({ from, to }) => [from, to]), ...Object.values(positions).flat()].flat()
    expect(
      ends.every((end) => end < pins.length),
      type,
    ).toBe(true)
  }
})

test('every state shows a picture', () => {
  for (const [type, { images = [], states = {} }] of Object.entries(SYMBOLS))
    for (const frame of Object.values(states).flat()) expect(images[frame], type).toBeDefined()
})
