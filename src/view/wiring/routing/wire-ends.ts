import { distance, subtract } from '#view/canvas/index.ts'
import type { Point } from '#view/wiring/wires/pin.ts'
import type { Sleeve } from './route.ts'

/** A wire leaves its pin in a straight stub of such a length, under a sleeve that begins beside the pin's disc. */
const LONGEST_STUB = 15
const SHORTEST_STUB = 8
const SLEEVE_START = 5
/** Between two sleeves the wire shows its colour, also where it only bridges two terminals side by side. */
const LEAST_BARE = 8
/** A route that is still so near the pin where the stub ends folds back on itself: it has no stub. */
const FOLDED = 5.5
/** Less than this beside the stub's line counts as on it. */
const OFF_LINE = 2.8
const SAME = 0.01

interface ShapedEnd {
  points: readonly Point[]
  sleeve: Sleeve | null
}

/**
 * Both ends of a route from pin to pin as they are drawn: the line begins and ends with its stubs, off the pins.
 * `mayShift`: a small jog right at a pin is taken out, which suits searched routes but not stored drawings.
 */
export function shapeEnds(path: readonly Point[], from: Point, to: Point, mayShift: boolean) {
  const length = pathDistance(path)
  const longest = Math.min(LONGEST_STUB, (length - LEAST_BARE) / 2)
  if (longest < SHORTEST_STUB && length > 2 * SLEEVE_START) return { points: betweenDiscs(path, length), sleeves: [] }
  const start = shapeEndpoint(path, from, mayShift, longest)
  const end = shapeEndpoint(start.points.toReversed(), to, mayShift, longest)
  return { points: end.points.toReversed(), sleeves: [start.sleeve, end.sleeve].filter((sleeve) => sleeve !== null) }
}

/** Terminals so close leave no room for sleeves. */
function betweenDiscs(path: readonly Point[], length: number): Point[] {
  const start = pointAtDistance(path, SLEEVE_START)!
  const end = pointAtDistance(path, length - SLEEVE_START)!
  return [start.point, ...path.slice(start.next, end.next), end.point]
}

/** The points begin at the pin. */
function shapeEndpoint(points: readonly Point[], pin: Point, mayShift: boolean, longest: number): ShapedEnd {
  const unchanged = { points, sleeve: null }
  const reach = Math.min(longest, pathDistance(points))
  const towards = reach < SHORTEST_STUB ? null : pointAtDistance(points, reach)
  if (!towards || distance(towards.point, pin) <= FOLDED) return unchanged

  // A route leads out of its pin as it was looked for: any other way the stub may lie on the terminal beside it.
  const first = mayShift && points.find((point) => distance(point, pin) >= SLEEVE_START)
  const way = subtract(first || towards.point, pin)
  const isFlat = Math.abs(way.x) >= Math.abs(way.y)
  const exit = isFlat ? { x: way.x >= 0 ? 1 : -1, y: 0 } : { x: 0, y: way.y >= 0 ? 1 : -1 }
  const route = mayShift ? projectInitialDogleg(points, pin, isFlat) : points
  const length = Math.min(longest, pathDistance(route))
  const met = pointAtDistance(route, length)
  if (!met) return unchanged

  const { point, next } = met
  const off = subtract(point, pin)
  const along = off.x * exit.x + off.y * exit.y
  const stub = Math.max(mayShift ? SLEEVE_START : SHORTEST_STUB, Math.min(longest, along, length))
  const outside = (by: number) => ({ x: pin.x + exit.x * by, y: pin.y + exit.y * by })
  const stubEnd = outside(stub)
  const sleeveStart = outside(SLEEVE_START)
  const shaped = [stubEnd]
  if (Math.abs(isFlat ? off.y : off.x) > OFF_LINE)
    shaped.push(isFlat ? { x: stubEnd.x, y: point.y } : { x: point.x, y: stubEnd.y })
  for (const then of [point, ...route.slice(next)]) {
    const last = shaped.at(-1)!
    if (then.x !== last.x || then.y !== last.y) shaped.push(then)
  }
  return { points: shaped, sleeve: [sleeveStart.x, sleeveStart.y, stubEnd.x, stubEnd.y] }
}

/** A route that jogs sideways within its pin's disc leaves the pin straight instead. */
function projectInitialDogleg(points: readonly Point[], pin: Point, isFlat: boolean): readonly Point[] {
  const [, second, third] = points
  if (points.length < 4 || !second || !third) return points
  const jog = subtract(second, pin)
  const then = subtract(third, second)
  // Seen along the exit, whichever way that is.
  const [forth, aside, on, drift] = isFlat ? [jog.x, jog.y, then.x, then.y] : [jog.y, jog.x, then.y, then.x]
  const isJog =
    Math.abs(forth) < SAME && Math.abs(aside) < SLEEVE_START && Math.abs(drift) < SAME && Math.abs(on) > SAME
  if (!isJog) return points
  return [points[0]!, isFlat ? { x: third.x, y: pin.y } : { x: pin.x, y: third.y }, ...points.slice(3)]
}

const pathDistance = (points: readonly Point[]): number =>
  points.reduce((sum, point, at) => sum + (at > 0 ? distance(points[at - 1]!, point) : 0), 0)

/** The point so far along the path, and the index of the corner that comes after it. */
function pointAtDistance(points: readonly Point[], along: number): { point: Point; next: number } | null {
  let left = along
  for (const [next, to] of points.entries()) {
    const from = points[next - 1]
    const length = from ? distance(from, to) : 0
    if (!from || length === 0) continue
    // Sums of the same lengths may differ in the last digit.
    if (left <= length + SAME) {
      const part = Math.min(1, left / length)
      return { point: { x: from.x + (to.x - from.x) * part, y: from.y + (to.y - from.y) * part }, next }
    }
    left -= length
  }
  return null
}
