import type { SymbolType } from '#catalogue/symbols/index.ts'
import type { LiveSymbol } from '#view/schematic/circuit/sheet.ts'
import type { Point, SymbolJson } from '#view/schematic/model/scene-json.ts'
import { GRID, onSheet, pinPlaces, snap, symbolSize } from '#view/schematic/model/symbol-shape.ts'
import type { ObstacleBox } from './router.ts'

/** A symbol as far as lines are concerned: what stands in their way, and where they end. */
export interface WiredSymbol
  extends LiveSymbol,
    Pick<SymbolJson, 'x' | 'y' | 'rotation' | 'width' | 'height' | 'lineLength'> {}

/** Lines run across them. */
const NO_OBSTACLES: readonly SymbolType[] = [
  'ImageSprite',
  'TextSprite',
  'dashed_box',
  'dashed_line',
  'solid_line',
  'solid_box',
  'wire_node',
]

/** Half the side of what a source that is no more than a pin with letters keeps free. */
const PIN_HALF = 4

const isBareSource = ({ symbolType, originPower }: WiredSymbol) =>
  symbolType === 'pe_point' || (symbolType === 'power' && originPower !== 'PE')

/** The symbol's box as it stands on the sheet, without its texts. */
export function symbolBox(symbol: WiredSymbol): ObstacleBox {
  const { width, height } = symbolSize(symbol)
  const corners = [
    { x: 0, y: 0 },
    { x: width, y: 0 },
    { x: 0, y: height },
    { x: width, y: height },
  ].map((corner) => onSheet(symbol, corner))
  const [xs, ys] = [corners.map((corner) => corner.x), corners.map((corner) => corner.y)]
  return { minX: Math.min(...xs), maxX: Math.max(...xs), minY: Math.min(...ys), maxY: Math.max(...ys) }
}

/** What lines go around. */
export function obstacleOf(symbol: WiredSymbol): ObstacleBox | undefined {
  if (NO_OBSTACLES.includes(symbol.symbolType)) return undefined
  if (!isBareSource(symbol)) return symbolBox(symbol)
  const { x, y } = pinPlaces(symbol)[0]!
  return { minX: x - PIN_HALF, maxX: x + PIN_HALF, minY: y - PIN_HALF, maxY: y + PIN_HALF }
}

/** Whether a line would run through the middle of a symbol, as if it were joined to what is drawn there. */
export function runsThrough(symbols: Iterable<WiredSymbol>, course: readonly Point[]): boolean {
  for (const symbol of symbols) {
    const box = obstacleOf(symbol)
    if (!box) continue
    const inner = { minX: box.minX + GRID, maxX: box.maxX - GRID, minY: box.minY + GRID, maxY: box.maxY - GRID }
    const meets = course.slice(1).some((to, i) => {
      const from = course[i]!
      return (
        Math.max(from.x, to.x) > inner.minX &&
        Math.min(from.x, to.x) < inner.maxX &&
        Math.max(from.y, to.y) > inner.minY &&
        Math.min(from.y, to.y) < inner.maxY
      )
    })
    if (meets) return true
  }
  return false
}

/** Where a search begins: a step away from the side next to the terminal, so that the line leaves at right angles. */
export function approachPoint(symbol: WiredSymbol, place: Point, onGrid: Point): Point {
  if (isBareSource(symbol)) return onGrid
  const { minX, maxX, minY, maxY } = symbolBox(symbol)
  const sides: [number, Point][] = [
    [place.y - minY, { x: onGrid.x, y: snap(minY - GRID) }],
    [maxY - place.y, { x: onGrid.x, y: snap(maxY + GRID) }],
    [place.x - minX, { x: snap(minX - GRID), y: onGrid.y }],
    [maxX - place.x, { x: snap(maxX + GRID), y: onGrid.y }],
  ]
  return sides.reduce((nearest, side) => (side[0] < nearest[0] ? side : nearest))[1]
}
