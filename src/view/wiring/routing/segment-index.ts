import { distanceToSegment } from '#view/canvas/index.ts'
import type { Cell } from '#workers/protocol.ts'

/** Buckets are squares of so many cells. */
const GRID_RESOLUTION = 5

/** Finds the wires near a place without looking at all of them. */
export class WireSegmentIndex {
  private readonly segmentIndex = new Map<string, Set<string>>()
  private readonly lineData = new Map<string, readonly Cell[]>()

  /** The corners of a route, which replace those it had. */
  updateLine(id: string, corners: readonly Cell[]) {
    this.removeLine(id)
    if (corners.length < 2) {
      console.warn(`线段 ${id} 至少需要起点和终点`)
      return
    }
    this.lineData.set(id, corners)
    for (const [at, to] of corners.entries()) {
      const from = corners[at - 1]
      if (from) for (const bucket of bucketsBetween(from, to)) this.bucket(bucket).add(id)
    }
  }

  removeLine(id: string): boolean {
    if (!this.lineData.delete(id)) return false
    for (const [key, ids] of this.segmentIndex) if (ids.delete(id) && ids.size === 0) this.segmentIndex.delete(key)
    return true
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
      const corners = this.lineData.get(id)!
      return corners.some((to, at) => at > 0 && distanceToSegment({ x, y }, corners[at - 1]!, to) <= tolerance)
    })
  }

  private bucket(key: string): Set<string> {
    let ids = this.segmentIndex.get(key)
    if (!ids) {
      ids = new Set()
      this.segmentIndex.set(key, ids)
    }
    return ids
  }
}

const bucketOf = ({ x, y }: Cell) => `${Math.floor(x / GRID_RESOLUTION)},${Math.floor(y / GRID_RESOLUTION)}`

/** Every bucket that a straight line between two cells touches, walked cell by cell. */
function bucketsBetween(from: Cell, to: Cell): Set<string> {
  const buckets = new Set<string>()
  const dx = Math.abs(to.x - from.x)
  const dy = Math.abs(to.y - from.y)
  let { x, y } = from
  let error = dx - dy
  for (;;) {
    buckets.add(bucketOf({ x, y }))
    if (x === to.x && y === to.y) return buckets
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
