import { distanceToSegment, type Point, type Rect } from '#view/canvas/geometry.ts'

/** A piece of an outline made of straight lines, as a flat list x0, y0, x1, y1, … */
export interface Stretch {
  points: number[]
  closed: boolean
}

/** The box around all points, or null when there are none. */
export const boxOf = (stretches: readonly Stretch[]): Rect | null => {
  let left = Number.POSITIVE_INFINITY
  let top = Number.POSITIVE_INFINITY
  let right = Number.NEGATIVE_INFINITY
  let bottom = Number.NEGATIVE_INFINITY
  for (const { points } of stretches) {
    for (let i = 0; i + 1 < points.length; i += 2) {
      left = Math.min(left, points[i]!)
      right = Math.max(right, points[i]!)
      top = Math.min(top, points[i + 1]!)
      bottom = Math.max(bottom, points[i + 1]!)
    }
  }
  return left <= right ? { x: left, y: top, width: right - left, height: bottom - top } : null
}

const pointAt = (points: readonly number[], index: number): Point => ({ x: points[index]!, y: points[index + 1]! })

/** Each straight piece of a stretch, the closing one included. */
function* pieces({ points, closed }: Stretch): Generator<[Point, Point]> {
  for (let i = 0; i + 3 < points.length; i += 2) yield [pointAt(points, i), pointAt(points, i + 2)]
  if (closed && points.length > 3) yield [pointAt(points, points.length - 2), pointAt(points, 0)]
}

export const distanceTo = (stretches: readonly Stretch[], p: Point): number => {
  let nearest = Number.POSITIVE_INFINITY
  for (const stretch of stretches) {
    for (const [a, b] of pieces(stretch)) nearest = Math.min(nearest, distanceToSegment(p, a, b))
  }
  return nearest
}

/** Whether a fill of the stretches covers the point: open ones are filled as if closed, crossings counted by direction. */
export const encloses = (stretches: readonly Stretch[], p: Point): boolean => {
  let winding = 0
  for (const { points } of stretches) {
    for (const [a, b] of pieces({ points, closed: true })) {
      if (a.y <= p.y === b.y <= p.y) continue
      if (a.x + ((p.y - a.y) / (b.y - a.y)) * (b.x - a.x) > p.x) winding += b.y > a.y ? 1 : -1
    }
  }
  return winding !== 0
}

const lengthOf = (stretches: readonly Stretch[]): number => {
  let length = 0
  for (const stretch of stretches) for (const [a, b] of pieces(stretch)) length += Math.hypot(b.x - a.x, b.y - a.y)
  return length
}

/** What lies between two shares (0 to 1) of the whole length. */
export const cut = (stretches: readonly Stretch[], from: number, to: number): Stretch[] => {
  const length = lengthOf(stretches)
  const start = from * length
  const end = to * length
  const kept: Stretch[] = []
  let walked = 0
  for (const stretch of stretches) {
    let points: number[] | null = null
    for (const [a, b] of pieces(stretch)) {
      const step = Math.hypot(b.x - a.x, b.y - a.y)
      const first = Math.max(0, start - walked)
      const last = Math.min(step, end - walked)
      walked += step
      if (first >= last) continue
      const at = (d: number): [number, number] => [a.x + ((b.x - a.x) * d) / step, a.y + ((b.y - a.y) * d) / step]
      if (!points) {
        points = at(first)
        kept.push({ points, closed: false })
      }
      points.push(...at(last))
    }
  }
  return kept
}
