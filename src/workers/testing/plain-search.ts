/*
 * Finds a wire's route on a grid with string-keyed sets and a small binary heap. Items are added
 * and removed first; a query then derives from them which cells are taken and which are shared
 * with wires that end at the same place. A strict search that enters taken cells only to cross a
 * line runs first, and a freer one follows if it fails. The corners found are then straightened
 * against the same two sets, so these must stay as they are until the query is done.
 */
import type { Cell, ObstacleItem, PathQuery } from '#workers/protocol.ts'

/**
 * The order counts: it decides which of two equally dear ways is met first, and the index is what
 * `entries` stores as the direction of entry.
 */
const STEPS = [
  [0, 1],
  [1, 0],
  [0, -1],
  [-1, 0],
] as const

const key = ({ x, y }: Cell) => `${x},${y}`
const isSame = (a: Cell, b: Cell) => a.x === b.x && a.y === b.y

/**
 * The way-finding rules written down as plainly as they can be, without a thought for speed. For tests: the worker's
 * search must find the same routes, cell by cell.
 */
export class PlainSearch {
  private obstacles = new Set<string>()
  private readonly pins = new Set<string>()
  /**
   * One direction a cell: where two lines cover the same cell, the one added last counts.
   */
  private readonly lineDirections = new Map<string, 0 | 1>()
  private readonly routes = new Map<string, ObstacleItem>()
  /**
   * Both are built anew by each `findCells`, from the obstacles known at that time.
   */
  private taken = new Set<string>()
  private shared = new Set<string>()

  add(item: ObstacleItem) {
    for (const cell of item.cells) {
      this.obstacles.add(key(cell))
      if (item.isLine && 'd' in cell) this.lineDirections.set(key(cell), cell.d)
      if (item.isPin) this.pins.add(key(cell))
    }
    // A line without an id or without both ends still blocks, but its track can't be shared.
    if (item.isLine && item.lineId && item.startPoint && item.endPoint) this.routes.set(item.lineId, item)
  }

  remove(item: ObstacleItem) {
    for (const cell of item.cells) {
      if (item.isLine) this.lineDirections.delete(key(cell))
      if (item.isPin) this.pins.delete(key(cell))
      // Has to come after the two deletes above: a cell stays blocked while a pin or a line is
      // still noted there, even if a device is what goes.
      if (!this.pins.has(key(cell)) && !this.lineDirections.has(key(cell))) this.obstacles.delete(key(cell))
    }
    if (item.lineId) this.routes.delete(item.lineId)
  }

  findCells({ lineId, start, end, exemptCells }: PathQuery): Cell[] {
    this.taken = new Set(this.obstacles)
    this.shared = new Set()
    for (const [id, { startPoint, endPoint, cells }] of this.routes) {
      if (id === lineId) continue
      // One common end is enough. The whole track then stops blocking and costs nothing per cell,
      // whereas exempt cells below are merely free and still cost 1.
      if (![start, end].some((cell) => isSame(cell, startPoint!) || isSame(cell, endPoint!))) continue
      for (const cell of cells) {
        this.taken.delete(key(cell))
        this.shared.add(key(cell))
      }
    }
    for (const cell of exemptCells) this.taken.delete(key(cell))

    if (isSame(start, end)) return [start]
    if (start.x === end.x || start.y === end.y) {
      const apart = Math.abs(start.x - end.x) + Math.abs(start.y - end.y)
      // From 4,0 to 6,0 this is 5,0, the cell between. For neighbours 4,0 and 5,0 it rounds down
      // to 4,0, one of the ends.
      const middle = { x: Math.floor((start.x + end.x) / 2), y: Math.floor((start.y + end.y) / 2) }
      if (apart <= 2 && !this.taken.has(key(middle))) return [start, end]
    }
    // The second search may enter any cell at a price, so obstacles can't shut it in and it does
    // reach the end.
    const found = this.search(start, end, 2700) ?? this.search(start, end, Infinity)!
    return this.straighten(found)
  }

  private search(start: Cell, end: Cell, limit: number): Cell[] | null {
    const isStrict = limit < Infinity
    const heap: { priority: number; cell: Cell; g: number }[] = []
    const best = new Map([[key(start), 0]])
    const entries = new Map<string, number>()
    const parents = new Map<string, Cell>()
    push(heap, { priority: 0, cell: start, g: 0 })
    for (let iteration = 1; heap.length > 0; iteration++) {
      // Outdated entries count towards the limit too, because this comes before they are skipped.
      if (isStrict && iteration > limit) return null
      const { cell, g } = pop(heap)
      // A cheaper way to this cell was pushed later and has been handled already; the heap keeps
      // the old entry.
      if (g > best.get(key(cell))!) continue
      if (isSame(cell, end)) return rebuild(start, end, parents)
      const k = entries.get(key(cell))
      for (const [w, [dx, dy]] of STEPS.entries()) {
        const p = { x: cell.x + dx, y: cell.y + dy }
        let extra = 0
        if (this.taken.has(key(p))) {
          const line = this.lineDirections.get(key(p))
          const orientation = dx !== 0 ? 0 : 1
          // A pin outweighs a line on the same cell. Crossing a line at a right angle costs 3,
          // running along it 9, as does a device.
          if (this.pins.has(key(p))) extra = 40
          else if (line !== undefined && line !== orientation) extra = 3
          else extra = 9
          if (isStrict && extra !== 3) continue
        }
        const cost = g + (this.shared.has(key(p)) ? 0 : 1) + (k !== undefined && w !== k ? 4 : 0) + extra
        if (cost >= (best.get(key(p)) ?? Infinity)) continue
        entries.set(key(p), w)
        parents.set(key(p), cell)
        best.set(key(p), cost)
        // The estimate gets `k`, the direction into `cell`, and not `w`. This shapes the order in
        // which cells are taken, and so the route.
        push(heap, { priority: cost + heuristic(p, end, k), cell: p, g: cost })
      }
    }
    return null
  }

