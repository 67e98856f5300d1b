import {
  type Area,
  CAPTION,
  DEVICE,
  type GroundPlan,
  indexIn,
  LEVEL,
  OUTSIDE,
  OWN_DEVICE,
  ROOM,
  SCREW,
  UPRIGHT,
} from './ground-plan.ts'
import { OpenList } from './open-list.ts'
import type { Cell, PathQuery } from './protocol.ts'

/** On top of 1 a cell. */
const TURN = 8
const CROSSING = 4
const CONFLICT = 120
const CAPTION_COST = 40
const DEVICE_COST = 60
const OUTSIDE_COST = 4
/** For a search that must not cross devices: more than any detour. */
const BARRED = 5000

/** Cells around both ends within which a better way is looked for. */
const FARTHEST = 100
const LARGEST_AREA = 400_000

/** Right, down, left, up. */
const DX = [1, 0, -1, 0] as const
const DY = [0, 1, 0, -1] as const

/** What a step onto a cell costs, by what lies there: across and upright. */
const stepCosts = (device: number) =>
  [LEVEL, UPRIGHT].map((along) =>
    Uint16Array.from({ length: 256 }, (_, flags) => {
      const crossed = flags & (LEVEL | UPRIGHT) & ~along
      return (
        1 +
        (flags & along ? CONFLICT : crossed ? CROSSING : 0) +
        (flags & SCREW ? CONFLICT : 0) +
        (flags & CAPTION ? CAPTION_COST : 0) +
        (flags & DEVICE ? device : 0) +
        (flags & OUTSIDE ? OUTSIDE_COST : 0)
      )
    }),
  )
const STEP = stepCosts(DEVICE_COST)
const STEP_AROUND_DEVICES = stepCosts(BARRED)
/** Right at its terminal a wire would turn inside its sleeve: that counts twice, and on the device it covers letters. */
const turnCost = (flags: number) =>
  TURN + (flags & (LEVEL | UPRIGHT) ? CONFLICT : 0) + (flags & OWN_DEVICE ? DEVICE_COST : flags & ROOM ? TURN : 0)

interface Verdict {
  cost: number
  /** Hard to follow: it runs along a wire of another net, turns on one, or crosses a screw, device or caption. */
  isFlawed: boolean
  devices: number
}

/** A way that is easier to follow than the one found, if there is any. */
export function lookAgain(plan: GroundPlan, query: PathQuery, path: readonly Cell[]): readonly Cell[] {
  if (path.length < 2) return path
  const { start, end } = query
  const length = Math.abs(start.x - end.x) + Math.abs(start.y - end.y)
  const extent = Math.max(...path.map(({ x, y }) => outOfBox(x, start.x, end.x) + outOfBox(y, start.y, end.y)))
  if ((length + 2 * extent) ** 2 > LARGEST_AREA) return path
  const small = plan.around(query, extent)
  const found = judge(small, path)
  if (!found.isFlawed && !query.present) return path
  const reach = Math.min(FARTHEST, Math.ceil((found.cost - length) / 2))
  const area = reach > extent ? plan.around(query, reach) : small
  for (const costs of [STEP, STEP_AROUND_DEVICES]) {
    const better = search(area, start, end, costs, found.cost)
    if (!better) return path
    const verdict = judge(area, better)
    if (verdict.devices <= found.devices) return verdict.cost < found.cost ? better : path
  }
  return path
}

const outOfBox = (at: number, a: number, b: number) => Math.max(0, Math.min(a, b) - at, at - Math.max(a, b))

function judge(area: Area, path: readonly Cell[]): Verdict {
  const verdict: Verdict = { cost: 0, isFlawed: false, devices: 0 }
  const add = (cost: number) => {
    verdict.cost += cost
    if (cost >= CAPTION_COST) verdict.isFlawed = true
  }
  for (const [at, to] of path.entries()) {
    const from = path[at - 1]
    if (!from) continue
    if (at > 1) add(turnCost(area.flags[indexIn(area, from)]!))
    const upright = from.x === to.x ? 1 : 0
    let { x, y } = from
    while (x !== to.x || y !== to.y) {
      x += Math.sign(to.x - x)
      y += Math.sign(to.y - y)
      const flags = area.flags[indexIn(area, { x, y })]!
      add(STEP[upright]![flags]!)
      if (flags & DEVICE) verdict.devices++
    }
  }
  return verdict
}

const openList = new OpenList()

/**
 * The cheapest way, if it costs less than `limit`. A cell counts twice, entered across and upright: what a turn costs
 * depends on where it is made.
 */
function search(area: Area, start: Cell, end: Cell, costs: readonly Uint16Array[], limit: number): Cell[] | null {
  const { width, height, flags } = area
  const states = 2 * width * height
  const best = new Int32Array(states).fill(limit)
  const entry = new Int8Array(states)
  const [startAt, endAt] = [indexIn(area, start), indexIn(area, end)]
  const [endColumn, endRow] = [endAt % width, Math.floor(endAt / width)]
  const open = (at: number, column: number, row: number, upright: number, cost: number, from: number) => {
    const state = 2 * at + upright
    if (cost >= best[state]!) return
    const [dx, dy] = [Math.abs(endColumn - column), Math.abs(endRow - row)]
    const priority = cost + dx + dy + ((upright ? dx : dy) > 0 ? TURN : 0)
    if (priority >= limit) return
    best[state] = cost
    entry[state] = from
    openList.push(priority, state, cost)
  }
  openList.size = 0
  for (const upright of [0, 1]) open(startAt, startAt % width, Math.floor(startAt / width), upright, 0, -1)
  while (openList.size > 0) {
    openList.pop()
    const { slot: state, cost } = openList
    if (cost > best[state]!) continue
    const at = state >> 1
    if (at === endAt) return cornersTo(area, state, entry)
    const column = at % width
    const row = (at - column) / width
    const turn = cost + turnCost(flags[at]!)
    for (let direction = 0; direction < 4; direction++) {
      const toColumn = column + DX[direction]!
      const toRow = row + DY[direction]!
      if (toColumn < 0 || toRow < 0 || toColumn >= width || toRow >= height) continue
      const next = toRow * width + toColumn
      const upright = direction & 1
      const isTurn = upright !== (state & 1)
      const total = (isTurn ? turn : cost) + costs[upright]![flags[next]!]!
      open(next, toColumn, toRow, upright, total, direction | (state & 1 ? 4 : 0))
    }
  }
  return null
}

function cornersTo({ left, top, width }: Area, last: number, entry: Int8Array): Cell[] {
  const cells: Cell[] = []
  let state = last
  let upright = -1
  for (;;) {
    const at = state >> 1
    const from = entry[state]!
    if (from < 0 || (state & 1) !== upright) cells.push({ x: left + (at % width), y: top + Math.floor(at / width) })
    if (from < 0) return cells.reverse()
    upright = state & 1
    const direction = from & 3
    state = 2 * (at - DX[direction]! - DY[direction]! * width) + (from >> 2)
  }
}
