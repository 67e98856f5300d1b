import type { Point } from '#view/schematic/model/scene-json.ts'
import { GRID } from '#view/schematic/model/symbol-shape.ts'
import type { Desk } from '#view/schematic/runtime/desk.ts'
import type { Sheet } from '#view/schematic/runtime/sheet.ts'
import { ensureOrthPoints } from '#view/schematic/wires/anchors.ts'
import { symbolBox } from '#view/schematic/wires/obstacles.ts'

/** Lines leave their symbols by a step or two before they turn. */
const BESIDE = 2 * GRID

/**
 * Moves symbols by whole steps of the grid. Lines between them move along; of a group's other lines, what lies among its
 * symbols does. A single symbol's lines find a new way.
 */
export function moveSymbols({ symbols, pinManager, lineManager }: Sheet, ids: ReadonlySet<string>, by: Point) {
  const moved = Array.from(ids, (id) => symbols.get(id)).filter((symbol) => symbol !== undefined)
  const boxes = moved.map(symbolBox)
  const [left, right] = [Math.min(...boxes.map(({ minX }) => minX)), Math.max(...boxes.map(({ maxX }) => maxX))]
  const [top, bottom] = [Math.min(...boxes.map(({ minY }) => minY)), Math.max(...boxes.map(({ maxY }) => maxY))]
  const shift = ({ x, y }: Point): Point => ({ x: x + by.x, y: y + by.y })
  const isAmong = ({ x, y }: Point) =>
    x >= left - BESIDE && x <= right + BESIDE && y >= top - BESIDE && y <= bottom + BESIDE
  const isMoved = (pinId: string) => ids.has(pinManager.get(pinId)?.symbolId ?? '')

  for (const line of lineManager.getAll()) {
    const [startMoves, endMoves] = [isMoved(line.startPinId), isMoved(line.endPinId)]
    const allMove = startMoves && endMoves
    if (!startMoves && !endMoves) continue
    if (!allMove && moved.length === 1) {
      line.found = undefined
      continue
    }
    const bend = (point: Point) => (allMove || isAmong(point) ? shift(point) : point)
    if (line.waypoints) {
      line.waypoints = line.waypoints.map(bend)
      continue
    }
    const anchors = lineManager.anchorsOf(line)
    const [first, last] = [anchors[0]!, anchors.at(-1)!]
    const course = [startMoves ? shift(first) : first, ...anchors.slice(1, -1).map(bend), endMoves ? shift(last) : last]
    line.found = ensureOrthPoints(course, line.routeMode)
  }
  for (const symbol of moved) Object.assign(symbol, shift(symbol))
}

/** Moves the chosen symbol by so many steps of the grid. */
export function moveSelectedSymbolByGrid({ selection, sheet, modes, edits }: Desk, dx: number, dy: number): boolean {
  const { symbol } = selection
  if (!symbol || modes.areSymbolsFixed || (dx === 0 && dy === 0)) return false
  return edits.edit('selection.move', () => moveSymbols(sheet, new Set([symbol.id]), { x: dx * GRID, y: dy * GRID }))
}
