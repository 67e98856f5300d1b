import type { Point } from '#view/wiring/wires/pin.ts'
import type { Cell } from '#workers/protocol.ts'
import { cellOf, centreOfCell } from './grid.ts'
import type { Route } from './route.ts'
import { shapeEnds } from './wire-ends.ts'
import { routedGridPath, withoutRepeats } from './wire-path.ts'

/** Through the cells at which a searched or stored route turns. */
export function buildEndpointDecoratedPath(from: Point, to: Point, corners: readonly Cell[]): Route {
  return { gridPoints: [...corners], ...decorated(from, to, corners.map(centreOfCell)) }
}

/** Through points of the panel, such as corners drawn by hand. */
export function buildEndpointDecoratedCanvasPath(from: Point, to: Point, points: readonly Point[]): Route {
  return { gridPoints: points.map(cellOf), ...decorated(from, to, withoutRepeats(points)) }
}

/** Exactly as an older scene drew it; only the ends are shaped. */
export function storedPath(from: Point, to: Point, points: readonly Point[]): Route {
  return { gridPoints: points.map(cellOf), fullPoints: [...points], ...shapeEnds(points, from, to, false) }
}

/** Some scenes hold a wire's cells from its end to its start. */
export function normalizeSavedGridPoints(from: Point, to: Point, corners: readonly Cell[]): readonly Cell[] {
  const first = corners[0]
  const last = corners.at(-1)
  if (!first || !last) return corners
  const apart = (a: Cell, b: Cell) => Math.abs(a.x - b.x) + Math.abs(a.y - b.y)
  const start = cellOf(from)
  const end = cellOf(to)
  const isReversed = apart(last, start) + apart(first, end) < apart(first, start) + apart(last, end)
  return isReversed ? corners.toReversed() : corners
}

function decorated(from: Point, to: Point, through: readonly Point[]): Omit<Route, 'gridPoints'> {
  const fullPoints = withoutRepeats(routedGridPath(from, to, through))
  return { fullPoints, ...shapeEnds(fullPoints, from, to, true) }
}
