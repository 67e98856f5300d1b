import type { Rect } from './geometry.ts'

/** Side of a tile in px on the screen. */
const TILE = 48
/** When more than this share has changed, drawing everything is quicker. */
const TOO_MUCH = 0.6

/** Which parts of a picture are out of date, in tiles. */
export class Damage {
  private readonly columns: number
  private readonly rows: number
  private readonly tiles: Uint8Array
  private marked = 0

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
    this.visit(rect, (tile) => {
      if (!this.tiles[tile]) {
        this.tiles[tile] = 1
        this.marked++
      }
      return false
    })
  }

  touches(rect: Rect): boolean {
    return this.visit(rect, (tile) => this.tiles[tile] === 1)
  }

  /** The marked tiles, neighbours in a row joined. */
  areas(): Rect[] {
    const areas: Rect[] = []
    for (let row = 0; row < this.rows; row++) {
      for (let column = 0; column < this.columns; column++) {
        if (!this.tiles[row * this.columns + column]) continue
        const first = column
        while (column + 1 < this.columns && this.tiles[row * this.columns + column + 1]) column++
        areas.push({ x: first * TILE, y: row * TILE, width: (column + 1 - first) * TILE, height: TILE })
      }
    }
    return areas
  }

  clear(): void {
    this.tiles.fill(0)
    this.marked = 0
  }

  /** True as soon as `look` answers true for a tile that the rectangle lies on. */
  private visit({ x, y, width, height }: Rect, look: (tile: number) => boolean): boolean {
    const left = Math.max(0, Math.floor(x / TILE))
    const right = Math.min(this.columns - 1, Math.floor((x + width) / TILE))
    const top = Math.max(0, Math.floor(y / TILE))
    const bottom = Math.min(this.rows - 1, Math.floor((y + height) / TILE))
    for (let row = top; row <= bottom; row++) {
      for (let column = left; column <= right; column++) if (look(row * this.columns + column)) return true
    }
    return false
  }
}
