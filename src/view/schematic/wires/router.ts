import type { Point } from '#view/schematic/model/scene-json.ts'
import { GRID } from '#view/schematic/model/symbol-shape.ts'
import { BLOCKED, cellOf, DOORSTEP, Ground, KNOT, LEVEL, OUTSIDE, SHOWN, TAKEN, TEXT, UPRIGHT } from './ground.ts'
import type { GridRoute, RouteMode } from './route.ts'
import { StateHeap } from './state-heap.ts'

/** Cells around both ends in which a way is looked for, the narrow windows first. */
const MARGINS = [4, 8, 16, 24, 32]

/** Each in cells that a line is made longer to avoid it. */
const TURN = 0.2
/** Among other lines, where each bend makes a drawing harder to follow. */
const TURN_AMONG_LINES = 1.5
/** For each of them that it crosses. */
const CROSSING = 0.5
/** For each cell beside the strip between both ends. */
const ASIDE = 0.08
/** For each blocked cell next to the line. */
const CROWDED = 0.18
/** For each cell on which it runs over a text. */
const ON_TEXT = 1.5
/** For a line that leaves a terminal along the edge of its symbol. */
const SIDEWAYS = 4
/** For a bend on another net's doorstep. */
const ON_DOORSTEP = 8
/** For each place at which the line looks joined to another net, where no way without one is left. */
const TOUCH = 20
/** For each cell beside the way that a hand has shown. */
const ASTRAY = 0.3

/** Cells of the largest window. The ends of a line lie that far apart on no sheet that a hand has drawn. */
const MOST_CELLS = 1_000_000
/** Steps that the search for one way may take in all its windows: a phone stands still meanwhile. */
const MOST_STEPS = 250_000
const FEW_STEPS = 400

/** The four ways on, as the search numbers them: right, left, down, up. Number 4 is the start's: none yet. */
const DX = [1, -1, 0, 0]
const DY = [0, 0, 1, -1]
/** Bits of the lines that run the same way. */
const LANES = [LEVEL, LEVEL, UPRIGHT, UPRIGHT]
const NO_DIRECTION = 4
const STATES = 5

/**
 * A way along the grid from one place to another and around the symbols, as its corners with both ends. Empty when
 * there is none, or none within reach.
 */
export function findGridRoute(route: GridRoute): Point[] {
  const { start, end, terminals, foreign = [], hand = [] } = route
  const from = searchEnd(start, terminals?.[0])
  const to = searchEnd(end, terminals?.[1])
  if (from.x === to.x && from.y === to.y) return [start, end]
  const shown = [from, to, ...hand.map(cellOf)]
  const [xs, ys] = [shown.map(({ x }) => x), shown.map(({ y }) => y)]
  for (const mayTouch of foreign.length > 0 ? [false, true] : [true]) {
    let stepsLeft = MOST_STEPS
    for (const margin of MARGINS) {
      const window = {
        minX: Math.min(...xs) - margin,
        maxX: Math.max(...xs) + margin,
        minY: Math.min(...ys) - margin,
        maxY: Math.max(...ys) + margin,
      }
      if ((window.maxX - window.minX + 3) * (window.maxY - window.minY + 3) > MOST_CELLS) return []
      const search = new Search(from, to, route, new Ground(window, from, to, route), mayTouch)
      const way = search.run(stepsLeft)
      stepsLeft -= search.steps
      if (way) return corners(way).map(({ x, y }) => ({ x: x * GRID, y: y * GRID }))
      if (!search.hasMetRim || isHemmedIn(from, to, route, search.ground)) break
    }
  }
  return []
}

/** A terminal at the edge of its symbol may be left along the edge. From others a line first has to come out. */
function searchEnd(approach: Point, terminal = approach): Point {
  const [outside, inside] = [cellOf(approach), cellOf(terminal)]
  return Math.abs(outside.x - inside.x) + Math.abs(outside.y - inside.y) === 1 ? inside : outside
}

/** Whether no way leads far from the end. Looking from the start finds that out only after all the rest. */
function isHemmedIn(from: Point, to: Point, route: GridRoute, ground: Ground): boolean {
  const { start, end, terminals } = route
  const back = { ...route, start: end, end: start, ...(terminals && { terminals: terminals.toReversed() as never }) }
  const search = new Search(to, from, back, ground, false)
  return !search.run(FEW_STEPS) && !search.hasMetRim && !search.isWeary
}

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

/** One search runs at a time, and all use the same room: a phone would be busy clearing theirs away. */
let TABLES = { costs: new Float64Array(0), parents: new Int32Array(0), closed: new Uint8Array(0) }

/** A* over the cells of a window. The same cell entered from another side is another state, since turns cost. */
class Search {
  /** A wider window could show more. */
  hasMetRim = false
  private readonly from: Point
  private readonly to: Point
  private readonly routeMode: RouteMode
  private readonly isShown: boolean
  private readonly turnCost: number
  /** How the line comes from its first terminal, and how it goes to its last one. */
  private readonly leaves: number
  private readonly arrives: number
  private readonly isAtTerminal: { start: boolean; end: boolean }
  /** There were more steps to take than it might. */
  isWeary = false
  steps = 0
  readonly ground: Ground
  private readonly mayTouch: boolean
  /** By state: the least cost so far, 0 for none, and the state that it was reached from. */
  private readonly costs: Float64Array
  private readonly parents: Int32Array
  private readonly closed: Uint8Array
  private readonly open = new StateHeap()

