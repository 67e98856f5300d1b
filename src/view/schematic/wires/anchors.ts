import type { Point } from '#view/schematic/model/scene-json.ts'
import { snapPoint } from '#view/schematic/model/symbol-shape.ts'
import type { RouteMode } from './route.ts'

/**
 * A line's course as grid points: from the one nearest to its first terminal by its bends to the one nearest to its last.
 * Neighbours share x or y, and no point lies between its neighbours.
 */
export type Anchors = readonly Point[]

export const pointEquals = (a: Point | undefined, b: Point | undefined) => !!a && !!b && a.x === b.x && a.y === b.y

/** Along the longer way first. */
export const guessRouteMode = (a: Point, b: Point): RouteMode =>
  Math.abs(b.x - a.x) >= Math.abs(b.y - a.y) ? 'h' : 'v'

/** Without repeats, and without points on a straight line between their neighbours. */
export function simplifyAnchors(points: readonly Point[]): Point[] {
  const kept: Point[] = []
  for (const point of points.map(snapPoint)) {
    if (pointEquals(kept.at(-1), point)) continue
    kept.push(point)
    while (kept.length > 2) {
      const [a, b, c] = kept.slice(-3) as [Point, Point, Point]
      if (!(a.x === b.x && b.x === c.x) && !(a.y === b.y && b.y === c.y)) break
      kept.splice(-2, 1)
      // It came all the way back.
      if (pointEquals(kept.at(-2), c)) kept.pop()
    }
  }
  return kept
}

/** Puts a corner into every slanting step: the first runs by the mode, the next one the other way, and so on. */
export function ensureOrthPoints(points: readonly Point[], routeMode: RouteMode): Point[] {
  const course: Point[] = []
  let mode = routeMode
  for (const point of points.map(snapPoint)) {
    const last = course.at(-1)
    if (last && last.x !== point.x && last.y !== point.y) {
      course.push(mode === 'h' ? { x: point.x, y: last.y } : { x: last.x, y: point.y })
      mode = mode === 'h' ? 'v' : 'h'
    }
    course.push(point)
  }
  return simplifyAnchors(course)
}

/** The anchors, led to the terminals themselves, which needn't lie on the grid. */
export function renderedAnchors(anchors: Anchors, start: Point, end: Point): Point[] {
  const [first, last] = [anchors[0], anchors.at(-1)]
  if (!first || !last) return []
  const course = [
    start,
    ...bridge(start, first, anchors[1]),
    ...anchors.slice(1, -1),
    ...(anchors.length > 1 ? [last] : []),
    ...bridge(end, last, anchors.at(-2)).slice(0, -1),
    end,
  ]
  return course.filter((point, i) => i === 0 || !pointEquals(point, course[i - 1]))
}

/** From a terminal to its end of the course, at right angles to the course's next stretch. */
function bridge(from: Point, to: Point, next: Point | undefined): Point[] {
  if (from.x === to.x || from.y === to.y) return [to]
  const mode = next ? (next.x === to.x ? 'v' : 'h') : guessRouteMode(from, to)
  return [mode === 'h' ? { x: to.x, y: from.y } : { x: from.x, y: to.y }, to]
}
