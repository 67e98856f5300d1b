import { dialectProfile } from './dialects.ts'
import type { DeviceRef, Dialect } from './types.ts'

const V_BIT = /^V(\d+)\.([0-7])$/i
const LETTERS_DIGITS = /^([A-Z]+)(\d+)$/i
const SIEMENS_ADDRESS = /^(SM[BWD]?|[IQMVS][BWD]|[IQMSTC])(\d+)$/i
const FX_AREAS = new Set(['X', 'Y', 'M', 'D', 'T', 'C', 'B', 'S', 'R', 'W'])

/** X and Y are numbered in octal, as on the device's terminals. */
const OCTAL_AREAS = new Set(['X', 'Y', 'x', 'y'])
export const isOctalArea = (area: string) => OCTAL_AREAS.has(area)

/** Stored programs are read as they come: what isn't a text reads as an empty one. */
const asText = (value: unknown) => (typeof value === 'string' ? value.trim() : '')

function parseVBit(text: string): DeviceRef | null {
  const match = V_BIT.exec(text)
  return match && { area: 'V', index: Number(match[1]) * 8 + Number(match[2]) }
}

export function parseOperandAddress(text: unknown): DeviceRef | null {
  const trimmed = asText(text)
  const match = LETTERS_DIGITS.exec(trimmed)
  if (!match) return parseVBit(trimmed)
  const area = match[1]!.toUpperCase()
  const digits = match[2]!
  if (!isOctalArea(area)) return { area, index: Number(digits) }
  return digits.includes('8') || digits.includes('9') ? null : { area, index: Number.parseInt(digits, 8) }
}

export function formatOperandAddress(area: string, index: number): string {
  const name = area.toUpperCase()
  const number = Math.max(0, Math.trunc(index) || 0)
  if (name === 'V') return `V${Math.floor(number / 8)}.${number % 8}`
  return name + number.toString(isOctalArea(name) ? 8 : 10)
}

export function parseFxAddress(text: unknown): DeviceRef {
  const ref = parseOperandAddress(text)
  if (!ref || !FX_AREAS.has(ref.area)) throw new Error(`非法 FX/汇川 设备地址: ${asText(text)}`)
  return ref
}
/** Whatever a stored program has in place of a device becomes a text that no parser takes for one. */
const isDevice = (ref: unknown): ref is DeviceRef =>
  typeof ref === 'object' && ref !== null && typeof (ref as DeviceRef).area === 'string'

export const formatFxAddress = (ref: DeviceRef) =>
  isDevice(ref) ? formatOperandAddress(ref.area, ref.index) : asText(ref)

export function parseSiemensAddress(text: unknown): DeviceRef {
  const trimmed = asText(text)
  const match = SIEMENS_ADDRESS.exec(trimmed)
  const ref = match ? { area: match[1]!.toUpperCase(), index: Number(match[2]) } : parseVBit(trimmed)
  if (!ref) throw new Error(`非法西门子设备地址: ${trimmed}`)
  return ref
}
export function formatSiemensAddress(ref: DeviceRef): string {
  if (!isDevice(ref)) return asText(ref)
  return ref.area === 'V' ? formatOperandAddress('V', ref.index) : `${ref.area}${ref.index}`
}

/** The kernel's special relays under their Siemens names, for programs that were written with the FX ones. */
const SIEMENS_SPECIAL_BITS = new Map([
  ['M8000', 'SM0.0'],
  ['M8002', 'SM0.1'],
  ['M8014', 'SM0.4'],
  ['M8013', 'SM0.5'],
])

/** An address as people read it on the device: X010 in the FX family, I1.3 in Siemens. */
export function formatBitAddressForDialect(dialect: string, text: string): string {
  if (dialect === 'siemens') {
    const special = SIEMENS_SPECIAL_BITS.get(text)
    if (special) return special
    const match = /^(SM|[IQMS])(\d+)$/i.exec(text)
    return match ? `${match[1]!.toUpperCase()}${Math.floor(Number(match[2]) / 8)}.${Number(match[2]) % 8}` : text
  }
  if (dialect !== 'fx' && dialect !== 'inovance-h') return text
  const ref = parseOperandAddress(text)
  return ref && isOctalArea(ref.area) ? ref.area + ref.index.toString(8).padStart(3, '0') : text
}

/** An address as elements and symbol table store it: I1.3 is I11, X010 is X10. What is no address stays, in capitals. */
export function normalizeSymbolAddress(value: unknown): string {
  // Chinese keyboards also write wide letters and digits.
  const text = asText(value).normalize('NFKC').toUpperCase()
  const match = /^([A-Z]+)0*(\d{1,9})(?:\.([0-7]))?$/.exec(text)
  if (!match) return text
  const [, area, number, bit] = match
  if (bit === undefined) return `${area}${number}`
  if (area === 'V') return `V${number}.${bit}`
  return /^(SM|[IQMS])$/.test(area!) ? `${area}${Number(number) * 8 + Number(bit)}` : text
}

/** What someone typed, as it is stored; nothing when the dialect has no such address. */
export function readTypedAddress(dialect: string, text: string): string | undefined {
  const ref = normalizeSymbolAddress(text.replace(/\s/g, ''))
  return dialectProfile(dialect).deviceRefPattern.test(ref) && parseOperandAddress(ref) ? ref : undefined
}

export function normalizeDialect(value: unknown): Dialect | undefined {
  const text = asText(value)
  if (text === 'inovanceH') return 'inovance-h'
  return text === 'fx' || text === 'siemens' || text === 'inovance-h' ? text : undefined
}
