import type { Rect } from '#view/canvas/geometry.ts'

/** Side of a tile in px on the screen. */
const TILE = 48
/** When more than this share has changed, drawing everything is quicker. */
const TOO_MUCH = 0.6
/** A clip of one rectangle draws twice as fast as one of many, so gaps up to this share of it are drawn too. */
const MOST_GAPS = 0.6

/** First and last columns and rows of tiles. */
interface Block {
  left: number
  right: number
  top: number
  bottom: number
}

const NOTHING: Readonly<Block> = { left: Infinity, right: -Infinity, top: Infinity, bottom: -Infinity }

/** Which parts of a picture are out of date, in tiles. */
export class Damage {
  private readonly columns: number
  private readonly rows: number
  private readonly tiles: Uint8Array
  private marked = 0
  /** Around all marked tiles. */
  private around: Block = { ...NOTHING }

  constructor(width: number, height: number) {
    this.columns = Math.ceil(width / TILE)
    this.rows = Math.ceil(height / TILE)
    this.tiles = new Uint8Array(this.columns * this.rows)
  }

  get any(): boolean {
    return this.marked > 0
  }

  get tooMuch(): boolean {
    return this.marked > this.tiles.length * TOO_MUCH
  }

  add(rect: Rect): void {
    this.mark(this.blockOf(rect))
  }

  touches(rect: Rect): boolean {
    const { left, right, top, bottom } = this.blockOf(rect)
    for (let row = top; row <= bottom; row++) {
      for (let column = left; column <= right; column++) if (this.tiles[row * this.columns + column]) return true
    }
    return false
  }

  /** What is to be drawn. Small gaps between the marked tiles count as marked from now on. */
  areas(): Rect[] {
    const { left, right, top, bottom } = this.around
    if (this.marked > (right - left + 1) * (bottom - top + 1) * (1 - MOST_GAPS)) this.mark(this.around)
    const areas: Rect[] = []
    for (let row = top; row <= bottom; row++) {
      for (let column = left; column <= right; column++) {
        if (!this.tiles[row * this.columns + column]) continue
        const first = column
        while (column < right && this.tiles[row * this.columns + column + 1]) column++
        const [x, y, width] = [first * TILE, row * TILE, (column + 1 - first) * TILE]
        const above = areas.at(-1)
        if (above?.x === x && above.width === width && above.y + above.height === y) above.height += TILE
        else areas.push({ x, y, width, height: TILE })
      }
    }
    return areas
  }

  clear(): void {
    this.tiles.fill(0)
    this.marked = 0
    this.around = { ...NOTHING }
  }

  private blockOf({ x, y, width, height }: Rect): Block {
    return {
      left: Math.max(0, Math.floor(x / TILE)),
      right: Math.min(this.columns - 1, Math.floor((x + width) / TILE)),
      top: Math.max(0, Math.floor(y / TILE)),
      bottom: Math.min(this.rows - 1, Math.floor((y + height) / TILE)),
    }
  }

  private mark({ left, right, top, bottom }: Block): void {
    if (left > right || top > bottom) return
    const { around } = this
    this.around = {
      left: Math.min(around.left, left),
      right: Math.max(around.right, right),
      top: Math.min(around.top, top),
      bottom: Math.max(around.bottom, bottom),
    }
    for (let row = top; row <= bottom; row++) {
      for (let column = left; column <= right; column++) {
        const tile = row * this.columns + column
        if (!this.tiles[tile]) this.marked++
        this.tiles[tile] = 1
      }
    }
  }
}
