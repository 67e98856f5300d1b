import { SYMBOLS, type SymbolType } from '#catalogue/symbols/index.ts'
import { type CatalogueItem, catalogueItem } from '#catalogue/symbols/palette.ts'
import type { DeviceType } from '#catalogue/symbols/record.ts'
import { hasCoil } from '#view/schematic/model/device-state.ts'
import type { DeviceRecord } from '#view/schematic/model/scene-json.ts'
import { normalizeTag, SchemaTagInfer, toUpperTag } from '#view/schematic/model/tags.ts'
import { hasOwnTag } from '#view/schematic/runtime/selection-record.ts'
import type { Sheet } from '#view/schematic/runtime/sheet.ts'
import { isContact } from './binding.ts'

/** The letters of a tag that a symbol has for itself. */
export const ownTagPrefix = (symbolType: SymbolType): string =>
  symbolType === 'spst_switch' ? 'SPST' : (catalogueItem(symbolType)?.defaultTagPrefix ?? '')

/** A fuse is FU, the next one FU2: one more than the highest number in use, whatever is written behind that. */
export function nextOwnTag({ symbols }: Sheet, prefix: string): string {
  const letters = toUpperTag(prefix)
  const numbers = Array.from(symbols.values(), ({ tagName, displayTag }) => toUpperTag(tagName || displayTag))
    .filter((tag) => tag.startsWith(letters))
    .flatMap((tag) => /^\d*(?!\S)/.exec(tag.slice(letters.length)) ?? [])
    .map((number) => Number(number || 1))
  return numbers.length > 0 ? `${letters}${Math.max(...numbers) + 1}` : letters
}

/** The first number that neither a device has nor a symbol for itself: two breakers on a sheet are never both QF2. */
export function nextDeviceTag(
  { deviceRegistry, symbols }: Sheet,
  deviceType: DeviceType,
  prefix?: string,
  avoided: readonly string[] = [],
): string {
  const own = [...symbols.values()].filter(hasOwnTag).map(({ tagName }) => normalizeTag(tagName))
  return deviceRegistry.getRecommendedTag(deviceType, prefix, [...avoided, ...own])
}

/** Of these a device has one. */
const SINGLE = ['switch', 'coil', 'fr_control', 'main']
/** The first of them needs no number. One device may have a contact of either kind, each a symbol of its own. */
const NUMBERED_FROM_2 = ['spdt_switch', 'limit_switch', 'emergency_switch']

/**
 * The tag that a new symbol is offered. Contacts go with the device at hand: the selected one, else the one worked on
 * last. What a device has only once goes with one that lacks it, or begins a new one.
 */
export function suggestTag(sheet: Sheet, item: CatalogueItem, atHand: readonly (string | undefined)[]): string {
  const { type, requiresDevice, deviceType, allowedDeviceTypes, defaultTagPrefix: prefix, symbolRole } = item
  const { deviceRegistry, symbols } = sheet
  if (!requiresDevice) return prefix ? nextOwnTag(sheet, prefix) : ''
  const inferred = SchemaTagInfer(prefix)
  const types = deviceType ? [deviceType] : [...(allowedDeviceTypes ?? [])]
  if (inferred && types.includes(inferred)) types.sort((a, b) => Number(b === inferred) - Number(a === inferred))
  if (!types[0]) return ''

  const isPaired = NUMBERED_FROM_2.includes(deviceType ?? '')
  const lacks = ({ members }: DeviceRecord) =>
    !members.some((id) => {
      const { symbolType } = symbols.get(id)!
      return isPaired ? symbolType === type : SYMBOLS[symbolType].role === symbolRole
    })
  const latest = deviceRegistry.getAll().reverse()
  if (isContact(type) && !deviceType) {
    const allowed = latest.filter((device) => types.includes(device.deviceType))
    const withCoils = allowed.filter((device) => hasCoil(device.deviceType))
    const devices = withCoils.length > 0 ? withCoils : allowed
    const device = devices.find(({ deviceId }) => deviceId === atHand[0]) ?? devices.find(lacks) ?? devices[0]
    return device?.tagName ?? deviceRegistry.getRecommendedTag(types[0], prefix)
  }

  const fits = (device: DeviceRecord) =>
    types.includes(device.deviceType) &&
    !(prefix && inferred === device.deviceType && !device.tagName.startsWith(prefix))
  const context = atHand.map((id) => deviceRegistry.get(id)).find((device) => device && fits(device))
  const devices = [...(context ? [context] : []), ...latest.filter(fits)]
  const device = SINGLE.includes(symbolRole) ? devices.find(lacks) : devices[0]
  if (device) return device.tagName
  if (isPaired && prefix) return nextOwnTag(sheet, prefix)
  // A main contact KM1 would seem to belong to the coil of KA1.
  const relays = symbolRole === 'main' ? latest.filter(({ deviceType }) => deviceType === 'relay') : []
  const avoided = relays.map(({ tagName }) => tagName.replace(/^[A-Z]+/, prefix ?? ''))
  return nextDeviceTag(sheet, types[0], prefix, avoided)
}
