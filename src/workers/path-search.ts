import { DEAREST_OPEN_STEP, type ObstacleField } from './obstacle-field.ts'
import { OpenList } from './open-list.ts'
import { type Cell, isCell, MAX_CELL, type PathQuery } from './protocol.ts'
import { straighten } from './straighten.ts'

/** Down, right, up, left: neighbours are tried in this order. */
const DX = [0, 1, 0, -1] as const
const DY = [1, 0, -1, 0] as const

const TURN_COST = 4

/** After so many steps a wire has no way around the devices that anyone would want. */
const STRICT_STEPS = 2700
/** A way through the devices always exists. This ends searches between places that no panel has. */
const MOST_STEPS = 300_000

const openList = new OpenList()

/** The cells at which a good way for this wire turns, with its start and end. Empty when there is none. */
export function findCells(field: ObstacleField, query: PathQuery): Cell[] {
  const { start, end } = query
  if (!isCell(start) || !isCell(end)) return []
  field.lookFor(query)
  if (start.x === end.x && start.y === end.y) return [start]
  if (isNextDoor(field, start, end)) return [start, end]
  const path = search(field, start, end, true) ?? search(field, start, end, false)
  return path ? straighten(path, field) : []
}

/** At most two cells apart in a straight line, and nothing between. Of two neighbours the lower one is looked at. */
function isNextDoor(field: ObstacleField, start: Cell, end: Cell): boolean {
  const inLine = start.x === end.x || start.y === end.y
  if (!inLine || Math.abs(start.x - end.x) + Math.abs(start.y - end.y) > 2) return false
  return !field.isObstacle(field.table.slot((start.x + end.x) >> 1, (start.y + end.y) >> 1))
}

/** `strict`: around devices and pins, across other wires but not along them. */
function search(field: ObstacleField, start: Cell, end: Cell, strict: boolean): Cell[] | null {
  const { table } = field
  const pass = table.newSearch()
  const first = table.slot(start.x, start.y)
  const last = table.slot(end.x, end.y)
  table.reached[first] = pass
  table.cost[first] = 0
  table.entry[first] = -1
  openList.size = 0
  openList.push(0, first, 0)
  for (let steps = strict ? STRICT_STEPS : MOST_STEPS; openList.size > 0 && steps > 0; steps--) {
    openList.pop()
    const { slot, cost } = openList
    if (cost > table.cost[slot]!) continue
    if (slot === last) return turningCells(field, first, last)
    const x = table.x(slot)
    const y = table.y(slot)
    const heading = table.entry[slot]!
    for (let direction = 0; direction < 4; direction++) {
      const dx = DX[direction]!
      const dy = DY[direction]!
      const toX = x + dx
      const toY = y + dy
      if (Math.abs(toX) > MAX_CELL || Math.abs(toY) > MAX_CELL) continue
      const next = table.neighbour(slot, x, y, dx, dy)
      const step = field.stepCost(next, dy !== 0)
      if (strict && step > DEAREST_OPEN_STEP) continue
      const total = cost + step + (heading >= 0 && direction !== heading ? TURN_COST : 0)
      if (table.reached[next] === pass && total >= table.cost[next]!) continue
      table.reached[next] = pass
      table.cost[next] = total
      table.entry[next] = direction
      openList.push(total + estimate(end.x - toX, end.y - toY, heading), next, total)
    }
  }
  return null
}

/** The way that is left, and a turn unless the heading with which the last cell was entered leads straight to the end. */
function estimate(dx: number, dy: number, heading: number): number {
  const isAhead = heading < 0 || (Math.sign(dx) === DX[heading] && Math.sign(dy) === DY[heading])
  return Math.abs(dx) + Math.abs(dy) + (isAhead ? 0 : TURN_COST)
}

function turningCells({ table }: ObstacleField, first: number, last: number): Cell[] {
  const cells: Cell[] = []
  let heading = -1
  let slot = last
  while (slot !== first) {
    const x = table.x(slot)
    const y = table.y(slot)
    const entry = table.entry[slot]!
    if (entry !== heading) cells.push({ x, y })
    heading = entry
    slot = table.neighbour(slot, x, y, -DX[entry]!, -DY[entry]!)
  }
  cells.push({ x: table.x(first), y: table.y(first) })
  return cells.reverse()
}
