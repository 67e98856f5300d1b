import type { SymbolType } from '#catalogue/symbols/index.ts'
import type { DeviceType, PowerKind } from '#catalogue/symbols/record.ts'
import type { TemplateId } from '#catalogue/symbols/templates.ts'
import type { Point } from '#view/schematic/model/scene-json.ts'
import { GRID, pinPlace, snapPoint } from '#view/schematic/model/symbol-shape.ts'
import type { Sheet } from '#view/schematic/runtime/sheet.ts'
import { bind } from './binding.ts'
import { placeSymbol } from './place-symbol.ts'

interface Template {
  devices: readonly DeviceType[]
  /** A source, or a kind of symbol with the number of its device, if it is part of one; then where its first terminal lies, in cells of the grid. */
  symbols: readonly (
    | readonly [PowerKind, column: number, row: number]
    | readonly [SymbolType, device: number | null, column: number, row: number]
  )[]
  /** Terminals of two symbols, all counted from 1. */
  lines: readonly (readonly [string, string])[]
}

/** Current comes from above, and goes to the neutral at the foot. */
const TEMPLATES: Record<TemplateId, Template> = {
  'contactor-demo': {
    devices: ['contactor', 'switch'],
    symbols: [
      ['L', 0, 0],
      ['switch', 1, 0, 3],
      ['coil', 0, 0, 10],
      ['N', 0, 17],
      ['L', 10, 0],
      ['contact_no', 0, 10, 3],
      ['lamp', null, 10, 10],
      ['N', 10, 17],
    ],
    lines: [
      ['1.1', '2.1'],
      ['2.2', '3.1'],
      ['3.2', '4.1'],
      ['5.1', '6.1'],
      ['6.2', '7.1'],
      ['7.2', '8.1'],
    ],
  },
  'self-hold': {
    devices: ['contactor', 'switch', 'switch'],
    symbols: [
      ['L', 0, 0],
      ['button_nc', 1, 0, 3],
      ['button_no', 2, 0, 10],
      ['contact_no', 0, 8, 10],
      ['coil', 0, 0, 17],
      ['N', 0, 24],
    ],
    lines: [
      ['1.1', '2.1'],
      ['2.2', '3.1'],
      ['3.1', '4.1'],
      ['3.2', '4.2'],
      ['3.2', '5.1'],
      ['5.2', '6.1'],
    ],
  },
  'fr-protect': {
    devices: ['switch', 'overload', 'contactor'],
    symbols: [
      ['L', 0, 0],
      ['switch', 0, 0, 3],
      ['thermal_relay_contact_nc', 1, 0, 10],
      ['coil', 2, 0, 17],
      ['N', 0, 24],
      ['thermal_relay', 1, 10, 10],
    ],
    lines: [
      ['1.1', '2.1'],
      ['2.2', '3.1'],
      ['3.2', '4.1'],
      ['4.2', '5.1'],
    ],
  },
  interlock: {
    devices: ['switch', 'contactor', 'contactor', 'switch'],
    symbols: [
      ['L', 0, 0],
      ['switch', 0, 0, 3],
      ['contact_nc', 2, 0, 10],
      ['coil', 1, 0, 17],
      ['N', 0, 24],
      ['L', 10, 0],
      ['switch', 3, 10, 3],
      ['contact_nc', 1, 10, 10],
      ['coil', 2, 10, 17],
      ['N', 10, 24],
    ],
    lines: [
      ['1.1', '2.1'],
      ['2.2', '3.1'],
      ['3.2', '4.1'],
      ['4.2', '5.1'],
      ['6.1', '7.1'],
      ['7.2', '8.1'],
      ['8.2', '9.1'],
      ['9.2', '10.1'],
    ],
  },
}

/** Empties the sheet and draws a ready-made circuit on it. */
export function drawTemplate(sheet: Sheet, id: TemplateId, point: Point) {
  if (!Object.hasOwn(TEMPLATES, id)) throw new Error(`未知模板: ${id}`)
  const { devices, symbols, lines } = TEMPLATES[id]
  const corner = snapPoint(point)
  sheet.clear()
  const made = devices.map((type) => sheet.deviceRegistry.createDevice(type))
  const placed = symbols.map((row) => {
    const [column, line] = row.slice(-2) as [number, number]
    const isSource = row.length === 3
    const symbol = placeSymbol(
      sheet,
      isSource ? 'power' : row[0],
      corner,
      isSource ? { originPower: row[0], rotation: row[0] === 'N' ? 180 : 0 } : {},
    )
    const pin = pinPlace(symbol, 0)!
    symbol.x += corner.x + column * GRID - pin.x
    symbol.y += corner.y + line * GRID - pin.y
    if (!isSource && row[1] !== null) bind(sheet, symbol, made[row[1]]!)
    return symbol
  })
  const pinAt = (place: string) => {
    const [symbol, pin] = place.split('.').map(Number) as [number, number]
    return placed[symbol - 1]!.pinIds[pin - 1]!
  }
  for (const [a, b] of lines) sheet.lineManager.createLine(pinAt(a), pinAt(b))
}
