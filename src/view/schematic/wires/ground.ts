import type { Point } from '#view/schematic/model/scene-json.ts'
import { GRID } from '#view/schematic/model/symbol-shape.ts'
import type { GridRoute, ObstacleBox } from './route.ts'

/** What a cell holds, as bits. */
export const BLOCKED = 1
/** On the rim around the window, so that no neighbour needs a look at the edges. */
export const OUTSIDE = 2
/** Lines of other nets run through it. */
export const LEVEL = 4
export const UPRIGHT = 8
/** One of them bends or ends there. */
export const KNOT = 16
export const TAKEN = LEVEL | UPRIGHT | KNOT
export const DOORSTEP = 32
/** A hand has led the line there. */
export const SHOWN = 64
export const TEXT = 128
/** Units from a text at which a line still spoils it. */
const TEXT_RIM = 3

const toCell = (length: number) => Math.round(length / GRID)
export const cellOf = ({ x, y }: Point): Point => ({ x: toCell(x), y: toCell(y) })

/** The cells of the grid in which a line looks for its way. */
export class Ground {
  readonly left: number
  readonly top: number
  readonly width: number
  readonly cells: Uint8Array
  private readonly window: ObstacleBox

  constructor(
    window: ObstacleBox,
    from: Point,
    to: Point,
    { start, end, obstacles = [], texts = [], foreign = [], doorsteps = [], hand = [] }: GridRoute,
  ) {
    this.window = window
    this.left = window.minX - 1
    this.top = window.minY - 1
    this.width = window.maxX - window.minX + 3
    const { width } = this
    const count = width * (window.maxY - window.minY + 3)
    this.cells = new Uint8Array(count)
    const { cells } = this
    for (const { minX, maxX, minY, maxY } of obstacles)
      this.mark(
        BLOCKED,
        Math.floor(minX / GRID),
        Math.ceil(maxX / GRID) - 1,
        Math.floor(minY / GRID),
        Math.ceil(maxY / GRID) - 1,
      )
    for (const place of [from, to, cellOf(start), cellOf(end)]) cells[this.indexOf(place)] = 0
    for (const course of foreign) this.markCourse(course, LEVEL, UPRIGHT, KNOT)
    for (const place of doorsteps) this.markCell(DOORSTEP, place)
    this.markCourse(hand, SHOWN, SHOWN, 0)
    for (const { minX, maxX, minY, maxY } of texts)
      this.mark(
        TEXT,
        Math.ceil((minX - TEXT_RIM) / GRID),
        Math.floor((maxX + TEXT_RIM) / GRID),
        Math.ceil((minY - TEXT_RIM) / GRID),
        Math.floor((maxY + TEXT_RIM) / GRID),
      )
    cells.fill(OUTSIDE, 0, width)
    cells.fill(OUTSIDE, count - width)
    for (let cell = 0; cell < count; cell += width) cells[cell] = cells[cell + width - 1] = OUTSIDE
  }

  indexOf = ({ x, y }: Point) => (y - this.top) * this.width + x - this.left
  cellAt = (index: number): Point => ({
    x: (index % this.width) + this.left,
    y: Math.floor(index / this.width) + this.top,
  })

  /** A search begins with hundreds of them: each corner is looked at once. */
  private markCourse(course: readonly Point[], level: number, upright: number, knot: number) {
    let last: Point | undefined
    let [lastX, lastY] = [0, 0]
    for (const corner of course) {
      const [x, y] = [toCell(corner.x), toCell(corner.y)]
      if (last) {
        const bit = last.y === corner.y ? level : upright
        this.mark(bit, Math.min(lastX, x), Math.max(lastX, x), Math.min(lastY, y), Math.max(lastY, y))
      }
      if (knot) this.mark(knot, x, x, y, y)
      last = corner
      lastX = x
      lastY = y
    }
  }

  private markCell(bit: number, { x, y }: Point) {
    this.mark(bit, toCell(x), toCell(x), toCell(y), toCell(y))
  }

  /** The cells of a box, its edges included, as far as they lie in the window. */
  private mark(bit: number, minX: number, maxX: number, minY: number, maxY: number) {
    const { window, width, cells } = this
    if (minX > window.maxX || maxX < window.minX || minY > window.maxY || maxY < window.minY) return
    const left = Math.max(window.minX, minX) - this.left
    const right = Math.min(window.maxX, maxX) - this.left
    const top = Math.max(window.minY, minY) - this.top
    const bottom = Math.min(window.maxY, maxY) - this.top
    for (let y = top; y <= bottom; y++)
      for (let cell = y * width + left; cell <= y * width + right; cell++) cells[cell]! |= bit
  }
}
