import type { Point } from '#view/schematic/model/scene-json.ts'
import { GRID } from '#view/schematic/model/symbol-shape.ts'

/** What a symbol occupies, in scene units. A line may run along its right and lower edge, not along the others. */
export interface ObstacleBox {
  minX: number
  maxX: number
  minY: number
  maxY: number
}

/** Horizontal or vertical first. */
export type RouteMode = 'h' | 'v'

export interface GridRoute {
  start: Point
  end: Point
  routeMode?: RouteMode
  obstacles?: readonly ObstacleBox[]
  /** The anchors of lines that it had better not run on. */
  others?: readonly (readonly Point[])[]
}

/** Cells around both ends in which a way is looked for, the narrow windows first. */
const MARGINS = [4, 8, 16, 24, 32]

/** Each in cells that a line is made longer to avoid it. */
const TURN = 0.2
/** For each cell beside the strip between both ends. */
const ASIDE = 0.08
/** For each blocked cell next to the line. */
const CROWDED = 0.18
/** For each cell on which another line runs the same way: two lines on top of each other look like one. */
const SHARED = 1

/** Cells of the largest window. The ends of a line lie that far apart on no sheet that a hand has drawn. */
const MOST_CELLS = 1_000_000
/** Steps that one search may take. */
const MOST_STEPS = 400_000

/** The four ways on, as the search numbers them: right, left, down, up. Number 4 is the start's: none yet. */
const DX = [1, -1, 0, 0]
const DY = [0, 0, 1, -1]
const NO_DIRECTION = 4
const STATES = 5

/**
 * A way along the grid from one place to another and around the symbols, as its corners with both ends. Empty when
 * there is none, or none within reach.
 */
export function findGridRoute({ start, end, routeMode = 'h', obstacles = [], others = [] }: GridRoute): Point[] {
  const from = cellOf(start)
  const to = cellOf(end)
  if (from.x === to.x && from.y === to.y) return [start, end]
  for (const margin of MARGINS) {
    const window = {
      minX: Math.min(from.x, to.x) - margin,
      maxX: Math.max(from.x, to.x) + margin,
      minY: Math.min(from.y, to.y) - margin,
      maxY: Math.max(from.y, to.y) + margin,
    }
    if ((window.maxX - window.minX + 3) * (window.maxY - window.minY + 3) > MOST_CELLS) return []
    const way = new Search(from, to, routeMode, window, obstacles, others).run()
    if (way) return corners(way).map(({ x, y }) => ({ x: x * GRID, y: y * GRID }))
  }
  return []
}

const cellOf = ({ x, y }: Point): Point => ({ x: Math.round(x / GRID), y: Math.round(y / GRID) })

/** Leaves out what lies on a straight line between its neighbours. */
function corners(way: readonly Point[]): Point[] {
  const kept = [way[0]!]
  way.slice(1, -1).forEach((cell, i) => {
    const last = kept.at(-1)!
    const next = way[i + 2]!
    const straight = (last.x === cell.x && cell.x === next.x) || (last.y === cell.y && cell.y === next.y)
    if (!straight) kept.push(cell)
  })
  return [...kept, way.at(-1)!]
}

const FREE = 0
const BLOCKED = 1
const OUTSIDE = 2

/** Ways in which other lines run through a cell, as bits. */
const LEVEL = 1
const UPRIGHT = 2

/** A* over the cells of a window. The same cell entered from another side is another state, since turns cost. */
class Search {
  private readonly left: number
  private readonly top: number
  /** Of the window with a rim of one cell, so that no neighbour needs a look at the edges. */
  private readonly width: number
  private readonly ground: Uint8Array
  /** Empty when there are no other lines. */
  private readonly lanes: Uint8Array
  /** By state: the least cost so far, 0 for none, and the state that it was reached from. */
  private readonly costs: Float64Array
  private readonly parents: Int32Array
  private readonly closed: Uint8Array
  private readonly open = new Heap()
  private readonly from: Point
  private readonly to: Point
  private readonly routeMode: RouteMode

  constructor(
    from: Point,
    to: Point,
    routeMode: RouteMode,
    window: ObstacleBox,
    obstacles: readonly ObstacleBox[],
    others: readonly (readonly Point[])[],
  ) {
    this.from = from
    this.to = to
    this.routeMode = routeMode
    this.left = window.minX - 1
    this.top = window.minY - 1
    this.width = window.maxX - window.minX + 3
    const height = window.maxY - window.minY + 3
    const cells = this.width * height
    this.ground = new Uint8Array(cells)
    this.costs = new Float64Array(cells * STATES)
    this.parents = new Int32Array(cells * STATES)
    this.closed = new Uint8Array(cells * STATES)
    const { ground, width } = this
    for (const box of obstacles) {
      const left = Math.max(window.minX, Math.floor(box.minX / GRID)) - this.left
      const right = Math.min(window.maxX, Math.ceil(box.maxX / GRID) - 1) - this.left
      const top = Math.max(window.minY, Math.floor(box.minY / GRID)) - this.top
      const bottom = Math.min(window.maxY, Math.ceil(box.maxY / GRID) - 1) - this.top
      if (left <= right)
        for (let y = top; y <= bottom; y++) ground.fill(BLOCKED, y * width + left, y * width + right + 1)
    }
    ground[this.indexOf(from)] = FREE
    ground[this.indexOf(to)] = FREE
    this.lanes = new Uint8Array(others.length > 0 ? cells : 0)
    for (const other of others) this.markLanes(other, window)
    ground.fill(OUTSIDE, 0, width)
    ground.fill(OUTSIDE, cells - width)
    for (let cell = 0; cell < cells; cell += width) ground[cell] = ground[cell + width - 1] = OUTSIDE
  }

