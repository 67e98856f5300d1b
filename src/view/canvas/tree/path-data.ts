/*
 * Turns SVG path text into absolute steps, and those steps into canvas calls or straight pieces.
 * `parsePath` resolves relative coordinates, shorthands, quadratic curves and arcs, so that
 * `flatten` and `tracePath` have just four kinds of step to handle. Both follow the steps in
 * order, since each step starts where the one before it ended.
 */
import { mapPoint, type Point } from '#view/canvas/geometry.ts'
import type { Stretch } from './stretch.ts'

/** One step of an outline in absolute coordinates. Every curve and arc is written as cubic curves. */
export type PathStep =
  | { kind: 'move'; to: Point }
  | { kind: 'line'; to: Point }
  | { kind: 'curve'; first: Point; second: Point; to: Point }
  | { kind: 'close' }

interface Handle {
  kind: 'C' | 'Q'
  point: Point
}

/**
 * How many numbers one round of each command takes.
 */
const ARGUMENTS: Record<string, number> = { M: 2, L: 2, H: 1, V: 1, Q: 4, T: 2, C: 6, S: 4, A: 7, Z: 0 }

/**
 * A share above 1 goes past `b`, which is how handles are mirrored.
 */
const between = (a: Point, b: Point, share: number): Point => ({
  x: a.x + (b.x - a.x) * share,
  y: a.y + (b.y - a.y) * share,
})

/** Reads SVG path data. What follows a mistake is left out, as browsers do. */
export const parsePath = (data: string): PathStep[] => {
  const tokens = data.match(/[a-zA-Z]|[-+]?(?:\d+\.?\d*|\.\d+)(?:e[-+]?\d+)?/gi) ?? []
  const steps: PathStep[] = []
  let at: Point = { x: 0, y: 0 }
  let start = at
  let command = ''
  /** The last curve's second handle, which S and T mirror. */
  let handle: Handle | null = null
  // A round without a letter repeats the last command, so `L 1 2 3 4` gives two lines.
  for (let i = 0; i < tokens.length; ) {
    if (/[a-zA-Z]/.test(tokens[i]!)) command = tokens[i++]!
    const kind = command.toUpperCase()
    const count = ARGUMENTS[kind]
    // After Z the command is empty and has no count, so a number there ends the reading; with Z's
    // count of 0 the loop would never move on.
    if (count === undefined || i + count > tokens.length) break
    const n = tokens.slice(i, i + count).map(Number)
    // A letter stands where a number was due.
    if (n.some(Number.isNaN)) break
    i += count
    const from = at
    const origin = command === kind ? { x: 0, y: 0 } : from
    const point = (index: number): Point => ({ x: n[index]! + origin.x, y: n[index + 1]! + origin.y })
    // With the last handle at (8, 4) and the pen at (10, 10) this gives (12, 16). After another
    // kind of curve, or none, it is the pen's own place.
    const mirrored = (of: 'C' | 'Q'): Point => (handle?.kind === of ? between(handle.point, from, 2) : from)
    let next: Handle | null = null
    if (kind === 'M') {
      start = at = point(0)
      steps.push({ kind: 'move', to: at })
      // Further pairs after a move are lines, relative if the move was.
      command = command === kind ? 'L' : 'l'
    } else if (kind === 'Z') {
      at = start
      steps.push({ kind: 'close' })
      // The next command needs a letter of its own.
      command = ''
    } else if (kind === 'L' || kind === 'H' || kind === 'V') {
      if (kind === 'L') at = point(0)
      else at = kind === 'H' ? { x: n[0]! + origin.x, y: from.y } : { x: from.x, y: n[0]! + origin.y }
      steps.push({ kind: 'line', to: at })
    } else if (kind === 'A') {
      at = point(5)
      steps.push(...arc(from, at, n[0]!, n[1]!, n[2]!, n[3] !== 0, n[4] !== 0))
    } else if (kind === 'Q' || kind === 'T') {
      const bend: Point = kind === 'Q' ? point(0) : mirrored('Q')
      at = point(count - 2)
      next = { kind: 'Q', point: bend }
      // The same curve as a cubic: from (0, 0) by (3, 3) to (6, 0) has the handles (2, 2) and (4,
      // 2).
      steps.push({ kind: 'curve', first: between(from, bend, 2 / 3), second: between(at, bend, 2 / 3), to: at })
    } else {
      const second = point(count - 4)
      at = point(count - 2)
      next = { kind: 'C', point: second }
      steps.push({ kind: 'curve', first: kind === 'C' ? point(0) : mirrored('C'), second, to: at })
    }
    // Set last, as `mirrored` still needs the old one; steps other than curves clear it.
    handle = next
  }
  return steps
}

