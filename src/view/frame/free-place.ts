import type { Point, Rect } from '#view/canvas/index.ts'

/** Between two devices, so that wires pass; below one also its name may stand. In units of the scene. */
const ASIDE = 20
const BELOW = 30
/** Wires also go round the first device of a row, in sight. */
const EDGE = 40

/**
 * Where a new device lies clear of all others: where it was going to, or else in the first gap of the rows below, as
 * wide as what is in sight and as far down as it takes.
 */
export function freePlace(wanted: Rect, taken: readonly Rect[], seen: Rect): Point {
  const obstacle = ({ x, y }: Point) =>
    taken.find(
      (box) =>
        x < box.x + box.width + ASIDE &&
        box.x < x + wanted.width + ASIDE &&
        y < box.y + box.height + BELOW &&
        box.y < y + wanted.height + BELOW,
    )
  const lastX = seen.x + seen.width - ASIDE - wanted.width
  if (wanted.x <= lastX && !obstacle(wanted)) return wanted
  for (let { y } = wanted; ; ) {
    let nextY = Number.POSITIVE_INFINITY
    let x = seen.x + EDGE
    do {
      const box = obstacle({ x, y })
      if (!box) return { x, y }
      x = box.x + box.width + ASIDE
      nextY = Math.min(nextY, box.y + box.height + BELOW)
    } while (x <= lastX)
    y = nextY
  }
}
