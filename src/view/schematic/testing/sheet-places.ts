import { disjointSets } from '#catalogue/devices/wire-sets.ts'
import type { LineRecord, SymbolJson } from '#view/schematic/model/scene-json.ts'
import { GRID, pinPlace, pinPlaces, symbolPins, symbolSize } from '#view/schematic/model/symbol-shape.ts'

/** Between rows, where wires run across: each has a way of its own. */
const LEAST_ROW_GAP = 2
/** Between columns, for tags and for wires that run down. */
const COLUMN_GAP = 5 * GRID
/** Terminals of a row of poles stand this far apart, and so do sources above them. */
const POLE_PITCH = 3 * GRID

/**
 * Puts symbols on a sheet that is written as it looks: a line for each row, columns parted by "|", sources side by side
 * parted by ",", an empty one keeping a pole free. The first terminals of a column lie below each other, so that its wires run straight; a source at its
 * foot hangs from the terminal that it feeds.
 */
export function placeOnSheet(
  sheet: string,
  symbols: ReadonlyMap<string, SymbolJson>,
  lines: readonly LineRecord[],
): void {
  const rows = sheet
    .split('\n')
    .filter((line) => line.trim())
    .map((line) => line.split('|').map((cell) => cell.split(',').map((name) => symbolCalled(name.trim(), symbols))))
  const placed = new Set(rows.flat(2))
  for (const symbol of symbols.values()) if (!placed.has(symbol)) throw new Error(`${symbol.id} is not on the sheet`)
  let left = 0
  for (let at = 0; at < Math.max(...rows.map((row) => row.length)); at++) {
    const column = rows.flatMap((row) => row[at] ?? []).filter(isThere)
    for (const row of rows)
      row[at]?.forEach((symbol, pole) => {
        if (symbol) symbol.x = pole * POLE_PITCH - firstPinOf(symbol)
      })
    for (const symbol of column) if (symbol.symbolType === 'power') hangFrom(column, symbol, lines)
    const first = left + onGrid(Math.max(0, ...column.map(({ x }) => -x)))
    for (const symbol of column) symbol.x += first
    left = onGrid(Math.max(0, ...column.map((symbol) => symbol.x + symbolSize(symbol).width))) + COLUMN_GAP
  }
  const gaps = countCrossing(rows, lines)
  let top = 0
  rows.forEach((row, at) => {
    const symbols = row.flat().filter(isThere)
    for (const symbol of symbols) symbol.y = top
    const height = onGrid(Math.max(0, ...symbols.map((symbol) => symbolSize(symbol).height)))
    top += height + GRID * Math.max(LEAST_ROW_GAP, 1 + gaps[at + 1]!)
  })
}

/** Of a terminal: the gap between rows that it looks into. */
interface Place {
  x: number
  gap: number
  isLower: boolean
}

/** How many conductors run across above each row, and below the last one. */
function countCrossing(rows: readonly (readonly (SymbolJson | null)[][])[], lines: readonly LineRecord[]): number[] {
  const { find, join } = disjointSets<string>()
  for (const { startPinId, endPinId } of lines) join(startPinId, endPinId)
  const pins = new Map<string, Place>()
  rows.forEach((row, at) => {
    for (const symbol of row.flat().filter(isThere))
      pinPlaces({ ...symbol, y: 0 }).forEach(({ x, y }, pin) => {
        const isLower = y > symbolSize(symbol).height / 2
        pins.set(symbol.pinIds[pin]!, { x, gap: isLower ? at + 1 : at, isLower })
      })
  })
  const crossing = Array.from({ length: rows.length + 1 }, () => new Set<string>())
  for (const { startPinId, endPinId } of lines) {
    const [upper, lower] = [pins.get(startPinId)!, pins.get(endPinId)!].sort((a, b) => a.gap - b.gap) as [Place, Place]
    // A terminal at the foot of its symbol is reached from below.
    if (upper.x !== lower.x) crossing[lower.isLower ? lower.gap : upper.gap]!.add(find(startPinId))
  }
  return crossing.map(({ size }) => size)
}

function hangFrom(column: readonly SymbolJson[], source: SymbolJson, lines: readonly LineRecord[]) {
  const [pin] = source.pinIds
  const overIt = column.slice(0, column.indexOf(source))
  for (const { startPinId, endPinId } of lines) {
    const fed = startPinId === pin ? endPinId : endPinId === pin ? startPinId : ''
    const above = overIt.find(({ pinIds }) => pinIds.includes(fed))
    if (!above) continue
    source.x = pinPlace(above, above.pinIds.indexOf(fed))!.x - symbolPins(source)[0]!.x
    if (source.originPower !== 'PE') source.rotation = 180
    return
  }
}

const onGrid = (length: number) => Math.ceil(length / GRID) * GRID

const isThere = (symbol: SymbolJson | null) => symbol !== null

/** From the left edge of the symbol to the leftmost of its upper terminals, however it is turned. */
function firstPinOf(symbol: SymbolJson): number {
  const places = pinPlaces({ ...symbol, x: 0, y: 0 })
  const top = Math.min(...places.map(({ y }) => y))
  return Math.min(...places.filter(({ y }) => y === top).map(({ x }) => x))
}

function symbolCalled(name: string, symbols: ReadonlyMap<string, SymbolJson>): SymbolJson | null {
  if (!name) return null
  const symbol = symbols.get(name)
  if (!symbol) throw new Error(`no symbol ${name}`)
  return symbol
}
