import type { Point } from '#view/schematic/model/scene-json.ts'

/** Of the half circle above a crossing, and of the dot on a joint; a line is 2 units wide. */
export const HOP_RADIUS = 6
export const DOT_RADIUS = 4

/** A line, or the way on inside a symbol, with the name of what it is joined to. */
export interface Wire {
  net: string
  course: readonly Point[]
}

/** Where a level stretch of a line, counted from 0, hops over an upright one of another net. */
export interface Hop {
  stretch: number
  x: number
}

/** What tells joints from crossings. */
export interface Crossings {
  hops: readonly Hop[]
  /** Wires of one net go off in all four directions: without a dot they would look as if they only crossed. */
  dots: readonly Point[]
}

/** A straight way of one net, along which lines may share stretches: from `start` to `end`, `at` so far down or across. */
interface Run {
  net: string
  at: number
  start: number
  end: number
  stretches: readonly Stretch[]
}

interface Stretch extends Omit<Run, 'stretches'> {
  /** None inside a symbol. */
  lineId?: string | undefined
}

/** The crossings of each line, the hops in the order in which it is drawn. A joint's dot belongs to one of its lines. */
export function lineCrossings(lines: ReadonlyMap<string, Wire>, leads: Iterable<Wire>): Map<string, Crossings> {
  const [levels, uprights]: [Stretch[], Stretch[]] = [[], []]
  const add = ({ net, course }: Wire, lineId?: string) => {
    for (let i = 1; i < course.length; i++) {
      const [a, b] = [course[i - 1]!, course[i]!]
      if (a.y === b.y) levels.push({ net, lineId, at: a.y, start: Math.min(a.x, b.x), end: Math.max(a.x, b.x) })
      else if (a.x === b.x) uprights.push({ net, lineId, at: a.x, start: Math.min(a.y, b.y), end: Math.max(a.y, b.y) })
    }
  }
  for (const [id, line] of lines) add(line, id)
  for (const lead of leads) add(lead)
  const columns = runsOf(uprights)

  const dots = new Map<string, Point[]>()
  for (const row of runsOf(levels))
    for (const { at: x } of across(columns, row, row.start, row.end, true)) {
      const owner = row.stretches.find(({ lineId, start, end }) => lineId !== undefined && start <= x && x <= end)
      if (owner) dots.set(owner.lineId!, [...(dots.get(owner.lineId!) ?? []), { x, y: row.at }])
    }
  return new Map(
    Array.from(lines, ([id, { net, course }]) => {
      const hops = course.slice(1).flatMap((to, stretch) => {
        const from = course[stretch]!
        return from.y === to.y ? hopsBetween(columns, net, from, to).map((x) => ({ stretch, x })) : []
      })
      return [id, { hops, dots: dots.get(id) ?? [] }]
    }),
  )
}

/** Stretches of one net that touch are one run. From the left to the right, or from the top down. */
function runsOf(stretches: Stretch[]): Run[] {
  stretches.sort((a, b) => a.at - b.at || (a.net < b.net ? -1 : a.net > b.net ? 1 : a.start - b.start))
  const runs: (Run & { stretches: Stretch[] })[] = []
  for (const stretch of stretches) {
    const last = runs.at(-1)
    if (last?.at === stretch.at && last.net === stretch.net && stretch.start <= last.end) {
      last.end = Math.max(last.end, stretch.end)
      last.stretches.push(stretch)
    } else runs.push({ ...stretch, stretches: [stretch] })
  }
  return runs
}

/** The upright runs that go on above and below a level way and lie between its ends: those of its net, or the others. */
function across(
  columns: readonly Run[],
  { net, at: y }: Pick<Run, 'net' | 'at'>,
  left: number,
  right: number,
  own: boolean,
) {
  const found: Run[] = []
  for (let i = firstBeyond(columns, left); i < columns.length && columns[i]!.at < right; i++) {
    const column = columns[i]!
    if ((column.net === net) === own && column.start < y && y < column.end) found.push(column)
  }
  return found
}

/** One that begins inside the last is left out. */
function hopsBetween(columns: readonly Run[], net: string, from: Point, to: Point): number[] {
  const found = across(columns, { net, at: from.y }, Math.min(from.x, to.x), Math.max(from.x, to.x), false)
  if (from.x > to.x) found.reverse()
  let last = Number.NEGATIVE_INFINITY
  return found.flatMap(({ at: x }) => {
    if (Math.abs(x - last) < 2 * HOP_RADIUS) return []
    last = x
    return [x]
  })
}

/** The place of the first one to the right of x. */
function firstBeyond(columns: readonly Run[], x: number): number {
  let [low, high] = [0, columns.length]
  while (low < high) {
    const middle = (low + high) >> 1
    if (columns[middle]!.at > x) high = middle
    else low = middle + 1
  }
  return low
}
