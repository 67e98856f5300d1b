import type { ObstacleField } from './obstacle-field.ts'
import type { Cell } from './protocol.ts'

const MOST_PASSES = 64

/** Takes needless steps out of a route, such as two corners around nothing. */
export function straighten(found: Cell[], field: ObstacleField): Cell[] {
  if (found.length < 4) return found
  const path = [...found]
  for (let pass = 0; pass < MOST_PASSES && removeStep(path, field); pass++);
  return withoutStraightOnes(path)
}

/** Replaces the first two neighbouring corners that one corner can replace. */
function removeStep(path: Cell[], field: ObstacleField): boolean {
  for (let i = 0; i + 3 < path.length; i++) {
    const [o, y, h, d] = path.slice(i, i + 4) as [Cell, Cell, Cell, Cell]
    const across = isAcross(o, y) && isUpright(y, h) && isAcross(h, d)
    if (!across && !(isUpright(o, y) && isAcross(y, h) && isUpright(h, d))) continue
    if (runsAlongShared(o, y, field) || runsAlongShared(y, h, field) || runsAlongShared(h, d, field)) continue
    const corners = across
      ? [
          { x: o.x, y: h.y },
          { x: d.x, y: o.y },
        ]
      : [
          { x: h.x, y: o.y },
          { x: o.x, y: d.y },
        ]
    // Into its last pin a wire keeps running the way it left the part before.
    if (i + 4 === path.length && i > 0) corners.reverse()
    const corner = corners.find((corner) => isClear(o, corner, field) && isClear(corner, d, field))
    if (!corner) continue
    path.splice(i + 1, 2, corner)
    return true
  }
  return false
}

const isAcross = (a: Cell, b: Cell) => a.y === b.y && a.x !== b.x
const isUpright = (a: Cell, b: Cell) => a.x === b.x && a.y !== b.y

/** Whether any cell after the first passes the test, up to the last one. */
function someCell(from: Cell, to: Cell, field: ObstacleField, test: (slot: number) => boolean): boolean {
  const dx = Math.sign(to.x - from.x)
  const dy = Math.sign(to.y - from.y)
  for (let { x, y } = from; x !== to.x || y !== to.y; ) {
    x += dx
    y += dy
    if (test(field.table.slot(x, y))) return true
  }
  return false
}

const runsAlongShared = (from: Cell, to: Cell, field: ObstacleField) =>
  someCell(from, to, field, (slot) => field.isShared(slot))

const isClear = (from: Cell, to: Cell, field: ObstacleField) =>
  !someCell(from, to, field, (slot) => !field.isOpen(slot, from.x === to.x))

function withoutStraightOnes(path: readonly Cell[]): Cell[] {
  const kept = [path[0]!]
  for (const [at, cell] of path.entries()) {
    const before = kept.at(-1)!
    const after = path[at + 1]
    if (cell.x === before.x && cell.y === before.y) continue
    const isStraight =
      after && ((before.x === cell.x && cell.x === after.x) || (before.y === cell.y && cell.y === after.y))
    if (!isStraight) kept.push(cell)
  }
  return kept
}
