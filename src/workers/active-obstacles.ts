import type { Cell, ObstacleItem } from './protocol.ts'

interface Bounds {
  left: number
  top: number
  right: number
  bottom: number
}

/** Every obstacle in force, by name: what a fresh worker is told, and what still stands where another was taken away. */
export class ActiveObstacles {
  private readonly entries = new Map<string, { item: ObstacleItem; bounds: Bounds }>()

  get items(): ObstacleItem[] {
    return Array.from(this.entries.values(), ({ item }) => item)
  }

  /** Answers the obstacle with its name on it. */
  set(key: string, item: ObstacleItem): ObstacleItem {
    const named = { ...item, key }
    this.entries.set(key, { item: named, bounds: boundsOf(item.cells) })
    return named
  }

  take(key: string): ObstacleItem | undefined {
    const entry = this.entries.get(key)
    this.entries.delete(key)
    return entry?.item
  }

  clear() {
    this.entries.clear()
  }

  /** What stands on these cells, and only there. */
  on(cells: readonly Cell[]): ObstacleItem[] {
    const keys = new Set(cells.map(cellKey))
    const { left, top, right, bottom } = boundsOf(cells)
    const found: ObstacleItem[] = []
    for (const { item, bounds } of this.entries.values()) {
      if (item.isCaption) continue
      if (bounds.left > right || bounds.right < left || bounds.top > bottom || bounds.bottom < top) continue
      const shared = item.cells.filter((cell) => keys.has(cellKey(cell)))
      if (shared.length > 0) found.push({ isLine: item.isLine, isPin: item.isPin, cells: shared })
    }
    return found
  }
}

const cellKey = ({ x, y }: Cell) => x * 65536 + y

function boundsOf(cells: readonly Cell[]): Bounds {
  const bounds = { left: Infinity, top: Infinity, right: -Infinity, bottom: -Infinity }
  for (const { x, y } of cells) {
    bounds.left = Math.min(bounds.left, x)
    bounds.top = Math.min(bounds.top, y)
    bounds.right = Math.max(bounds.right, x)
    bounds.bottom = Math.max(bounds.bottom, y)
  }
  return bounds
}
