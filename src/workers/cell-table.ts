/** Cells are kept in square blocks, made when one of their cells is first touched. */
const SIDE_BITS = 5
const SIDE = 1 << SIDE_BITS
const BLOCK = SIDE * SIDE
const BLOCKS_ACROSS = 4096

/**
 * All that is known of each cell, in plain typed arrays: a search reads them a hundred thousand times. A cell's slot is
 * its place in every one of them.
 */
export class CellTable {
  /** What stands on the cell, as bits. */
  flags = new Uint8Array(0)
  /** The search that last reached the cell, by number, so that none has to clear up. `cost` and `entry` hold only then. */
  reached = new Int32Array(0)
  cost = new Int32Array(0)
  /** The direction in which the cheapest way so far enters the cell. */
  entry = new Int8Array(0)
  private searches = 0
  private readonly blocks = new Map<number, number>()
  private readonly corners: number[] = []

  newSearch(): number {
    return ++this.searches
  }

  slot(x: number, y: number): number {
    const key = (x >> SIDE_BITS) * BLOCKS_ACROSS + (y >> SIDE_BITS)
    let block = this.blocks.get(key)
    if (block === undefined) {
      block = this.blocks.size
      this.blocks.set(key, block)
      this.corners.push(x & -SIDE, y & -SIDE)
      if ((block + 1) * BLOCK > this.flags.length) this.grow()
    }
    return block * BLOCK + ((y & (SIDE - 1)) << SIDE_BITS) + (x & (SIDE - 1))
  }

  x(slot: number): number {
    return this.corners[(slot >> (2 * SIDE_BITS)) * 2]! + (slot & (SIDE - 1))
  }

  y(slot: number): number {
    return this.corners[(slot >> (2 * SIDE_BITS)) * 2 + 1]! + ((slot >> SIDE_BITS) & (SIDE - 1))
  }

  /** The slot of (x + dx, y + dy), given that of (x, y); dx and dy are at most 1. */
  neighbour(slot: number, x: number, y: number, dx: number, dy: number): number {
    const column = (x & (SIDE - 1)) + dx
    const row = (y & (SIDE - 1)) + dy
    const inside = column >= 0 && column < SIDE && row >= 0 && row < SIDE
    return inside ? slot + dx + dy * SIDE : this.slot(x + dx, y + dy)
  }

  private grow() {
    const size = Math.max(64 * BLOCK, this.flags.length * 2)
    const moved = <Cells extends { set(from: Cells): void }>(to: Cells, from: Cells) => {
      to.set(from)
      return to
    }
    this.flags = moved(new Uint8Array(size), this.flags)
    this.reached = moved(new Int32Array(size), this.reached)
    this.cost = moved(new Int32Array(size), this.cost)
    this.entry = moved(new Int8Array(size), this.entry)
  }
}
