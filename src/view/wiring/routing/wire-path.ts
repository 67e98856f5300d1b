import type { Point } from '#view/wiring/wires/pin.ts'

/** The step between the heights of two pins comes this soon after the first of them. */
const LONGEST_FIRST_RUN = 15

interface Run {
  isFlat: boolean
  start: Point
}

/** From one pin to the other with one corner, along the longer way first. */
export function directOrthogonalPath(from: Point, to: Point): Point[] {
  const isFlat = Math.abs(to.x - from.x) >= Math.abs(to.y - from.y)
  return [from, isFlat ? { x: to.x, y: from.y } : { x: from.x, y: to.y }, to]
}

/** Through these points, but beginning and ending exactly at the pins: the first and last run shift onto them. */
export function routedGridPath(from: Point, to: Point, points: readonly Point[]): Point[] {
  const runs = gridRuns(points)
  const [only] = runs
  if (!only) return directOrthogonalPath(from, to)
  if (runs.length === 1) return stepPath(from, to, only.isFlat)
  const path = [from]
  const track = (at: number) => {
    const { isFlat, start } = runs[at]!
    const point = at === 0 ? from : at === runs.length - 1 ? to : start
    return isFlat ? point.y : point.x
  }
  for (const [at, { isFlat }] of runs.entries()) {
    const across = at < runs.length - 1 ? track(at + 1) : isFlat ? to.x : to.y
    path.push(isFlat ? { x: across, y: track(at) } : { x: track(at), y: across })
  }
  path.push(to)
  return path
}

function stepPath(from: Point, to: Point, isFlat: boolean): Point[] {
  const step = (a: number, b: number) => a + (b >= a ? 1 : -1) * Math.min(Math.abs(b - a) / 2, LONGEST_FIRST_RUN)
  if (isFlat) {
    const x = step(from.x, to.x)
    return [from, { x, y: from.y }, { x, y: to.y }, to]
  }
  const y = step(from.y, to.y)
  return [from, { x: from.x, y }, { x: to.x, y }, to]
}

/** Consecutive steps of one direction are one run. */
function gridRuns(points: readonly Point[]): Run[] {
  const runs: Run[] = []
  for (const [at, to] of points.entries()) {
    const start = points[at - 1]
    if (!start) continue
    const isFlat = Math.abs(to.x - start.x) >= Math.abs(to.y - start.y)
    if (runs.at(-1)?.isFlat !== isFlat) runs.push({ isFlat, start })
  }
  return runs
}

export const withoutRepeats = (points: readonly Point[]): Point[] =>
  points.filter((point, at) => point.x !== points[at - 1]?.x || point.y !== points[at - 1]?.y)