  private straighten(found: Cell[]): Cell[] {
    if (found.length < 4) return found
    let path = found
    for (let pass = 0; pass < 64; pass++) {
      const shorter = this.straightenOnce(path)
      if (!shorter) break
      path = shorter
    }
    // Compares with the last corner kept, not with the last one seen, so a run of several needless
    // points goes as a whole.
    const kept = [path[0]!]
    for (let i = 1; i < path.length - 1; i++) {
      const [before, here, after] = [kept.at(-1)!, path[i]!, path[i + 1]!]
      if (isSame(before, here)) continue
      if (before.x === here.x && here.x === after.x) continue
      if (before.y === here.y && here.y === after.y) continue
      kept.push(here)
    }
    if (!isSame(kept.at(-1)!, path.at(-1)!)) kept.push(path.at(-1)!)
    return kept
  }

  private straightenOnce(path: Cell[]): Cell[] | null {
    for (let i = 0; i + 3 < path.length; i++) {
      const [o, y, h, d] = [path[i]!, path[i + 1]!, path[i + 2]!, path[i + 3]!]
      const form = direction(o, y) + direction(y, h) + direction(h, d)
      if (form !== 'hvh' && form !== 'vhv') continue
      // With 0,0 3,0 3,2 6,2 the first choice is 0,2 and the second 6,0. Either one replaces both
      // middle corners.
      const first = form === 'hvh' ? { x: o.x, y: h.y } : { x: h.x, y: o.y }
      const second = form === 'hvh' ? { x: d.x, y: o.y } : { x: o.x, y: d.y }
      const isLastOnly = i + 3 === path.length - 1 && i !== 0
      const corners = isLastOnly ? [second, first] : [first, second]
      // A step on a shared track stays, since moving it would take the wire off that track.
      if ([...walk(o, y), ...walk(y, h), ...walk(h, d)].some((cell) => this.shared.has(key(cell)))) continue
      for (const corner of corners)
        if (this.isClear(o, corner) && this.isClear(corner, d))
          return [...path.slice(0, i + 1), corner, ...path.slice(i + 3)]
    }
    return null
  }

  private isClear(from: Cell, to: Cell): boolean {
    const orientation = direction(from, to) === 'h' ? 0 : 1
    return walk(from, to).every((cell) => {
      if (!this.taken.has(key(cell))) return true
      const line = this.lineDirections.get(key(cell))
      // A line may be crossed at a right angle, but not where a pin lies as well.
      return line !== undefined && line !== orientation && !this.pins.has(key(cell))
    })
  }
}

const direction = (a: Cell, b: Cell) => (a.y === b.y && a.x !== b.x ? 'h' : a.x === b.x && a.y !== b.y ? 'v' : '-')

/** Every cell on the way, without the first. */
function walk(from: Cell, to: Cell): Cell[] {
  const cells: Cell[] = []
  let { x, y } = from
  while (x !== to.x || y !== to.y) {
    x += Math.sign(to.x - x)
    y += Math.sign(to.y - y)
    cells.push({ x, y })
  }
  return cells
}

function heuristic(p: Cell, end: Cell, k: number | undefined): number {
  const distance = Math.abs(end.x - p.x) + Math.abs(end.y - p.y)
  if (k === undefined) return distance
  const [dx, dy] = STEPS[k]!
  // Equal only if the end lies exactly ahead. Entered by a step to the right, 0,0 is 5 from 5,0,
  // but 7 + 4 = 11 from 5,2. As shared cells cost nothing, this can exceed the real cost, so the
  // first way found need not be the cheapest.
  return Math.sign(end.x - p.x) === dx && Math.sign(end.y - p.y) === dy ? distance : distance + 4
}

function rebuild(start: Cell, end: Cell, parents: Map<string, Cell>): Cell[] {
  const all = [end]
  // Ends only because start and end differ and the start never gets a parent: no cost is below its
  // 0.
  while (!isSame(all[0]!, start)) all.unshift(parents.get(key(all[0]!))!)
  return all.filter((cell, i) => {
    const [before, after] = [all[i - 1], all[i + 1]]
    // Going back on itself keeps the same letter, so such a turning point is told by equal
    // neighbours.
    return !before || !after || direction(before, cell) !== direction(cell, after) || isSame(before, after)
  })
}

type Heap = { priority: number; cell: Cell; g: number }[]

function push(heap: Heap, entry: Heap[number]) {
  heap.push(entry)
  let at = heap.length - 1
  while (at > 0) {
    const parent = Math.floor((at - 1) / 2)
    // An entry doesn't rise past an equal one. This and the choice of the left child in `pop`
    // settle ties, and with them which route is found.
    if (heap[parent]!.priority <= heap[at]!.priority) break
    ;[heap[parent], heap[at]] = [heap[at]!, heap[parent]!]
    at = parent
  }
}

/**
 * The heap must not be empty. The last entry moves to the top and sinks until no child is smaller.
 */
function pop(heap: Heap): Heap[number] {
  const root = heap[0]!
  const last = heap.pop()!
  if (heap.length === 0) return root
  heap[0] = last
  let at = 0
  for (;;) {
    const [left, right] = [2 * at + 1, 2 * at + 2]
    let least = left
    if (right < heap.length && heap[right]!.priority < heap[left]!.priority) least = right
    if (least >= heap.length || heap[least]!.priority >= heap[at]!.priority) return root
    ;[heap[least], heap[at]] = [heap[at]!, heap[least]!]
    at = least
  }
}
