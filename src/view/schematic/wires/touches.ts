import { disjointSets } from '#catalogue/devices/wire-sets.ts'
import type { SolverLine } from '#view/schematic/circuit/simulate.ts'
import type { Point } from '#view/schematic/model/scene-json.ts'

/** Names the net of each terminal: equal names, joined by lines. */
export function netsOf(lines: Iterable<SolverLine>): (pinId: string) => string {
  const { find, join } = disjointSets<string>()
  for (const { startPinId, endPinId } of lines) join(startPinId, endPinId)
  return find
}

/** A line or a terminal as drawn. */
export interface Drawn {
  id: string
  net: string
  /** Of a terminal its place alone. */
  course: readonly Point[]
}

/** Where two nets look joined: the first one bends or ends on the other. */
export interface Touch {
  id: string
  otherId: string
  at: Point
}

interface Stretch {
  drawn: Drawn
  from: number
  to: number
}

/** All places at which the drawing says that nets are joined that are not. Lines that cross straight over are apart. */
export function findTouches(all: readonly Drawn[]): Touch[] {
  const [rows, columns] = [new Map<number, Stretch[]>(), new Map<number, Stretch[]>()]
  const keep = (places: Map<number, Stretch[]>, at: number, drawn: Drawn, a: number, b: number) => {
    const stretch = { drawn, from: Math.min(a, b), to: Math.max(a, b) }
    const there = places.get(at)
    if (there) there.push(stretch)
    else places.set(at, [stretch])
  }
  for (const drawn of all)
    drawn.course.forEach((to, i) => {
      const from = drawn.course[i - 1]
      if (!from) return
      if (from.y === to.y) keep(rows, to.y, drawn, from.x, to.x)
      else keep(columns, to.x, drawn, from.y, to.y)
    })
  return all.flatMap(({ id, net, course }) =>
    course.flatMap((at) => {
      const met = new Set<string>()
      const meet = (stretches: readonly Stretch[] = [], along: number) => {
        for (const { drawn, from, to } of stretches)
          if (drawn.net !== net && from <= along && along <= to) met.add(drawn.id)
      }
      meet(rows.get(at.y), at.x)
      meet(columns.get(at.x), at.y)
      return Array.from(met, (otherId) => ({ id, otherId, at }))
    }),
  )
}
