import { BucketQueue } from './bucket-queue.ts'
import {
  CAPTION,
  DEVICE,
  FLAGS,
  type GroundMap,
  type GroundPlan,
  indexIn,
  LEVEL,
  OUTSIDE,
  OWN_DEVICE,
  ROOM,
  SCREW,
  SCREW_UPRIGHT,
  UPRIGHT,
} from './ground-plan.ts'
import type { Cell, PathQuery } from './protocol.ts'

/** On top of 1 a cell. */
const TURN = 8
const CROSSING = 4
const CONFLICT = 120
/** Across another terminal a wire looks as if it were joined there. */
const SCREW_COST = 400
/** A turn between the wire's terminal and the one beside it: it could come from either. The least of the flaws. */
const SQUEEZE = 40
/** So many more cells of a device may be covered for each terminal that is left alone. */
const ROUND_A_SCREW = 3
const CAPTION_COST = 110
const DEVICE_COST = 60
const OUTSIDE_COST = 4
/** For a search that must not cross devices: more than any detour. */
const BARRED = 5000
/** Steps in which a better way than the present one is looked for: across a large panel all would take seconds. */
const PATIENCE = 10_000
/** No way that anyone would want costs as much. */
const DEAREST = 200_000

/** Right, down, left, up. */
const DX = [1, 0, -1, 0] as const
const DY = [0, 1, 0, -1] as const

/** What a step onto a cell costs, by what lies there: across and upright. */
const stepCosts = (device: number) =>
  [LEVEL, UPRIGHT].map((along) =>
    Uint16Array.from({ length: FLAGS }, (_, flags) => {
      const crossed = flags & (LEVEL | UPRIGHT) & ~along
      return (
        1 +
        (flags & along ? CONFLICT : crossed ? CROSSING : 0) +
        (flags & (along === UPRIGHT ? SCREW_UPRIGHT : SCREW) ? SCREW_COST : 0) +
        (flags & CAPTION ? CAPTION_COST : 0) +
        (flags & DEVICE ? device : 0) +
        (flags & OUTSIDE ? OUTSIDE_COST : 0)
      )
    }),
  )
const STEP = stepCosts(DEVICE_COST)
const STEP_AROUND_DEVICES = stepCosts(BARRED)
/** Right at its terminal a wire would turn inside its sleeve: that counts twice, and on the device it covers letters. */
const TURN_COSTS = Uint16Array.from(
  { length: FLAGS },
  (_, flags) =>
    TURN + (flags & (LEVEL | UPRIGHT) ? CONFLICT : 0) + (flags & OWN_DEVICE ? DEVICE_COST : flags & ROOM ? TURN : 0),
)

interface Verdict {
  cost: number
  /** Hard to follow: it runs along a wire of another net, turns on one, or crosses a screw, device or caption. */
  isFlawed: boolean
  /** Cells of devices that it covers. */
  devices: number
  /** Terminals that it seems to be joined to, though it isn't. */
  screws: number
}

/** A way that is easier to follow than the one found, if there is any. */
export const lookAgain = (plan: GroundPlan, query: PathQuery, path: readonly Cell[]): readonly Cell[] =>
  plan.show(query, (map) => betterWay(map, query, path)) ?? path

function betterWay(map: GroundMap, query: PathQuery, path: readonly Cell[]): readonly Cell[] | null {
  if (path.length < 2 || path.some((cell) => indexIn(map, cell) < 0)) return null
  const found = judge(map, path)
  if (!found.isFlawed && !query.present) return null
  const limits = [
    [STEP, found.cost],
    [STEP_AROUND_DEVICES, found.cost + found.devices * (BARRED - DEVICE_COST)],
  ] as const
  // A way into the middle of a device is dear only at its end: begun there, the search doesn't look everywhere before.
  const isBackwards = isInMiddle(map, query.end)
  const [start, end] = isBackwards ? [query.end, query.start] : [query.start, query.end]
  for (const [costs, limit] of limits) {
    const better = search(map, start, end, costs, Math.min(limit, DEAREST), query.present ? PATIENCE : Infinity)
    if (!better) return null
    if (isBackwards) better.reverse()
    const { cost, devices, screws } = judge(map, better)
    if (devices <= found.devices + ROUND_A_SCREW * Math.max(0, found.screws - screws))
      return cost < found.cost ? better : null
  }
  return null
}

/** Whether the device covers the places beyond the pin's own on all sides. */
const isInMiddle = (map: GroundMap, { x, y }: Cell) =>
  DX.every((dx, direction) => {
    const at = indexIn(map, { x: x + 3 * dx, y: y + 3 * DY[direction]! })
    return at >= 0 && (map.flags[at]! & DEVICE) > 0
  })

/** What a turn right beside the wire's own pin costs when another terminal comes next, unless it is the other end. */
function squeeze({ width, flags }: GroundMap, at: number, pinAt: number, otherAt: number): number {
  const step = Math.abs(at - pinAt)
  if (step !== 1 && step !== width) return 0
  const between = Math.abs(at - otherAt)
  return between !== 1 && between !== width && flags[2 * at - pinAt]! & SCREW ? SQUEEZE : 0
}

