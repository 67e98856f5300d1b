import { expect, test } from 'vitest'
import { SYMBOLS } from './index.ts'
import { SchemaSymbolCatalogue, SchemaSymbolPalette } from './palette.ts'

test('the picker offers every kind once, and sources once for each supply', () => {
  expect(SchemaSymbolPalette.map(({ items }) => items.length)).toEqual([27, 7, 26, 4, 10, 5, 4, 7, 7])
  expect(Object.keys(SYMBOLS)).toHaveLength(96)
  const count = (has: (item: (typeof SchemaSymbolCatalogue)[number]) => unknown) =>
    SchemaSymbolCatalogue.filter((item) => has(item)).length
  expect(count((item) => item.requiresDevice)).toBe(40)
  expect(count((item) => item.requiresTag)).toBe(39)
  expect(count((item) => item.requiresTag && !item.requiresDevice)).toBe(26)
  expect(count((item) => item.defaultTagPrefix)).toBe(80)
  expect(count((item) => item.originPower)).toBe(7)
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
