/*
 * Checks rules across the whole catalogue that the record types cannot express, such as indices
 * that must stay within a list. Most loops pass the type as the assertion message, so a failure
 * names the symbol at fault.
 */
import { expect, test } from 'vitest'
import { SYMBOLS } from './index.ts'
import { SchemaSymbolCatalogue } from './palette.ts'
import type { SymbolRecord } from './record.ts'

test('the picker offers every kind once, and sources once for each supply', () => {
  const offered: string[] = SchemaSymbolCatalogue.map(({ type }) => type)
  // Old drawings have them.
  const kept = ['switch', 'double_no_button', 'double_nc_button', 'latching_button']
  // toEqual compares order too, so `kept` must follow the key order of SYMBOLS. A new kind without
  // a picker entry fails here until it is listed.
  expect(Object.keys(SYMBOLS).filter((type) => !offered.includes(type))).toEqual(kept)
  const sources = SchemaSymbolCatalogue.flatMap(({ type, originPower }) => (type === 'power' ? [originPower] : []))
  expect(new Set(sources).size).toBe(sources.length)
  // indexOf finds the first place of a type, so this keeps only second and later occurrences.
  expect(offered.filter((type, at) => type !== 'power' && offered.indexOf(type) !== at)).toEqual([])
})

/** Schematics often show these without a tag. */
const MAY_GO_UNNAMED = /^(fuse|diode|resistor|spst_switch)|rotary_switch|change_over_switch/

test('switches, contacts and coils take the tag of their device; what else shows a tag asks for it', () => {
  for (const { type, symbolRole, requiresDevice, requiresTag } of SchemaSymbolCatalogue) {
    const { label }: SymbolRecord = SYMBOLS[type]
    // These roles stand alone; any other role marks a part that must name its device or devices.
    const isPart = !['origin', 'motor', 'lamp', 'other'].includes(symbolRole)
    expect(requiresDevice, type).toBe(isPart)
    if (!isPart) expect(Boolean(requiresTag), type).toBe(Boolean(label) && !MAY_GO_UNNAMED.test(type))
  }
})

test('whatever asks for a tag or is part of a device offers the letters for it', () => {
  for (const { type, requiresTag, requiresDevice, defaultTagPrefix } of SchemaSymbolCatalogue)
    if (requiresTag || requiresDevice) expect(defaultTagPrefix, type).toMatch(/^[A-Z]/)
})

test('contacts and positions name pins that the symbol has', () => {
  for (const [type, { pins, contacts = [], positions = {} }] of Object.entries(SYMBOLS)) {
    // Flattens contact ends and position pairs into one list of pin indices: contact 0 to 1 and
    // position [[2, 3]] give [0, 1, 2, 3].
    const ends = [...contacts.map(({ from, to }) => [from, to]), ...Object.values(positions).flat()].flat()
    expect(
      ends.every((end) => end < pins.length),
      type,
    ).toBe(true)
  }
})

test('every state shows a picture', () => {
  // flat() lets a single frame and a sequence be checked alike. With two pictures, a state of 2
  // finds undefined and fails; kinds without states pass.
  for (const [type, { images = [], states = {} }] of Object.entries(SYMBOLS))
    for (const frame of Object.values(states).flat()) expect(images[frame], type).toBeDefined()
})
