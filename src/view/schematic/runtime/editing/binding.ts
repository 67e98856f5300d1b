import { SYMBOLS, type SymbolType } from '#catalogue/symbols/index.ts'
import type { DeviceType } from '#catalogue/symbols/record.ts'
import type { DeviceRecord } from '#view/schematic/model/scene-json.ts'
import { normalizeTag, parseTag, SchemaTagInfer } from '#view/schematic/model/tags.ts'
import type { Sheet } from '#view/schematic/runtime/sheet.ts'
import { followDevice, type SchemaSymbol } from '#view/schematic/symbols/symbol.ts'

/** The kinds of device that a symbol may be part of. */
export const deviceTypesOf = (symbolType: SymbolType): readonly DeviceType[] => {
  const { deviceType, deviceTypes } = SYMBOLS[symbolType]
  return deviceType ? [deviceType] : (deviceTypes ?? [])
}

/** An auxiliary contact, which may be part of one device or another, or wait for its device. */
export const isContact = (symbolType: SymbolType) => ['no', 'nc'].includes(SYMBOLS[symbolType].role)

/**
 * Which kind of device a tag means for a symbol. None for a contact whose device isn't there yet. `otherwise`: the kind
 * that it is part of now.
 */
export function deviceTypeFor(
  { deviceRegistry }: Sheet,
  symbolType: SymbolType,
  tag: string,
  otherwise?: DeviceType,
): DeviceType | undefined {
  const types = deviceTypesOf(symbolType)
  if (types.length === 1) return types[0]
  const [device, another] = deviceRegistry.findByTagName(tag, types)
  if (another) throw new Error(`编号 ${device!.tagName} 同时命中了多个设备类型，请避免跨类型重名`)
  if (device) return device.deviceType
  const inferred = SchemaTagInfer(tag)
  if (inferred && types.includes(inferred)) return inferred
  if (isContact(symbolType)) return undefined
  if (otherwise && types.includes(otherwise)) return otherwise
  throw new Error('当前符号无法从编号判断设备类型，请使用 KM/KA/FR 前缀，或先创建对应设备')
}

/** Contacts and main contacts of a device are counted; of everything else it has one. */
function nextGroupIndex({ symbols, deviceRegistry }: Sheet, deviceId: string, symbolType: SymbolType): number {
  const { role } = SYMBOLS[symbolType]
  if (!['no', 'nc', 'main'].includes(role)) return 1
  const members = deviceRegistry.get(deviceId)?.members ?? []
  return members.filter((id) => SYMBOLS[symbols.get(id)!.symbolType].role === role).length + 1
}

/** Makes a symbol part of a device. Contacts that were waiting for it follow. */
export function bind(sheet: Sheet, symbol: SchemaSymbol, device: DeviceRecord, displayTag?: string) {
  if (symbol.deviceId !== device.deviceId) {
    unbind(sheet, symbol)
    symbol.groupIndex = nextGroupIndex(sheet, device.deviceId, symbol.symbolType)
  }
  followDevice(symbol, device, displayTag)
  sheet.deviceRegistry.bindSymbol(device.deviceId, symbol.id)
  for (const other of sheet.symbols.values()) {
    if (!isWaitingFor(sheet, other, device)) continue
    other.groupIndex = nextGroupIndex(sheet, device.deviceId, other.symbolType)
    followDevice(other, device)
    sheet.deviceRegistry.bindSymbol(device.deviceId, other.id)
  }
}

function unbind(sheet: Sheet, symbol: SchemaSymbol) {
  leaveDevice(sheet, symbol)
  followDevice(symbol, undefined)
}

/** A device that is left by its last symbol goes. */
export function leaveDevice(sheet: Sheet, { id, deviceId }: SchemaSymbol) {
  sheet.deviceRegistry.unbindSymbol(deviceId, id)
  sheet.restOutOfReach(deviceId)
}

/** A tag that two devices share binds nothing. */
function isWaitingFor({ deviceRegistry }: Sheet, symbol: SchemaSymbol, { deviceId, tagName }: DeviceRecord): boolean {
  const { symbolType } = symbol
  if (symbol.deviceId || !isContact(symbolType)) return false
  if (normalizeTag(symbol.tagName || symbol.displayTag) !== tagName) return false
  const meant = deviceRegistry.findByTagName(tagName, deviceTypesOf(symbolType))
  return meant.length === 1 && meant[0]!.deviceId === deviceId
}

/** Gives a symbol the tag of a device, which is made if there is none. A contact may wait for one. */
export function bindByTag(sheet: Sheet, symbol: SchemaSymbol, tag: string, deviceType: DeviceType | undefined) {
  const { tagName, displayTag } = parseTag(tag)
  if (deviceType) bind(sheet, symbol, sheet.deviceRegistry.resolveDevice(deviceType, tagName).device, displayTag)
  else {
    unbind(sheet, symbol)
    Object.assign(symbol, { tagName, displayTag })
  }
}
