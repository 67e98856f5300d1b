import type { Point } from '#view/canvas/index.ts'

/**
 * The same way with its ends somewhere else: the piece at an end moves along with it, the next one grows or shrinks.
 * So a wire follows a finger without searching a new way. No corner lies on a straight line between its neighbours.
 */
export function stretchCorners(corners: readonly Point[], from: Point, to: Point): Point[] {
  const [first, last] = [corners[0], corners.at(-1)]
  if (!first || !last || corners.length < 2) return [from, to]
  const startShift = { x: from.x - first.x, y: from.y - first.y }
  const endShift = { x: to.x - last.x, y: to.y - last.y }
  if (startShift.x === endShift.x && startShift.y === endShift.y)
    return corners.map(({ x, y }) => ({ x: x + startShift.x, y: y + startShift.y }))
  const points = corners.length > 2 ? corners.map((point) => ({ ...point })) : bent(first, last)
  moveEnd(points, startShift)
  moveEnd(points.reverse(), endShift)
  return points.reverse()
}

/** A straight wire gets a middle piece that can grow. */
function bent(first: Point, last: Point): Point[] {
  const middle = { x: (first.x + last.x) / 2, y: (first.y + last.y) / 2 }
  return [{ ...first }, { ...middle }, { ...middle }, { ...last }]
}

function moveEnd(points: Point[], { x, y }: Point) {
  const end = points[0]!
  const corner = points[1]!
  const level = Math.abs(corner.x - end.x) >= Math.abs(corner.y - end.y)
  if (level) corner.y += y
  else corner.x += x
  end.x += x
  end.y += y
}
