import { SYMBOLS } from '#catalogue/symbols/index.ts'
import type { LoadResult } from '#view/schematic/circuit/load-result.ts'
import type { PinManager, SchemPin } from '#view/schematic/model/pins.ts'
import type { DeviceRecord, SymbolJson } from '#view/schematic/model/scene-json.ts'
import { symbolPins } from '#view/schematic/model/symbol-shape.ts'
import { shapeFields } from './shapes.ts'

/** A placed symbol: its stored record, alive. Whoever changes it writes these fields; its picture follows. */
export interface SchemaSymbol extends SymbolJson {
  readonly pinList: readonly SchemPin[]
  /** What the last run made of it; null before the first one and for symbols that are no load. */
  loadResult: LoadResult | null
}

/** Builds a symbol of a record that has passed the gate, with its pins. */
export function createSchemaSymbol(record: SymbolJson, pins: PinManager): SchemaSymbol {
  const { role, tag } = SYMBOLS[record.symbolType]
  const symbol = { ...record, ...shapeFields(record), symbolRole: role, loadResult: null }
  if (tag && !symbol.tagName && !symbol.displayTag) symbol.tagName = tag
  symbol.tagName ||= symbol.displayTag
  symbol.displayTag ||= symbol.tagName
  symbol.groupIndex ||= 1
  const pinList = symbolPins(record).map(({ guideIgnore }, pinIndex) =>
    pins.createPin({
      id: record.pinIds[pinIndex],
      symbolId: record.id,
      pinIndex,
      originPower: role === 'origin' ? record.originPower : undefined,
      guideIgnore,
    }),
  )
  return { ...symbol, pinIds: pinList.map(({ id }) => id), pinList }
}

/** The stored form, its fields always in the same order. */
export function serializeSymbol(symbol: SchemaSymbol): SymbolJson {
  const { pinList: _, loadResult: __, ...record } = symbol
  const { id, symbolType, symbolRole, deviceType, deviceId, tagName, bindingKey, displayTag, ...afterTag } = record
  const { groupIndex, x, y, rotation = 0, pinIds, originPower, ...kindFields } = afterTag
  const binding = { deviceType, deviceId, tagName, bindingKey, displayTag, groupIndex }
  const fields = { id, symbolType, symbolRole, ...binding, x, y, rotation, pinIds, originPower, ...kindFields }
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as unknown as SymbolJson
}

/** Makes a symbol part of a device, or of none. Its own tag may say more than the device's: "KM1 自锁". */
export function followDevice(symbol: SchemaSymbol, device: DeviceRecord | undefined, displayTag?: string) {
  symbol.deviceType = device?.deviceType
  symbol.deviceId = device?.deviceId
  symbol.bindingKey = device?.bindingKey
  if (device) symbol.tagName = device.tagName
  symbol.displayTag = displayTag || symbol.displayTag || device?.tagName
}

/** The tag as it is written beside the symbol. */
export const displayTagOf = ({ displayTag, deviceId, tagName, originPower, symbolType }: SchemaSymbol): string =>
  displayTag || tagName || (deviceId ? '' : originPower || symbolType)

/** What the user calls it. */
export function displayNameOf(symbol: SchemaSymbol): string {
  const tag = displayTagOf(symbol)
  return tag && tag !== symbol.symbolType ? tag : SYMBOLS[symbol.symbolType].name
}
