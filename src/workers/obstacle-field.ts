import { CellTable } from './cell-table.ts'
import { type Cell, isCell, type ObstacleItem, type PathQuery } from './protocol.ts'

/** What stands on a cell, as bits. */
const OBSTACLE = 1
const PIN = 2
const LINE = 4
const VERTICAL = 8

/** What stepping onto a taken cell costs on top, in cells of way. */
const CROSS_COST = 3
const DEVICE_COST = 9
const PIN_COST = 40

interface RouteRecord {
  startPoint: Cell
  endPoint: Cell
  slots: number[]
}

const isSame = (a: Cell, b: Cell) => a.x === b.x && a.y === b.y

/**
 * Everything on the panel that wires keep clear of, and how one wire, the one being routed, sees it. How many things
 * stand on a cell isn't counted: taking one of two devices away frees the cells that they share.
 */
export class ObstacleField {
  table = new CellTable()
  private readonly routes = new Map<string, RouteRecord>()
  private request = 0

  add({ isLine, isPin, cells, lineId, startPoint, endPoint }: ObstacleItem) {
    const { table } = this
    const slots: number[] = []
    for (const cell of cells) {
      if (!isCell(cell)) continue
      const slot = table.slot(cell.x, cell.y)
      slots.push(slot)
      let flags = table.flags[slot]! | OBSTACLE
      if (isLine && 'd' in cell) flags = (flags & ~VERTICAL) | LINE | (cell.d === 1 ? VERTICAL : 0)
      if (isPin) flags |= PIN
      table.flags[slot] = flags
    }
    if (isLine && lineId !== undefined && startPoint && endPoint)
      this.routes.set(lineId, { startPoint, endPoint, slots })
  }

  remove({ isLine, isPin, cells, lineId }: ObstacleItem) {
    const { table } = this
    for (const cell of cells) {
      if (!isCell(cell)) continue
      const slot = table.slot(cell.x, cell.y)
      let flags = table.flags[slot]!
      if (isLine) flags &= ~LINE
      if (isPin) flags &= ~PIN
      table.flags[slot] = flags & (PIN | LINE) ? flags : 0
    }
    if (lineId !== undefined) this.routes.delete(lineId)
  }

  clear() {
    this.table = new CellTable()
    this.routes.clear()
    this.request = 0
  }

  /**
   * From now on the field answers for this wire: the cells of its pins are free, and so are the routes that begin or
   * end where it does, since wires at one pin share a track.
   */
  lookFor({ lineId, start, end, exemptCells }: PathQuery) {
    const { table } = this
    const request = ++this.request
    for (const [id, { startPoint, endPoint, slots }] of this.routes) {
      if (id === lineId) continue
      if (![startPoint, endPoint].some((cell) => isSame(cell, start) || isSame(cell, end))) continue
      for (const slot of slots) table.freed[slot] = table.shared[slot] = request
    }
    for (const cell of exemptCells) {
      if (!isCell(cell)) continue
      const slot = table.slot(cell.x, cell.y)
      table.freed[slot] = request
    }
  }

  isShared(slot: number): boolean {
    return this.table.shared[slot] === this.request
  }

  isObstacle(slot: number): boolean {
    return (this.table.flags[slot]! & OBSTACLE) > 0 && this.table.freed[slot] !== this.request
  }

  /** What running onto the cell costs on top, 0 when it is free. */
  extraCost(slot: number, vertical: boolean): number {
    const flags = this.table.flags[slot]!
    if (!(flags & OBSTACLE) || this.table.freed[slot] === this.request) return 0
    if (flags & PIN) return PIN_COST
    return flags & LINE && (flags & VERTICAL) > 0 !== vertical ? CROSS_COST : DEVICE_COST
  }

  /** Free, or a wire that is crossed at a right angle. */
  isOpen(slot: number, vertical: boolean): boolean {
    return this.extraCost(slot, vertical) <= CROSS_COST
  }
}