  constructor(
    from: Point,
    to: Point,
    { start, end, routeMode = 'h', terminals, foreign, hand }: GridRoute,
    ground: Ground,
    mayTouch: boolean,
  ) {
    this.from = from
    this.to = to
    this.routeMode = routeMode
    this.isShown = hand !== undefined
    this.turnCost = foreign ? TURN_AMONG_LINES : TURN
    const [first, last] = (terminals ?? [start, end]).map(cellOf) as [Point, Point]
    this.leaves = directionOf(first, cellOf(start))
    this.arrives = directionOf(cellOf(end), last)
    this.isAtTerminal = { start: isSame(from, first), end: isSame(to, last) }
    this.ground = ground
    this.mayTouch = mayTouch
    const states = ground.cells.length * STATES
    if (TABLES.closed.length < states)
      TABLES = { costs: new Float64Array(states), parents: new Int32Array(states), closed: new Uint8Array(states) }
    this.costs = TABLES.costs.fill(0, 0, states)
    this.parents = TABLES.parents
    this.closed = TABLES.closed.fill(0, 0, states)
  }

  /** Every cell of the way. */
  run(mostSteps: number): Point[] | undefined {
    const { ground, costs, parents, closed, open, from, to, isShown } = this
    const { cells, width, left, top } = ground
    const goal = ground.indexOf(to)
    const start = ground.indexOf(from) * STATES + NO_DIRECTION
    const steps = [1, -1, width, -width]
    const upright = this.routeMode === 'v'
    const strip = upright ? [from.x, to.x] : [from.y, to.y]
    const low = Math.min(...strip)
    const high = Math.max(...strip)
    parents[start] = -1
    open.push(start, this.estimate(from.x, from.y, NO_DIRECTION))
    while (this.steps < mostSteps) {
      const state = open.pop()
      if (state < 0) return undefined
      if (closed[state]) continue
      closed[state] = 1
      this.steps++
      const direction = state % STATES
      const cell = (state - direction) / STATES
      if (cell === goal) return this.wayTo(state)
      const here = cells[cell]!
      const comes = direction === NO_DIRECTION ? this.leaves : direction
      const x = (cell % width) + left
      const y = Math.floor(cell / width) + top
      for (const way of this.ranked(x, y, direction)) {
        // It never pays to come again to where a shorter way has led.
        const next = cell + steps[way]!
        const nextState = next * STATES + way
        if (closed[nextState]) continue
        const there = cells[next]!
        if (there & (BLOCKED | OUTSIDE)) {
          if (there & OUTSIDE) this.hasMetRim = true
          continue
        }
        const bends = comes !== way && comes !== NO_DIRECTION
        const bendsAtStart = bends && direction === NO_DIRECTION
        const bendsAtEnd = next === goal && this.arrives !== way && this.arrives !== NO_DIRECTION
        const touches =
          (there & (KNOT | LANES[way]!)) > 0 || (bends && (here & TAKEN) > 0) || (bendsAtEnd && (there & TAKEN) > 0)
        if (touches && !this.mayTouch) continue
        const nextX = x + DX[way]!
        const nextY = y + DY[way]!
        const turn = direction === NO_DIRECTION || direction === way ? 0 : this.turnCost
        const crowd =
          (cells[next + 1]! & BLOCKED) +
          (cells[next - 1]! & BLOCKED) +
          (cells[next + width]! & BLOCKED) +
          (cells[next - width]! & BLOCKED)
        let cost = costs[state]! + 1 + turn + CROWDED * crowd
        if (isShown) cost += there & SHOWN ? 0 : ASTRAY
        else if (this.turnCost === TURN) {
          const across = upright ? nextX : nextY
          cost += ASIDE * (across < low ? low - across : across > high ? across - high : 0)
        }
        if (bendsAtStart && this.isAtTerminal.start) cost += SIDEWAYS
        if (bendsAtEnd && this.isAtTerminal.end) cost += SIDEWAYS
        if (there & TAKEN) cost += CROSSING
        if (there & TEXT) cost += ON_TEXT
        if (touches) cost += TOUCH
        if (bends && here & DOORSTEP) cost += ON_DOORSTEP
        if (costs[nextState] && cost >= costs[nextState]!) continue
        costs[nextState] = cost
        parents[nextState] = state
        open.push(nextState, cost + this.estimate(nextX, nextY, way))
      }
    }
    this.isWeary = true
    return undefined
  }

  /** No more than what the rest of the way costs. */
  private estimate(x: number, y: number, direction: number) {
    const [dx, dy] = [this.to.x - x, this.to.y - y]
    const far = Math.abs(dx) + Math.abs(dy)
    if (far === 0 || this.turnCost === TURN) return far
    const leadsThere = direction === NO_DIRECTION || (direction < 2 ? DX[direction]! * dx > 0 : DY[direction]! * dy > 0)
    return far + (leadsThere && (dx === 0 || dy === 0) ? 0 : this.turnCost)
  }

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
      way.push(this.ground.cellAt(cell))
    }
    return way.reverse()
  }
}

const isSame = (a: Point, b: Point) => a.x === b.x && a.y === b.y

/** From one cell towards another on the same row or column. */
function directionOf(from: Point, to: Point): number {
  const [x, y] = [Math.sign(to.x - from.x), Math.sign(to.y - from.y)]
  const way = DX.findIndex((dx, i) => dx === x && DY[i] === y)
  return way < 0 ? NO_DIRECTION : way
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
