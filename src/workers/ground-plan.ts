import { type Cell, isCell, type ObstacleItem, type PathQuery } from './protocol.ts'

/** What a wire finds on a cell, as bits. */
export const DEVICE = 1
export const SCREW = 2
export const CAPTION = 4
/** In front of a terminal, where its wire leaves. */
export const ROOM = 128
/** Wires of other nets, across and upright; a corner is both. */
export const LEVEL = 8
export const UPRIGHT = 16
/** Further out than one track around all devices. */
export const OUTSIDE = 32

/** The device around the wire's own pin: it may leave straight over it, but a turn there would cover letters. */
export const OWN_DEVICE = 64

/** A part of the panel, cell by cell. */
export interface Area {
  left: number
  top: number
  width: number
  height: number
  flags: Uint8Array
}

interface Bounds {
  left: number
  top: number
  right: number
  bottom: number
}

/** Everything on the panel by name: what a wire's way is judged by. */
export class GroundPlan {
  private readonly items = new Map<string, { item: ObstacleItem; bounds: Bounds }>()
  private devices: Bounds | null = null

  /** Without a name it only repeats a part of what is known. */
  add(item: ObstacleItem) {
    if (item.key === undefined) return
    this.items.set(item.key, { item, bounds: boundsOf(item.cells) })
    this.devices = null
  }

  remove({ key }: ObstacleItem) {
    if (key !== undefined) this.items.delete(key)
    this.devices = null
  }

  clear() {
    this.items.clear()
    this.devices = null
  }

  /** The part of the panel so far around both ends, as the wire sees it. */
  around({ lineId, start, end, exemptCells, net = [] }: PathQuery, reach: number): Area {
    const left = Math.min(start.x, end.x) - reach
    const top = Math.min(start.y, end.y) - reach
    const width = Math.abs(start.x - end.x) + 2 * reach + 1
    const height = Math.abs(start.y - end.y) + 2 * reach + 1
    const area: Area = { left, top, width, height, flags: new Uint8Array(width * height).fill(OUTSIDE) }
    const { flags } = area
    const inner = this.aroundDevices()
    for (let y = Math.max(top, inner.top); y <= Math.min(top + height - 1, inner.bottom); y++)
      for (let x = Math.max(left, inner.left); x <= Math.min(left + width - 1, inner.right); x++)
        flags[(y - top) * width + x - left] = 0
    const joined = new Set([lineId, ...net])
    for (const { item, bounds } of this.items.values()) {
      if (bounds.right < left || bounds.left >= left + width || bounds.bottom < top || bounds.top >= top + height)
        continue
      if (item.isLine && joined.has(item.lineId!)) continue
      const kind = item.isCaption ? CAPTION : item.isPin ? ROOM : DEVICE
      for (const cell of item.cells) {
        const at = indexIn(area, cell)
        if (at >= 0) flags[at]! |= 'd' in cell ? (cell.d ? UPRIGHT : LEVEL) : kind
      }
    }
    for (const cell of exemptCells) {
      const at = indexIn(area, cell)
      if (at < 0) continue
      if (flags[at]! & DEVICE) flags[at]! |= OWN_DEVICE
      flags[at]! &= ~(DEVICE | SCREW)
    }
    // Terminals may stand so close together that one's screw lies in the room of the other.
    for (const { item } of this.items.values()) {
      const at = item.screw ? indexIn(area, item.screw) : -1
      if (at >= 0) flags[at]! |= SCREW
    }
    for (const cell of [start, end]) flags[indexIn(area, cell)]! &= ~SCREW
    return area
  }

  private aroundDevices(): Bounds {
    if (this.devices) return this.devices
    const around = boundsOf([])
    for (const { item, bounds } of this.items.values()) {
      if (item.isLine || item.isCaption) continue
      around.left = Math.min(around.left, bounds.left - 1)
      around.top = Math.min(around.top, bounds.top - 1)
      around.right = Math.max(around.right, bounds.right + 1)
      around.bottom = Math.max(around.bottom, bounds.bottom + 1)
    }
    this.devices = around
    return around
  }
}

/** Below 0 for a cell outside. */
export function indexIn({ left, top, width, height }: Area, { x, y }: Cell): number {
  const [column, row] = [x - left, y - top]
  return column >= 0 && row >= 0 && column < width && row < height ? row * width + column : -1
}

function boundsOf(cells: readonly Cell[]): Bounds {
  const bounds = { left: Infinity, top: Infinity, right: -Infinity, bottom: -Infinity }
  for (const cell of cells) {
    if (!isCell(cell)) continue
    bounds.left = Math.min(bounds.left, cell.x)
    bounds.top = Math.min(bounds.top, cell.y)
    bounds.right = Math.max(bounds.right, cell.x)
    bounds.bottom = Math.max(bounds.bottom, cell.y)
  }
  return bounds
}