/** An elliptical arc, by the conversion to a centre that the SVG standard gives. */
const arc = (
  from: Point,
  to: Point,
  rx: number,
  ry: number,
  turn: number,
  large: boolean,
  sweep: boolean,
): PathStep[] => {
  if (from.x === to.x && from.y === to.y) return []
  if (!rx || !ry) return [{ kind: 'line', to }]
  const cos = Math.cos((turn * Math.PI) / 180)
  const sin = Math.sin((turn * Math.PI) / 180)
  const half = between(to, from, 0.5)
  const dx = from.x - half.x
  const dy = from.y - half.y
  // On the unit circle: the ellipse turned back and squeezed.
  const reach = Math.hypot((cos * dx + sin * dy) / rx, (-sin * dx + cos * dy) / ry)
  // Radii too short to span the ends grow just enough: ends 20 apart with radius 5 give a reach of
  // 2, so the radius becomes 10.
  const grow = Math.max(1, reach)
  const a = Math.abs(rx) * grow
  const b = Math.abs(ry) * grow
  // The start on the unit circle, seen from the middle between the ends; the end is its opposite,
  // `-u`.
  const u = { x: (cos * dx + sin * dy) / a, y: (-sin * dx + cos * dy) / b }
  const across = u.x * u.x + u.y * u.y
  // Two circles pass through both ends, and the flags choose the side. Rounding may push the
  // root's argument below 0, hence the `max`.
  const aside = Math.sqrt(Math.max(0, 1 / across - 1)) * (large === sweep ? -1 : 1)
  const centre = { x: aside * u.y, y: -aside * u.x }
  const first = Math.atan2(u.y - centre.y, u.x - centre.x)
  let angle = Math.atan2(-u.y - centre.y, -u.x - centre.x) - first
  // The sign must follow the sweep: a half turn found as -180 degrees becomes 180.
  if (sweep && angle < 0) angle += 2 * Math.PI
  if (!sweep && angle > 0) angle -= 2 * Math.PI
  const back = { a: cos * a, b: sin * a, c: -sin * b, d: cos * b, e: half.x, f: half.y }
  const onArc = (x: number, y: number): Point => mapPoint(back, { x: centre.x + x, y: centre.y + y })
  // A piece spans at most a quarter turn. The tiny deduction keeps rounding from adding another
  // piece to an exact half turn.
  const count = Math.ceil(Math.abs(angle) / (Math.PI / 2) - 1e-9)
  const part = angle / count
  // Negative for a backward sweep, which turns the handles round as well.
  const arm = (4 / 3) * Math.tan(part / 4)
  // The last piece ends on `to` itself, so rounding leaves no gap before the next step.
  return Array.from({ length: count }, (_, i) => {
    const p = first + i * part
    const q = p + part
    return {
      kind: 'curve',
      first: onArc(Math.cos(p) - arm * Math.sin(p), Math.sin(p) + arm * Math.cos(p)),
      second: onArc(Math.cos(q) + arm * Math.sin(q), Math.sin(q) - arm * Math.cos(q)),
      to: i === count - 1 ? to : onArc(Math.cos(q), Math.sin(q)),
    }
  })
}

const CURVE_PIECES = 12

/** Straight pieces in place of curves: to measure, to hit and to draw a line in part. */
export const flatten = (steps: readonly PathStep[]): Stretch[] => {
  const stretches: Stretch[] = []
  let at: Point = { x: 0, y: 0 }
  let start = at
  let points: number[] | null = null
  // Opens a stretch at the first line drawn, so a move with nothing after it leaves none.
  const lineTo = (to: Point): void => {
    if (!points) {
      points = [at.x, at.y]
      stretches.push({ points, closed: false })
    }
    points.push(to.x, to.y)
  }
  for (const step of steps) {
    if (step.kind === 'close') {
      // The closing edge is told by the flag alone; no point is added for it.
      if (points) stretches.at(-1)!.closed = true
      points = null
      at = start
      continue
    }
    if (step.kind === 'move') {
      points = null
      start = step.to
    } else if (step.kind === 'line') lineTo(step.to)
    else for (let i = 1; i <= CURVE_PIECES; i++) lineTo(onCurve(at, step.first, step.second, step.to, i / CURVE_PIECES))
    at = step.to
  }
  return stretches
}

/**
 * Halfway along x values 0, 0, 8, 8 the blends give 2 and 6, and then 4.
 */
const onCurve = (from: Point, first: Point, second: Point, to: Point, t: number): Point => {
  const middle = between(first, second, t)
  return between(between(between(from, first, t), middle, t), between(middle, between(second, to, t), t), t)
}

/**
 * Adds to the context's current path; beginning, filling and stroking are left to the caller.
 */
export const tracePath = (ctx: CanvasRenderingContext2D, steps: readonly PathStep[]): void => {
  for (const step of steps) {
    if (step.kind === 'move') ctx.moveTo(step.to.x, step.to.y)
    else if (step.kind === 'line') ctx.lineTo(step.to.x, step.to.y)
    else if (step.kind === 'close') ctx.closePath()
    else ctx.bezierCurveTo(step.first.x, step.first.y, step.second.x, step.second.y, step.to.x, step.to.y)
  }
}
