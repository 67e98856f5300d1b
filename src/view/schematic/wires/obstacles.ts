import type { SymbolType } from '#catalogue/symbols/index.ts'
import type { LiveSymbol } from '#view/schematic/circuit/sheet.ts'
import type { Point, SymbolJson } from '#view/schematic/model/scene-json.ts'
import { GRID, onSheet, pinPlaces, snap, snapPoint, symbolSize } from '#view/schematic/model/symbol-shape.ts'
import { tagBox } from '#view/schematic/model/tag-place.ts'
import type { ObstacleBox } from './route.ts'

/** A symbol as far as lines are concerned: what stands in their way, and where they end. */
export interface WiredSymbol
  extends LiveSymbol,
    Pick<SymbolJson, 'x' | 'y' | 'rotation' | 'width' | 'height' | 'lineLength' | 'displayTag' | 'tagName'> {}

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

/** The letters of a source that is no more than them and its pin: one column of the grid, from above them to the pin. */
const LETTERS = [
  { x: 28, y: 14 },
  { x: 28, y: 28 },
] as const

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
  const [top, bottom] = LETTERS.map((place) => onSheet(symbol, place)) as [Point, Point]
  return {
    minX: Math.min(top.x, bottom.x),
    maxX: Math.max(top.x, bottom.x) + GRID / 2,
    minY: Math.min(top.y, bottom.y),
    maxY: Math.max(top.y, bottom.y) + GRID / 2,
  }
}

/** Whether a line would run through a symbol, as if it were joined to what is drawn there. */
export function runsThrough(symbols: Iterable<WiredSymbol>, course: readonly Point[]): boolean {
  const ends = [course[0], course.at(-1)]
  for (const symbol of symbols) {
    const box = obstacleOf(symbol)
    if (!box) continue
    const isInside = ({ x, y }: Point) => x > box.minX && x < box.maxX && y > box.minY && y < box.maxY
    const meets = course.slice(1).some((to, i) => {
      const from = course[i]!
      // To a terminal that lies inside there is no other way.
      if ([from, to].some((end) => ends.includes(end) && isInside(end))) return false
      return (
        Math.max(from.x, to.x) > box.minX &&
        Math.min(from.x, to.x) < box.maxX &&
        Math.max(from.y, to.y) > box.minY &&
        Math.min(from.y, to.y) < box.maxY
      )
    })
    if (meets) return true
  }
  return false
}

function textOf(symbol: WiredSymbol): ObstacleBox | undefined {
  if (symbol.symbolType === 'TextSprite') return symbolBox(symbol)
  const box = tagBox(symbol)
  return box && { minX: box.x, maxX: box.x + box.width, minY: box.y, maxY: box.y + box.height }
}

/** A terminal where the symbol stands. */
export interface Exit {
  place: Point
  onGrid: Point
  /** Where a line's search begins. */
  approach: Point
}

interface Footprint {
  readonly of: readonly unknown[]
  readonly obstacle: ObstacleBox | undefined
  /** What can be read there, which a line had better not strike out. */
  readonly text: ObstacleBox | undefined
  /** In the order of its terminals. */
  readonly exits: readonly Exit[]
}

const footprints = new WeakMap<WiredSymbol, Footprint>()

/** What a symbol means to lines, worked out once for each place at which it stands. */
export function footprintOf(symbol: WiredSymbol): Footprint {
  const { x, y, rotation, width, height, switchConfig, originPower, displayTag, tagName } = symbol
  const of = [x, y, rotation, width, height, switchConfig, originPower, displayTag, tagName]
  const known = footprints.get(symbol)
  if (known?.of.every((value, i) => value === of[i])) return known
  const exits = pinPlaces(symbol).map((place) => {
    const onGrid = snapPoint(place)
    return { place, onGrid, approach: approachPoint(symbol, place, onGrid) }
  })
  const footprint = { of, obstacle: obstacleOf(symbol), text: textOf(symbol), exits }
  footprints.set(symbol, footprint)
  return footprint
}

/** Where a search begins: a step away from the side next to the terminal, so that the line leaves at right angles. */
function approachPoint(symbol: WiredSymbol, place: Point, onGrid: Point): Point {
  if (isBareSource(symbol) || symbol.symbolType === 'wire_node') return onGrid
  const { minX, maxX, minY, maxY } = symbolBox(symbol)
  const sides: [number, Point][] = [
    [place.y - minY, { x: onGrid.x, y: snap(minY - GRID) }],
    [maxY - place.y, { x: onGrid.x, y: snap(maxY + GRID) }],
    [place.x - minX, { x: snap(minX - GRID), y: onGrid.y }],
    [maxX - place.x, { x: snap(maxX + GRID), y: onGrid.y }],
  ]
  return sides.reduce((nearest, side) => (side[0] < nearest[0] ? side : nearest))[1]
}
