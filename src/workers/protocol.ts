/** A cell of the grid on which wires run: whole numbers, up to `MAX_CELL` either way. */
export interface Cell {
  x: number
  y: number
}

export const MAX_CELL = 32767

export const isCell = (cell: Cell | undefined): cell is Cell =>
  cell !== undefined &&
  Number.isInteger(cell.x) &&
  Number.isInteger(cell.y) &&
  Math.abs(cell.x) <= MAX_CELL &&
  Math.abs(cell.y) <= MAX_CELL

/** A cell of a wire's route: `d` is 0 where it runs across and 1 where it runs up or down. */
export interface LineCell extends Cell {
  d: 0 | 1
}

/** What wires keep clear of: a device, a pin, the route of another wire, or words. */
export interface ObstacleItem {
  /** Names it as a whole; not there when only some cells of known things are told again. */
  key?: string
  isLine: boolean
  isPin: boolean
  /** Words block no way; they only count where two ways are compared. */
  isCaption?: true
  cells: readonly (Cell | LineCell)[]
  /**
   * Only for a pin: where its screw is, in cells and parts of one. Its other cells just leave room for the wire that ends
   * there.
   */
  screw?: Cell
  /** Only for a route: its wire, and the cells where it ends. */
  lineId?: string
  startPoint?: Cell
  endPoint?: Cell
}

export interface PathQuery {
  lineId: string
  start: Cell
  end: Cell
  /** Asks for the path as one flat list of numbers. */
  isOh: boolean
  /** Cells that count as free for this path, such as those of the pins at its ends. */
  exemptCells: readonly Cell[]
  /**
   * The wires joined to this one, on whose tracks it may lie. Where they are given, a way that is hard to follow is
   * compared with others.
   */
  net?: readonly string[]
  /** The way that the wire has: asks for a better one, or for the same again. */
  present?: readonly Cell[]
}

/** To the worker. It handles each message to its end before the next, in the order sent. */
export type WorkerRequest =
  | { type: 'addItemAsObstacle'; data: { id: string } & ObstacleItem }
  | { type: 'addItemsAsObstacle'; data: { id: string; items: readonly ObstacleItem[] } }
  | { type: 'removeItemObstacle'; data: { id: string } & ObstacleItem }
  | { type: 'clearObstacle' }
  | { type: 'findPath'; data: { requestId: string } & PathQuery }

/** From the worker. A path is its start, every cell where it turns, and its end; empty when there is none. */
export type WorkerAnswer =
  | { type: 'addItemAsObstacleResult' | 'removeItemObstacleResult'; data: { id: string; done: true } }
  | { type: 'pathResult'; data: { requestId: string; lineId: string; path: readonly Cell[] | readonly number[] } }
