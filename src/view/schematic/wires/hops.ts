import type { Point } from '#view/schematic/model/scene-json.ts'

/** Of the half circle above a crossing. */
export const HOP_RADIUS = 6

/** Where a level stretch of a line, counted from 0, hops over an upright one of another line. */
export interface Hop {
  stretch: number
  x: number
}

interface Upright {
  lineId: string
  x: number
  top: number
  bottom: number
}

/** The hops of each line in the order in which it is drawn. Lines that meet at a bend or an end don't cross. */
export function lineHops(courses: ReadonlyMap<string, readonly Point[]>): Map<string, Hop[]> {
  const uprights: Upright[] = []
  for (const [lineId, course] of courses)
    course.forEach((to, i) => {
      const from = course[i - 1]
      if (from && from.x === to.x && from.y !== to.y)
        uprights.push({ lineId, x: to.x, top: Math.min(from.y, to.y), bottom: Math.max(from.y, to.y) })
    })
  uprights.sort((a, b) => a.x - b.x)
  return new Map(
    Array.from(courses, ([lineId, course]) => [
      lineId,
      course.slice(1).flatMap((to, stretch) => {
        const from = course[stretch]!
        return from.y === to.y ? crossings(lineId, from, to, uprights).map((x) => ({ stretch, x })) : []
      }),
    ]),
  )
}

/** One that begins inside the last is left out. */
function crossings(lineId: string, from: Point, to: Point, uprights: readonly Upright[]): number[] {
  const [left, right] = [Math.min(from.x, to.x), Math.max(from.x, to.x)]
  const found: number[] = []
  for (let i = firstBeyond(uprights, left); i < uprights.length && uprights[i]!.x < right; i++) {
    const { lineId: other, x, top, bottom } = uprights[i]!
    if (other !== lineId && top < from.y && from.y < bottom) found.push(x)
  }
  if (from.x > to.x) found.reverse()
  let last = Number.NEGATIVE_INFINITY
  return found.filter((x) => {
    if (Math.abs(x - last) < 2 * HOP_RADIUS) return false
    last = x
    return true
  })
}

/** The place of the first one to the right of x. */
function firstBeyond(uprights: readonly Upright[], x: number): number {
  let [low, high] = [0, uprights.length]
  while (low < high) {
    const middle = (low + high) >> 1
    if (uprights[middle]!.x > x) high = middle
    else low = middle + 1
  }
  return low
}
