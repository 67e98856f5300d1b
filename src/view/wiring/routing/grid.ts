import type { Rect } from '#view/canvas/index.ts'
import { PIN_SIZE, type Pin, type Point } from '#view/wiring/wires/pin.ts'
import { type Cell, isCell, type LineCell } from '#workers/protocol.ts'

/** Wires run on a grid of square cells, so wide in scene units. Every place on the panel lies in one of them. */
export const CELL = 10

/** A turned device's edges miss a cell's border by a rounding error, and would take the next cell too. */
const NOISE = 1e-6

/** In parts of cells too. */
export const inCells = ({ x, y }: Point): Point => ({ x: x / CELL + NOISE, y: y / CELL + NOISE })

export function cellOf(point: Point): Cell {
  const { x, y } = inCells(point)
  return { x: Math.floor(x), y: Math.floor(y) }
}

export const centreOfCell = ({ x, y }: Cell): Point => ({ x: (x + 0.5) * CELL, y: (y + 0.5) * CELL })

/** Every cell that the box touches; an edge on a border takes no cell beyond it. */
export function cellsIn({ x, y, width, height }: Rect): Cell[] {
  const cells: Cell[] = []
  const first = cellOf({ x, y })
  const right = Math.ceil((x + width) / CELL - NOISE)
  const bottom = Math.ceil((y + height) / CELL - NOISE)
  if (!isCell(first) || !isCell({ x: right, y: bottom })) return cells
  for (let column = first.x; column < right; column++)
    for (let row = first.y; row < bottom; row++) cells.push({ x: column, y: row })
  return cells
}

/** The cells of the area that catches a finger. */
export function pinCells({ owner, x, y, reach }: Pin): Cell[] {
  const size = PIN_SIZE + 2 * reach
  const corners = [0, 1, 2, 3].map((corner) => {
    const place = { x: x - reach + (corner & 1) * size, y: y - reach + (corner >> 1) * size }
    return owner ? owner.toScene(place) : place
  })
  const left = Math.min(...corners.map((corner) => corner.x))
  const top = Math.min(...corners.map((corner) => corner.y))
  const right = Math.max(...corners.map((corner) => corner.x))
  const bottom = Math.max(...corners.map((corner) => corner.y))
  return cellsIn({ x: left, y: top, width: right - left, height: bottom - top })
}

/** How many cells a route passes, from its corners; endless for one that leaves the grid. */
export function routeLength(corners: readonly Cell[]): number {
  let length = 0
  for (const [at, cell] of corners.entries()) {
    if (!isCell(cell)) return Number.POSITIVE_INFINITY
    const before = corners[at - 1] ?? cell
    length += Math.abs(cell.x - before.x) + Math.abs(cell.y - before.y)
  }
  return length
}

/**
 * Every cell of a route, from its corners. A corner comes twice, once for each way it is passed. A step to both sides
 * at once is walked across first.
 */
export function expandPolyline(corners: readonly Cell[]): LineCell[] {
  const cells: LineCell[] = []
  const add = (cell: LineCell) => {
    const last = cells.at(-1)
    if (last?.x !== cell.x || last.y !== cell.y || last.d !== cell.d) cells.push(cell)
  }
  const run = (from: Cell, to: Cell) => {
    const d = from.x === to.x ? 1 : 0
    const dx = Math.sign(to.x - from.x)
    const dy = Math.sign(to.y - from.y)
    let { x, y } = from
    add({ x, y, d })
    while (x !== to.x || y !== to.y) {
      x += dx
      y += dy
      add({ x, y, d })
    }
  }
  for (const [at, to] of corners.entries()) {
    const from = corners[at - 1]
    if (!from) continue
    if (from.x !== to.x && from.y !== to.y) {
      const corner = { x: to.x, y: from.y }
      run(from, corner)
      run(corner, to)
    } else run(from, to)
  }
  return cells
}
