import { SYMBOLS } from '#catalogue/symbols/index.ts'
import type { SymbolPin } from '#catalogue/symbols/record.ts'
import { EARTH_SOURCE_PIN } from '#catalogue/symbols/sources.ts'
import type { Point, SymbolJson } from './scene-json.ts'
import { normalizeChangeOverSwitchConfig } from './switch-config.ts'

/** Symbols snap to it, lines run on it. */
export const GRID = 14

/** To the nearest grid line, halves upward. */
export const snap = (value: number) => Math.round(value / GRID) * GRID || 0
export const snapPoint = ({ x, y }: Point): Point => ({ x: snap(x), y: snap(y) })

type Shaped = Pick<SymbolJson, 'symbolType' | 'originPower' | 'switchConfig' | 'width' | 'height' | 'lineLength'>

const ROW_PITCH = 42
export const POSITION_PITCH = 28
const MARGIN = 28

export const isFreeLine = ({ symbolType }: Pick<SymbolJson, 'symbolType'>) =>
  symbolType === 'dashed_line' || symbolType === 'solid_line'

/** The box of a symbol before it is turned. Drawing aids, the only ones without pins, keep a size of their own. */
export function symbolSize(symbol: Shaped): { width: number; height: number } {
  const record = SYMBOLS[symbol.symbolType]
  if (isFreeLine(symbol)) return { width: symbol.lineLength ?? record.width, height: record.height }
  if (record.pins.length === 0) return { width: symbol.width ?? record.width, height: symbol.height ?? record.height }
  if (symbol.symbolType !== 'configurable_change_over_switch') return record
  const { positionCount, sectionCount } = normalizeChangeOverSwitchConfig(symbol.switchConfig)
  return {
    width: 2 * MARGIN + (positionCount - 1) * POSITION_PITCH,
    height: 2 * MARGIN + (2 * sectionCount - 1) * ROW_PITCH,
  }
}

/** The pins in the order of `pinIds`, placed in the box before it is turned. */
export function symbolPins(symbol: Shaped): readonly SymbolPin[] {
  if (symbol.symbolType === 'power' && symbol.originPower === 'PE') return [EARTH_SOURCE_PIN]
  if (symbol.symbolType !== 'configurable_change_over_switch') return SYMBOLS[symbol.symbolType].pins
  const { sectionCount } = normalizeChangeOverSwitchConfig(symbol.switchConfig)
  const { width } = symbolSize(symbol)
  return Array.from({ length: 4 * sectionCount }, (_, i) => ({
    x: i % 2 ? width : 0,
    y: MARGIN + Math.floor(i / 2) * ROW_PITCH,
  }))
}

export const turned = (degrees: number) => ((degrees % 360) + 360) % 360

/** Turns a point about a centre; exact for quarter turns. */
export function turnPoint({ x, y }: Point, centre: Point, degrees: number): Point {
  const [dx, dy] = [x - centre.x, y - centre.y]
  const angle = turned(degrees)
  if (angle === 0) return { x, y }
  if (angle === 90) return { x: centre.x - dy, y: centre.y + dx }
  if (angle === 180) return { x: centre.x - dx, y: centre.y - dy }
  if (angle === 270) return { x: centre.x + dy, y: centre.y - dx }
  const [sin, cos] = [Math.sin((angle * Math.PI) / 180), Math.cos((angle * Math.PI) / 180)]
  return { x: centre.x + dx * cos - dy * sin, y: centre.y + dx * sin + dy * cos }
}

type Placed = Shaped & Pick<SymbolJson, 'x' | 'y' | 'rotation'>

/** Where the pins of a placed symbol lie on the sheet, in the order of `pinIds`. */
export const pinPlaces = (symbol: Placed): Point[] => symbolPins(symbol).map((pin) => onSheet(symbol, pin))

/** Where one of them lies. */
export function pinPlace(symbol: Placed, index: number): Point | undefined {
  const pin = symbolPins(symbol)[index]
  return pin && onSheet(symbol, pin)
}

/** A point of the symbol's own box where it lies on the sheet. Free lines turn about their start, all others about their middle. */
export function onSheet(symbol: Placed, { x, y }: Point): Point {
  const { width, height } = symbolSize(symbol)
  const pivot = { x: symbol.x + (isFreeLine(symbol) ? 0 : width / 2), y: symbol.y + height / 2 }
  return turnPoint({ x: symbol.x + x, y: symbol.y + y }, pivot, symbol.rotation ?? 0)
}
