import { CellTable } from './cell-table.ts'
import { type Cell, isCell, type ObstacleItem, type PathQuery } from './protocol.ts'

/** What stands on a cell, as bits. */
const OBSTACLE = 1
const PIN = 2
const LINE = 4
const VERTICAL = 8
/** How the wire sees it that is being routed: the cell is no obstacle to it, or is part of a track that it may share. */
const FREED = 16
const SHARED = 32
const OWN_VIEW = FREED | SHARED

const STRAIGHT_COST = 1
const CROSS_COST = 3
const DEVICE_COST = 9
const PIN_COST = 40
/** More than this costs only what a wire should go around. */
export const DEAREST_OPEN_STEP = STRAIGHT_COST + CROSS_COST

/** What a step onto a cell costs, by what stands there: first for steps across, then for steps up or down. */
const STEP_COSTS = [false, true].map((isVertical) =>
  Uint8Array.from({ length: 2 * SHARED }, (_, flags) => {
    const way = flags & SHARED ? 0 : STRAIGHT_COST
    if (!(flags & OBSTACLE) || flags & FREED) return way
    if (flags & PIN) return way + PIN_COST
    const isCrossing = flags & LINE && isVertical !== (flags & VERTICAL) > 0
    return way + (isCrossing ? CROSS_COST : DEVICE_COST)
  }),
) as [Uint8Array, Uint8Array]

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
  /** Cells with marks for the wire that was routed last. */
  private marked: number[] = []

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
      table.flags[slot] = flags & (PIN | LINE) ? flags : flags & ~OBSTACLE
    }
    if (lineId !== undefined) this.routes.delete(lineId)
  }

  clear() {
    this.table = new CellTable()
    this.routes.clear()
    this.marked = []
  }

  /**
   * From now on the field answers for this wire: the cells of its pins are free, and so are the routes that begin or
   * end where it does, since wires at one pin share a track.
   */
  lookFor({ lineId, start, end, exemptCells }: PathQuery) {
    const { flags } = this.table
    for (const slot of this.marked) flags[slot]! &= ~OWN_VIEW
    this.marked = []
    for (const [id, { startPoint, endPoint, slots }] of this.routes) {
      if (id === lineId) continue
      if ([startPoint, endPoint].some((cell) => isSame(cell, start) || isSame(cell, end))) this.mark(slots, OWN_VIEW)
    }
    this.mark(
      exemptCells.filter(isCell).map(({ x, y }) => this.table.slot(x, y)),
      FREED,
    )
  }

  isShared(slot: number): boolean {
    return (this.table.flags[slot]! & SHARED) > 0
  }

  isObstacle(slot: number): boolean {
    return (this.table.flags[slot]! & (OBSTACLE | FREED)) === OBSTACLE
  }

  stepCost(slot: number, isVertical: boolean): number {
    return STEP_COSTS[isVertical ? 1 : 0][this.table.flags[slot]!]!
  }

  /** Free, or a wire that is crossed at a right angle. */
  isOpen(slot: number, isVertical: boolean): boolean {
    return this.stepCost(slot, isVertical) <= DEAREST_OPEN_STEP
  }

  private mark(slots: readonly number[], view: number) {
    for (const slot of slots) {
      this.table.flags[slot]! |= view
      this.marked.push(slot)
    }
  }
}
