import { disjointSets } from '#catalogue/devices/wire-sets.ts'
import type { SolverLine } from '#view/schematic/circuit/simulate.ts'
import type { Point } from '#view/schematic/model/scene-json.ts'

/** Names the net of each terminal: equal names, joined by lines. */
export function netsOf(lines: Iterable<SolverLine>): (pinId: string) => string {
  const { find, join } = disjointSets<string>()
  for (const { startPinId, endPinId } of lines) join(startPinId, endPinId)
  return find
}

/**
 * Where two courses look joined: one bends or ends on the other. A terminal is a course of one point. Lines that cross
 * straight over are apart.
 */
export const touchOf = (a: readonly Point[], b: readonly Point[]): Point | undefined =>
  a.find((point) => liesOn(point, b)) ?? b.find((point) => liesOn(point, a))

function liesOn({ x, y }: Point, course: readonly Point[]): boolean {
  for (let i = 1; i < course.length; i++) {
    const [a, b] = [course[i - 1]!, course[i]!]
    if (x < a.x === x < b.x && x !== a.x && x !== b.x) continue
    if (y < a.y === y < b.y && y !== a.y && y !== b.y) continue
    return true
  }
  return false
}
