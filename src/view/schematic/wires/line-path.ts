import type { Point } from '#view/schematic/model/scene-json.ts'

const HOP_RADIUS = 6

interface Upright {
  lineId: string
  x: number
  top: number
  bottom: number
}

/**
 * The path that draws each line, as SVG path data: where a level stretch crosses an upright one of another line, it hops
 * over it.
 */
export function linePaths(courses: ReadonlyMap<string, readonly Point[]>): Map<string, string> {
  const uprights: Upright[] = []
  for (const [lineId, course] of courses)
    course.forEach((to, i) => {
      const from = course[i - 1]
      if (from && from.x === to.x && from.y !== to.y)
        uprights.push({ lineId, x: to.x, top: Math.min(from.y, to.y), bottom: Math.max(from.y, to.y) })
    })
  uprights.sort((a, b) => a.x - b.x)
  return new Map(Array.from(courses, ([lineId, course]) => [lineId, pathOf(lineId, course, uprights)]))
}

/** The same without hops. */
export const plainPath = (course: readonly Point[]) => pathOf('', course, [])

function pathOf(lineId: string, course: readonly Point[], uprights: readonly Upright[]): string {
  return course
    .map((to, i) => {
      const from = course[i - 1]
      if (!from) return `M ${to.x} ${to.y}`
      return `${from.y === to.y ? hops(lineId, from, to, uprights) : ''}L ${to.x} ${to.y}`
    })
    .join(' ')
}

/** Half circles above each crossing; one that begins inside the last is left out. */
function hops(lineId: string, from: Point, to: Point, uprights: readonly Upright[]): string {
  const { y } = from
  const [left, right] = [Math.min(from.x, to.x), Math.max(from.x, to.x)]
  const crossings: number[] = []
  for (let i = firstBeyond(uprights, left); i < uprights.length && uprights[i]!.x < right; i++) {
    const { lineId: other, x, top, bottom } = uprights[i]!
    if (other !== lineId && top < y && y < bottom) crossings.push(x)
  }
  const ahead = from.x < to.x ? 1 : -1
  if (ahead < 0) crossings.reverse()
  let path = ''
  let free = from.x - ahead * HOP_RADIUS
  for (const x of crossings) {
    const start = x - ahead * HOP_RADIUS
    if ((start - free) * ahead < 0) continue
    free = x + ahead * HOP_RADIUS
    path += `L ${start} ${y} A ${HOP_RADIUS} ${HOP_RADIUS} 0 0 ${ahead > 0 ? 1 : 0} ${free} ${y} `
  }
  return path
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