function judge(map: GroundMap, path: readonly Cell[]): Verdict {
  const verdict: Verdict = { cost: 0, isFlawed: false, devices: 0, screws: 0 }
  const [startAt, endAt] = [indexIn(map, path[0]!), indexIn(map, path.at(-1)!)]
  const add = (cost: number) => {
    verdict.cost += cost
    if (cost >= SQUEEZE) verdict.isFlawed = true
  }
  for (const [at, to] of path.entries()) {
    const from = path[at - 1]
    if (!from) continue
    const corner = indexIn(map, from)
    if (at > 1) {
      const squeezed = squeeze(map, corner, startAt, endAt) + squeeze(map, corner, endAt, startAt)
      add(TURN_COSTS[map.flags[corner]!]! + squeezed)
      verdict.screws += squeezed / SQUEEZE
    }
    const upright = from.x === to.x ? 1 : 0
    let { x, y } = from
    while (x !== to.x || y !== to.y) {
      x += Math.sign(to.x - x)
      y += Math.sign(to.y - y)
      const flags = map.flags[indexIn(map, { x, y })]!
      add(STEP[upright]![flags]!)
      if (flags & DEVICE) verdict.devices++
      if (flags & (upright ? SCREW_UPRIGHT : SCREW)) verdict.screws++
    }
  }
  return verdict
}

/** How a state was entered: the direction, and these bits. */
const WAS_UPRIGHT = 4
const START = 8
const DONE = 16

const queue = new BucketQueue()
/** By state. What an earlier search left is known by its number. */
let best = new Int32Array(0)
let reached = new Int32Array(0)
let entry = new Int8Array(0)
let searches = 0

/**
 * The cheapest way, if it costs less than `limit` and is found in so many steps. A cell has two states, entered across and upright: what a turn costs
 * depends on where it is made.
 */
function search(
  map: GroundMap,
  start: Cell,
  end: Cell,
  costs: readonly Uint16Array[],
  limit: number,
  most: number,
): Cell[] | null {
  const { width, height, flags } = map
  if (best.length < 2 * flags.length) {
    best = new Int32Array(2 * flags.length)
    reached = new Int32Array(2 * flags.length)
    entry = new Int8Array(2 * flags.length)
  }
  searches++
  queue.clear(limit)
  const endAt = indexIn(map, end)
  const endColumn = end.x - map.left
  const endRow = end.y - map.top
  const startAt = indexIn(map, start)
  for (const upright of [0, 1]) {
    const state = 2 * startAt + upright
    best[state] = 0
    reached[state] = searches
    entry[state] = START
    queue.push(Math.abs(start.x - end.x) + Math.abs(start.y - end.y), state)
  }
  let steps = 0
  for (let state = queue.pop(); state >= 0 && steps < most; state = queue.pop()) {
    // Found a cheaper way after it was pushed, it has had its turn already.
    if (entry[state]! & DONE) continue
    entry[state]! |= DONE
    steps++
    const at = state >> 1
    if (at === endAt) return cornersTo(map, state)
    const cost = best[state]!
    const column = at % width
    const row = (at - column) / width
    for (let direction = 0; direction < 4; direction++) {
      const toColumn = column + DX[direction]!
      const toRow = row + DY[direction]!
      if (toColumn < 0 || toRow < 0 || toColumn >= width || toRow >= height) continue
      const next = toRow * width + toColumn
      const upright = direction & 1
      const turn =
        upright === (state & 1)
          ? 0
          : TURN_COSTS[flags[at]!]! + squeeze(map, at, startAt, endAt) + squeeze(map, at, endAt, startAt)
      const total = cost + turn + costs[upright]![flags[next]!]!
      const nextState = 2 * next + upright
      if (reached[nextState] === searches && total >= best[nextState]!) continue
      const priority = total + estimate(endColumn - toColumn, endRow - toRow, direction)
      if (priority >= limit) continue
      best[nextState] = total
      reached[nextState] = searches
      entry[nextState] = direction | (state & 1 ? WAS_UPRIGHT : 0)
      queue.push(priority, nextState)
    }
  }
  return null
}

/** The way that is left, with the turns that it needs at least. */
function estimate(dx: number, dy: number, direction: number): number {
  const ahead = direction & 1 ? dy * DY[direction]! : dx * DX[direction]!
  const aside = direction & 1 ? dx : dy
  const turns = ahead < 0 ? 2 : aside === 0 ? 0 : 1
  return Math.abs(dx) + Math.abs(dy) + TURN * turns
}

function cornersTo({ left, top, width }: GroundMap, last: number): Cell[] {
  const cells: Cell[] = []
  let state = last
  let upright = -1
  for (;;) {
    const at = state >> 1
    const from = entry[state]!
    const isStart = (from & START) > 0
    if (isStart || (state & 1) !== upright) cells.push({ x: left + (at % width), y: top + Math.floor(at / width) })
    if (isStart) return cells.reverse()
    upright = state & 1
    const direction = from & 3
    state = 2 * (at - DX[direction]! - DY[direction]! * width) + (from & WAS_UPRIGHT ? 1 : 0)
  }
}
