import type { SymbolType } from '#catalogue/symbols/index.ts'
import type { DeviceType, PowerKind } from '#catalogue/symbols/record.ts'
import type { TemplateId } from '#catalogue/symbols/templates.ts'
import type { Point } from '#view/schematic/model/scene-json.ts'
import { snapPoint } from '#view/schematic/model/symbol-shape.ts'
import type { Sheet } from '#view/schematic/runtime/sheet.ts'
import { bind } from './binding.ts'
import { placeSymbol } from './place-symbol.ts'

interface Template {
  devices: readonly DeviceType[]
  /** A source, or a kind of symbol with the number of its device; then where it stands. */
  symbols: readonly (
    | readonly [PowerKind, x: number, y: number]
    | readonly [SymbolType, device: number, x: number, y: number]
  )[]
  /** Terminals of two symbols, all counted from 1. */
  lines: readonly (readonly [string, string])[]
}

const TEMPLATES: Record<TemplateId, Template> = {
  'contactor-demo': {
    devices: ['contactor', 'switch'],
    symbols: [
      ['L', 0, 0],
      ['switch', 1, 84, -6],
      ['coil', 0, 224, -6],
      ['N', 392, 0],
      ['L', 0, 112],
      ['contact_no', 0, 224, 106],
      ['N', 392, 112],
    ],
    lines: [
      ['1.1', '2.1'],
      ['2.2', '3.1'],
      ['3.2', '4.1'],
      ['5.1', '6.1'],
      ['6.2', '7.1'],
    ],
  },
  'self-hold': {
    devices: ['contactor', 'switch'],
    symbols: [
      ['L', 0, 28],
      ['switch', 1, 98, 0],
      ['contact_no', 0, 98, 98],
      ['coil', 0, 294, 48],
      ['N', 476, 28],
    ],
    lines: [
      ['1.1', '2.1'],
      ['1.1', '3.1'],
      ['2.2', '4.1'],
      ['3.2', '4.1'],
      ['4.2', '5.1'],
    ],
  },
  'fr-protect': {
    devices: ['switch', 'overload', 'contactor'],
    symbols: [
      ['L', 0, 0],
      ['switch', 0, 84, -6],
      ['thermal_relay_contact_nc', 1, 224, -6],
      ['coil', 2, 372, -6],
      ['N', 540, 0],
      ['thermal_relay', 1, 224, 112],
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
      ['switch', 0, 84, -6],
      ['contact_nc', 2, 224, -6],
      ['coil', 1, 386, -6],
      ['N', 556, 0],
      ['L', 0, 126],
      ['switch', 3, 84, 120],
      ['contact_nc', 1, 224, 120],
      ['coil', 2, 386, 120],
      ['N', 556, 126],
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
    const [x, y] = row.slice(-2) as [number, number]
    const at = { x: corner.x + x, y: corner.y + y }
    if (row.length === 3) return placeSymbol(sheet, 'power', at, { originPower: row[0] })
    const symbol = placeSymbol(sheet, row[0], at)
    bind(sheet, symbol, made[row[1]]!)
    return symbol
  })
  const pinAt = (place: string) => {
    const [symbol, pin] = place.split('.').map(Number) as [number, number]
    return placed[symbol - 1]!.pinIds[pin - 1]!
  }
  for (const [a, b] of lines) sheet.lineManager.createLine(pinAt(a), pinAt(b))
}
