import { SYMBOLS, type SymbolType } from '#catalogue/symbols/index.ts'
import { type CatalogueItem, catalogueItem } from '#catalogue/symbols/palette.ts'
import type { DeviceRecord } from '#view/schematic/model/scene-json.ts'
import { SchemaTagInfer, toUpperTag } from '#view/schematic/model/tags.ts'
import type { Sheet } from '#view/schematic/runtime/sheet.ts'

/** The letters of a tag that a symbol has for itself. */
export const ownTagPrefix = (symbolType: SymbolType): string =>
  symbolType === 'spst_switch' ? 'SPST' : (catalogueItem(symbolType)?.defaultTagPrefix ?? '')

/** A fuse is FU, the next one FU2: one more than the highest number in use. */
export function nextOwnTag({ symbols }: Sheet, prefix: string): string {
  const letters = toUpperTag(prefix)
  const numbers = Array.from(symbols.values(), ({ tagName, displayTag }) => toUpperTag(tagName || displayTag))
    .filter((tag) => tag.startsWith(letters) && /^\d*$/.test(tag.slice(letters.length)))
    .map((tag) => Number(tag.slice(letters.length) || 1))
  return numbers.length > 0 ? `${letters}${Math.max(...numbers) + 1}` : letters
}

/** Of these a device has one. */
const SINGLE = ['switch', 'coil', 'fr_control']
const PLAIN_PREFIX = ['spdt_switch', 'limit_switch', 'emergency_switch']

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

  const fits = (device: DeviceRecord) =>
    types.includes(device.deviceType) &&
    !(prefix && inferred === device.deviceType && !device.tagName.startsWith(prefix))
  const lacks = ({ members }: DeviceRecord) =>
    !members.some((id) => SYMBOLS[symbols.get(id)!.symbolType].role === symbolRole)
  const context = atHand.map((id) => deviceRegistry.get(id)).find((device) => device && fits(device))
  const devices = [...(context ? [context] : []), ...deviceRegistry.getAll().filter(fits).reverse()]
  const isSingle = SINGLE.includes(symbolRole)
  const device = isSingle ? devices.find(lacks) : devices[0]
  if (device) return device.tagName
  if (isSingle && prefix && (PLAIN_PREFIX.includes(type) || PLAIN_PREFIX.includes(deviceType ?? ''))) return prefix
  return deviceRegistry.getRecommendedTag(types[0], prefix)
}