  private markLanes(anchors: readonly Point[], window: ObstacleBox) {
    for (let i = 1; i < anchors.length; i++) {
      const [a, b] = [cellOf(anchors[i - 1]!), cellOf(anchors[i]!)]
      const [left, right] = [Math.max(window.minX, Math.min(a.x, b.x)), Math.min(window.maxX, Math.max(a.x, b.x))]
      const [top, bottom] = [Math.max(window.minY, Math.min(a.y, b.y)), Math.min(window.maxY, Math.max(a.y, b.y))]
      const way = a.y === b.y ? LEVEL : UPRIGHT
      for (let y = top; y <= bottom; y++) for (let x = left; x <= right; x++) this.lanes[this.indexOf({ x, y })]! |= way
    }
  }

  private indexOf = ({ x, y }: Point) => (y - this.top) * this.width + x - this.left

  /** Every cell of the way. */
  run(): Point[] | undefined {
    const { ground, lanes, width, costs, parents, closed, open, from, to } = this
    const goal = this.indexOf(to)
    const start = this.indexOf(from) * STATES + NO_DIRECTION
    const steps = [1, -1, width, -width]
    const upright = this.routeMode === 'v'
    const strip = upright ? [from.x, to.x] : [from.y, to.y]
    const low = Math.min(...strip)
    const high = Math.max(...strip)
    parents[start] = -1
    open.push(start, this.estimate(from.x, from.y))
    for (let taken = 0; taken < MOST_STEPS; ) {
      const state = open.pop()
      if (state < 0) return undefined
      if (closed[state]) continue
      closed[state] = 1
      taken++
      const direction = state % STATES
      const cell = (state - direction) / STATES
      if (cell === goal) return this.wayTo(state)
      const x = (cell % width) + this.left
      const y = Math.floor(cell / width) + this.top
      for (const way of this.ranked(x, y, direction)) {
        const next = cell + steps[way]!
        if (ground[next]) continue
        const nextX = x + DX[way]!
        const nextY = y + DY[way]!
        const across = upright ? nextX : nextY
        const aside = across < low ? low - across : across > high ? across - high : 0
        const crowd =
          (ground[next + 1]! & BLOCKED) +
          (ground[next - 1]! & BLOCKED) +
          (ground[next + width]! & BLOCKED) +
          (ground[next - width]! & BLOCKED)
        const turn = direction !== NO_DIRECTION && direction !== way ? TURN : 0
        const isShared = lanes.length > 0 && lanes[next]! & lanes[cell]! & (way < 2 ? LEVEL : UPRIGHT)
        const cost = costs[state]! + 1 + turn + ASIDE * aside + CROWDED * crowd + (isShared ? SHARED : 0)
        const nextState = next * STATES + way
        if (costs[nextState] && cost >= costs[nextState]!) continue
        costs[nextState] = cost
        parents[nextState] = state
        open.push(nextState, cost + this.estimate(nextX, nextY))
      }
    }
    return undefined
  }

  private estimate = (x: number, y: number) => Math.abs(x - this.to.x) + Math.abs(y - this.to.y)

  /** The ways on, the most promising first: of equally long lines the first one found stays. */
  private ranked(x: number, y: number, direction: number): readonly number[] {
    const towardsX = Math.sign(this.to.x - x)
    const towardsY = Math.sign(this.to.y - y)
    const key = (direction * 3 + towardsX + 1) * 3 + towardsY + 1
    const table = RANKINGS[this.routeMode]
    table[key] ??= rank(this.routeMode, towardsX, towardsY, direction)
    return table[key]
  }

  private wayTo(state: number): Point[] {
    const way: Point[] = []
    for (let at = state; at >= 0; at = this.parents[at]!) {
      const cell = Math.floor(at / STATES)
      way.push({ x: (cell % this.width) + this.left, y: Math.floor(cell / this.width) + this.top })
    }
    return way.reverse()
  }
}

const RANKINGS: Record<RouteMode, number[][]> = { h: [], v: [] }

function rank(routeMode: RouteMode, towardsX: number, towardsY: number, direction: number): number[] {
  const score = (way: number) =>
    ((routeMode === 'h') === way < 2 ? 6 : 0) +
    (DX[way] && DX[way] === towardsX ? 4 : 0) +
    (DY[way] && DY[way] === towardsY ? 4 : 0) +
    (way === direction ? 2 : 0)
  return [0, 1, 2, 3].sort((a, b) => score(b) - score(a))
}

/** A binary heap of states, the least value on top. */
class Heap {
  private readonly states: number[] = []
  private readonly values: number[] = []

  push(state: number, value: number) {
    const { states, values } = this
    let at = states.length
    while (at > 0) {
      const parent = (at - 1) >> 1
      if (values[parent]! <= value) break
      states[at] = states[parent]!
      values[at] = values[parent]!
      at = parent
    }
    states[at] = state
    values[at] = value
  }

  /** -1 when it is empty. */
  pop(): number {
    const { states, values } = this
    if (states.length === 0) return -1
    const top = states[0]!
    const state = states.pop()!
    const value = values.pop()!
    const { length } = states
    if (length === 0) return top
    let at = 0
    for (;;) {
      let least = value
      let child = -1
      for (const lower of [2 * at + 1, 2 * at + 2])
        if (lower < length && values[lower]! < least) {
          least = values[lower]!
          child = lower
        }
      if (child < 0) break
      states[at] = states[child]!
      values[at] = values[child]!
      at = child
    }
    states[at] = state
    values[at] = value
    return top
  }
}
