/*
 * Tables of texts and expected results pin down how device addresses are read, written and shown.
 * Parsing leads to an area and a flat number, formatting leads back to text, and the family
 * parsers throw where the general one returns null.
 */
import { expect, test } from 'vitest'
import {
  formatBitAddressForDialect,
  formatOperandAddress,
  normalizeDialect,
  normalizeSymbolAddress,
  parseFxAddress,
  parseOperandAddress,
  parseSiemensAddress,
} from './address.ts'

/**
 * X counts in octal, so X17 is 15; V10.3 is bit 10 * 8 + 3 = 83, while VW100 keeps its number.
 */
const parsed: [text: unknown, area: string, index: number][] = [
  ['X17', 'X', 15],
  [' x10 ', 'X', 8],
  ['M10', 'M', 10],
  ['V10.3', 'V', 83],
  ['v2.7', 'V', 23],
  ['VW100', 'VW', 100],
]
test.each(parsed)('%s is %s number %i', (text, area, index) => {
  expect(parseOperandAddress(text)).toEqual({ area, index })
})

// Among them an 8 in an octal number, a bit above 7, digits between the letters, and values that
// aren't text.
test.each(['X18', 'V1.8', 'K4X0', '', '12', undefined, null, { ref: 'X0' }])('%s is no address', (text) => {
  expect(parseOperandAddress(text)).toBeNull()
  expect(() => parseFxAddress(text)).toThrow('非法 FX/汇川 设备地址: ')
  expect(() => parseSiemensAddress(text)).toThrow('非法西门子设备地址: ')
})

test('each family refuses the areas of the other', () => {
  expect(() => parseFxAddress('VW0')).toThrow('非法 FX/汇川 设备地址: VW0')
  expect(() => parseSiemensAddress('X0')).toThrow('非法西门子设备地址: X0')
  expect(parseSiemensAddress('smb67')).toEqual({ area: 'SMB', index: 67 })
})

// A number below zero or with a fraction is cut and raised to 0, so -2.5 gives M0.
test('addresses are written in the way of their area', () => {
  expect(formatOperandAddress('y', 8)).toBe('Y10')
  expect(formatOperandAddress('V', 83)).toBe('V10.3')
  expect(formatOperandAddress('M', -2.5)).toBe('M0')
})

/**
 * X8 isn't octal and stays unchanged. M8013 is looked up among the special bits first; split like
 * M13 it would be M1001.5.
 */
const shown: [dialect: string, text: string, display: string][] = [
  ['fx', 'X10', 'X010'],
  ['inovance-h', 'Y7', 'Y007'],
  ['fx', 'X8', 'X8'],
  ['fx', 'M13', 'M13'],
  ['siemens', 'M13', 'M1.5'],
  ['siemens', 'M8013', 'SM0.5'],
  ['siemens', 'q11', 'Q1.3'],
  ['siemens', 'V0.1', 'V0.1'],
  ['siemens', 'VW10', 'VW10'],
  ['other', 'X10', 'X10'],
]
test.each(shown)('%s shows %s as %s', (dialect, text, display) => {
  expect(formatBitAddressForDialect(dialect, text)).toBe(display)
})

/**
 * V bits keep their dot, the other bit areas become flat: Q0.7 is Q7.
 */
const symbols: [text: unknown, key: string][] = [
  [' q0.7 ', 'Q7'],
  ['SM1.0', 'SM8'],
  ['I0.8', 'I0.8'],
  ['v10.2', 'V10.2'],
  ['Ｉ０．３', 'I3'],
  [undefined, ''],
]
test.each(symbols)('the symbol table holds %s under %s', (text, key) => {
  expect(normalizeSymbolAddress(text)).toBe(key)
})

test('only the exact dialect names are read', () => {
  expect(['fx', ' siemens ', 'inovanceH', 'FX', 3].map(normalizeDialect)).toEqual([
    'fx',
    'siemens',
    'inovance-h',
    undefined,
    undefined,
  ])
})
