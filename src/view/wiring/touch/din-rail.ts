import type { Rect } from '#view/canvas/index.ts'

/** A device as the rail sees it. */
export interface SnapItem {
  id: string
  /** Upright in the scene. */
  bounds: Rect
  /** Degrees. */
  rotation: number
  /** The rail that it sat on before. */
  dinRailId?: string | undefined
}

export interface DinRailSnap {
  railId: string
  orientation: Orientation
  deltaX: number
  deltaY: number
}

type Orientation = 'horizontal' | 'vertical'

/** Bounds as measured along a rail and across it. */
interface Lie {
  start: number
  end: number
  size: number
  middle: number
  thickness: number
}

/** Scene units between two devices that sit side by side. */
const GAP = 1
/** A device is pulled to its neighbour from this far. */
const PULL = 8

function orientationOf(rotation: number): Orientation {
  const angle = ((rotation % 180) + 180) % 180
  return angle >= 45 && angle < 135 ? 'vertical' : 'horizontal'
}

function lieOf({ x, y, width, height }: Rect, orientation: Orientation): Lie {
  return orientation === 'horizontal'
    ? { start: x, end: x + width, size: width, middle: y + height / 2, thickness: height }
    : { start: y, end: y + height, size: height, middle: x + width / 2, thickness: width }
}

const overlap = (a: Lie, b: Lie) => Math.min(a.end, b.end) - Math.max(a.start, b.start)
/** Whether enough of it lies over the rail's length. */
const lies = (device: Lie, rail: Lie) => overlap(device, rail) >= Math.min(24, device.size / 4)

/**
 * Where a dropped device clicks onto a rail: centred across the nearest one and, close to a device that sits there
 * already, right beside it. Null when no rail is near.
 */
export function findDinRailSnap(
  item: SnapItem,
  rails: readonly SnapItem[],
  others: readonly SnapItem[],
): DinRailSnap | null {
  let nearest: { rail: SnapItem; orientation: Orientation; across: number } | null = null
  for (const rail of rails) {
    const orientation = orientationOf(rail.rotation)
    const track = lieOf(rail.bounds, orientation)
    const device = lieOf(item.bounds, orientation)
    const across = track.middle - device.middle
    if (!lies(device, track) || Math.abs(across) > Math.max(track.thickness, Math.min(90, 0.75 * device.thickness)))
      continue
    if (!nearest || Math.abs(across) < Math.abs(nearest.across)) nearest = { rail, orientation, across }
  }
  if (!nearest) return null
  const { rail, orientation, across } = nearest
  const along = besideNeighbour(item, rail, others, orientation)
  const [deltaX, deltaY] = orientation === 'horizontal' ? [along, across] : [across, along]
  return { railId: rail.id, orientation, deltaX, deltaY }
}

/** How far along the rail the device moves to stand beside the nearest one there. */
function besideNeighbour(item: SnapItem, rail: SnapItem, others: readonly SnapItem[], orientation: Orientation) {
  const track = lieOf(rail.bounds, orientation)
  const device = lieOf(item.bounds, orientation)
  const near = Math.max(track.thickness, 20)
  let best: number | null = null
  for (const other of others) {
    const neighbour = lieOf(other.bounds, orientation)
    const isCentred = Math.abs(neighbour.middle - track.middle) <= near
    if (!isCentred || (other.dinRailId !== rail.id && !lies(neighbour, track))) continue
    for (const start of [neighbour.end + GAP, neighbour.start - device.size - GAP]) {
      const move = start - device.start
      if (start < track.start || start + device.size > track.end || Math.abs(move) > PULL) continue
      if (best === null || Math.abs(move) < Math.abs(best)) best = move
    }
  }
  return best ?? 0
}
