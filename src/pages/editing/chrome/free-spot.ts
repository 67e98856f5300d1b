export interface Box {
  x: number
  y: number
  width: number
  height: number
}

/** px between two places that are tried, and around what must stay free. */
const STEP = 8
const GAP = 4

/** Where a box lies nearest to its usual place within the room and on top of nothing; null where there is no such place. */
export function freeSpot(usual: Box, room: Box, taken: readonly Box[]): { x: number; y: number } | null {
  const { width, height } = usual
  const isFree = (x: number, y: number) =>
    taken.every(
      (box) =>
        x >= box.x + box.width + GAP ||
        box.x >= x + width + GAP ||
        y >= box.y + box.height + GAP ||
        box.y >= y + height + GAP,
    )
  if (isFree(usual.x, usual.y)) return usual
  let best: { x: number; y: number } | null = null
  let least = Number.POSITIVE_INFINITY
  for (let y = room.y + room.height - height; y >= room.y; y -= STEP)
    for (let x = room.x; x <= room.x + room.width - width; x += STEP) {
      const far = Math.hypot(x - usual.x, y - usual.y)
      if (far >= least || !isFree(x, y)) continue
      least = far
      best = { x, y }
    }
  return best
}
