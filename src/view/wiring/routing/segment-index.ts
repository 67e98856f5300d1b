import { distanceToSegment } from '#view/canvas/index.ts'
import type { Cell } from '#workers/protocol.ts'

/** Buckets are squares of so many cells. */
const GRID_RESOLUTION = 5

/** Finds the wires near a place without looking at all of them. */
export class WireSegmentIndex {
  private readonly segmentIndex = new Map<string, Set<string>>()
  private readonly lineData = new Map<string, { corners: readonly Cell[]; buckets: Set<string> }>()

  /** The corners of a route, which replace those it had. */
  updateLine(id: string, corners: readonly Cell[]) {
    this.removeLine(id)
    if (corners.length < 2) {
      console.warn(`线段 ${id} 至少需要起点和终点`)
      return
    }
    const buckets = new Set<string>()
    for (const [at, to] of corners.entries()) if (at > 0) addBuckets(buckets, corners[at - 1]!, to)
    for (const bucket of buckets) {
      const ids = this.segmentIndex.get(bucket)
      if (ids) ids.add(id)
      else this.segmentIndex.set(bucket, new Set([id]))
    }
    this.lineData.set(id, { corners, buckets })
  }

  removeLine(id: string) {
    for (const bucket of this.lineData.get(id)?.buckets ?? []) {
      const ids = this.segmentIndex.get(bucket)
      ids?.delete(id)
      if (ids?.size === 0) this.segmentIndex.delete(bucket)
    }
    this.lineData.delete(id)
  }

  clearAllLines() {
    this.segmentIndex.clear()
    this.lineData.clear()
  }

  /** In a steady order, so that repeated taps step through the wires that lie on each other. */
  findLinesAtPoint({ x, y }: Cell, tolerance: number): string[] {
    const reach = Math.ceil(tolerance / GRID_RESOLUTION)
    const found = new Set<string>()
    for (let column = -reach; column <= reach; column++)
      for (let row = -reach; row <= reach; row++) {
        const near = { x: x + column * GRID_RESOLUTION, y: y + row * GRID_RESOLUTION }
        for (const id of this.segmentIndex.get(bucketOf(near)) ?? []) found.add(id)
      }
    return [...found].filter((id) => {
      const { corners } = this.lineData.get(id)!
      return corners.some((to, at) => at > 0 && distanceToSegment({ x, y }, corners[at - 1]!, to) <= tolerance)
    })
  }
}

const bucketOf = ({ x, y }: Cell) => `${Math.floor(x / GRID_RESOLUTION)},${Math.floor(y / GRID_RESOLUTION)}`

/** Every bucket that a straight line between two cells touches, walked cell by cell. */
function addBuckets(buckets: Set<string>, from: Cell, to: Cell) {
  const dx = Math.abs(to.x - from.x)
  const dy = Math.abs(to.y - from.y)
  let { x, y } = from
  let error = dx - dy
  for (;;) {
    buckets.add(bucketOf({ x, y }))
    if (x === to.x && y === to.y) return
    const twice = 2 * error
    if (twice > -dy) {
      error -= dy
      x += Math.sign(to.x - from.x)
    }
    if (twice < dx) {
      error += dx
      y += Math.sign(to.y - from.y)
    }
  }
}
