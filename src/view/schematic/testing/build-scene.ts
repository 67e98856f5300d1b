import { SYMBOLS, type SymbolType } from '#catalogue/symbols/index.ts'
import type { DeviceType } from '#catalogue/symbols/record.ts'
import { createDefaultDeviceState } from '#view/schematic/model/device-state.ts'
import { isPowerKind } from '#view/schematic/model/powers.ts'
import { readSchemaScene } from '#view/schematic/model/read-scene.ts'
import type { DeviceRecord, LineRecord, SceneJson, SymbolJson } from '#view/schematic/model/scene-json.ts'
import { symbolPins } from '#view/schematic/model/symbol-shape.ts'
import { bindingKeyOf, SchemaTagInfer } from '#view/schematic/model/tags.ts'
import { placeOnSheet } from './sheet-places.ts'

/** What a symbol is, or that with fields of its own. */
type Part = Partial<SymbolJson> & { symbolType: SymbolType }
export type Parts = Record<string, SymbolType | Part>

const PITCH = { x: 224, y: 252 }
const COLUMNS = 10

/** "L1/L2/L3 - QF.1/2/3" is three rows. */
function spread(row: string): string[][] {
  const ends = row.split(' - ').map((end) => {
    const [first = '', ...others] = end.trim().split('/')
    const device = first.slice(0, first.lastIndexOf('.') + 1)
    return [first, ...others.map((other) => device + other)]
  })
  return ends[0]!.map((_, at) => ends.map((end) => end[at] ?? end[0]!))
}

/**
 * A schematic as one would read it aloud: the parts by name, then which terminals the wires join.
 *
 * A name begins with the tag; symbols of one tag share a device ("KM1", "KM1 main"). Terminals are counted from 1
 * ("KM1.2"); a source is its own terminal and needs no part ("L1", "N"; "L1 b" is another one).
 *
 * With a sheet the parts stand as on paper, see `placeOnSheet`; else in rows that are easy to touch.
 */
export function buildScene(parts: Parts, wires: string, sheet?: string): SceneJson {
  const devices = new Map<string, DeviceRecord>()
  const symbols = new Map<string, SymbolJson>()
  const add = (name: string, fields: Part) => {
    const { deviceType: own, deviceTypes } = SYMBOLS[fields.symbolType]
    const tagName = name.split(' ')[0]!
    const inferred = SchemaTagInfer(tagName)
    const placed = [...devices.values()].find((device) => device.tagName === tagName)?.deviceType
    const deviceType = own ?? [placed, inferred, deviceTypes?.[0]].find((type) => type && deviceTypes?.includes(type))
    const place = symbols.size
    const symbol: SymbolJson = {
      ...(fields as SymbolJson),
      id: name,
      tagName,
      displayTag: tagName,
      x: (place % COLUMNS) * PITCH.x,
      y: Math.floor(place / COLUMNS) * PITCH.y,
      pinIds: symbolPins(fields as SymbolJson).map((_, i) => `${name}.${i + 1}`),
    }
    if (deviceType) {
      symbol.deviceType = deviceType
      symbol.deviceId = deviceOf(deviceType, tagName)
    }
    symbols.set(name, symbol)
    return symbol
  }
  const deviceOf = (deviceType: DeviceType, tagName: string) => {
    const deviceId = bindingKeyOf(deviceType, tagName)
    const state = createDefaultDeviceState()
    if (!devices.has(deviceId))
      devices.set(deviceId, {
        deviceId,
        deviceType,
        tagName,
        bindingKey: deviceId,
        displayTag: tagName,
        state,
        members: [],
      })
    return deviceId
  }
  for (const [name, part] of Object.entries(parts)) add(name, typeof part === 'string' ? { symbolType: part } : part)

  const pinOf = (end: string) => {
    const originPower = end.split(' ')[0]!
    if (isPowerKind(originPower)) return (symbols.get(end) ?? add(end, { symbolType: 'power', originPower })).pinIds[0]!
    const pin = symbols.get(end.slice(0, end.lastIndexOf('.')))?.pinIds.find((id) => id === end)
    if (!pin) throw new Error(`no terminal ${end}`)
    return pin
  }
  const lines: LineRecord[] = []
  // Each row is a chain of terminals.
  for (const pins of wires.split('\n').flatMap(spread))
    pins.slice(1).forEach((end, i) => {
      lines.push({ id: `${pins[i]}-${end}`, startPinId: pinOf(pins[i]!), endPinId: pinOf(end) })
    })
  if (sheet) placeOnSheet(sheet, symbols, lines)
  return readSchemaScene(
    JSON.stringify({
      name: 'schem-frame',
      version: 1,
      devices: [...devices.values()],
      symbols: [...symbols.values()],
      lines,
    }),
  )
}
