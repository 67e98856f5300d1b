/** Points, rectangles and 2D transforms as plain data. Angles are in degrees, clockwise as on a screen. */

export interface Point {
  x: number
  y: number
}

export interface Size {
  width: number
  height: number
}

export interface Rect extends Point, Size {}

/** Maps (x, y) to (a·x + c·y + e, b·x + d·y + f), the order that canvas contexts use. */
export interface Matrix {
  a: number
  b: number
  c: number
  d: number
  e: number
  f: number
}

export const IDENTITY: Readonly<Matrix> = { a: 1, b: 0, c: 0, d: 1, e: 0, f: 0 }

/** The transform that does `inner` first and `outer` after it. */
export const multiply = (outer: Matrix, inner: Matrix): Matrix => ({
  a: outer.a * inner.a + outer.c * inner.b,
  b: outer.b * inner.a + outer.d * inner.b,
  c: outer.a * inner.c + outer.c * inner.d,
  d: outer.b * inner.c + outer.d * inner.d,
  e: outer.a * inner.e + outer.c * inner.f + outer.e,
  f: outer.b * inner.e + outer.d * inner.f + outer.f,
})

/** A transform that squeezes everything to nothing has no way back; it inverts to one that stays finite. */
export const invert = (m: Matrix): Matrix => {
  const det = m.a * m.d - m.b * m.c || 1e-12
  return {
    a: m.d / det,
    b: -m.b / det,
    c: -m.c / det,
    d: m.a / det,
    e: (m.c * m.f - m.d * m.e) / det,
    f: (m.b * m.e - m.a * m.f) / det,
  }
}

export const mapPoint = (m: Matrix, p: Point): Point => ({
  x: m.a * p.x + m.c * p.y + m.e,
  y: m.b * p.x + m.d * p.y + m.f,
})

/** Maps a movement: turned and scaled, but not shifted. */
export const mapVector = (m: Matrix, v: Point): Point => ({ x: m.a * v.x + m.c * v.y, y: m.b * v.x + m.d * v.y })

/** The upright rectangle around the mapped one. */
export const mapRect = (m: Matrix, r: Rect): Rect => {
  if (m === IDENTITY) return r
  const width = Math.abs(m.a) * r.width + Math.abs(m.c) * r.height
  const height = Math.abs(m.b) * r.width + Math.abs(m.d) * r.height
  const centre = mapPoint(m, centreOf(r))
  return { x: centre.x - width / 2, y: centre.y - height / 2, width, height }
}

/** How many times longer a line gets, on average over both axes. */
export const scaleOf = (m: Matrix): number => Math.sqrt(Math.abs(m.a * m.d - m.b * m.c))

export const rotationOf = (m: Matrix): number => (Math.atan2(m.b, m.a) * 180) / Math.PI

export const centreOf = (r: Rect): Point => ({ x: r.x + r.width / 2, y: r.y + r.height / 2 })

export const union = (a: Rect, b: Rect): Rect => {
  const x = Math.min(a.x, b.x)
  const y = Math.min(a.y, b.y)
  return {
    x,
    y,
    width: Math.max(a.x + a.width, b.x + b.width) - x,
    height: Math.max(a.y + a.height, b.y + b.height) - y,
  }
}

/** What both have in common; without width or height when that is nothing. */
export const overlap = (a: Rect, b: Rect): Rect => {
  const x = Math.max(a.x, b.x)
  const y = Math.max(a.y, b.y)
  return {
    x,
    y,
    width: Math.max(0, Math.min(a.x + a.width, b.x + b.width) - x),
    height: Math.max(0, Math.min(a.y + a.height, b.y + b.height) - y),
  }
}

export const areaOf = (r: Size): number => r.width * r.height

export const inflate = (r: Rect, by: number): Rect => ({
  x: r.x - by,
  y: r.y - by,
  width: r.width + 2 * by,
  height: r.height + 2 * by,
})

export const intersects = (a: Rect, b: Rect): boolean =>
  a.x <= b.x + b.width && b.x <= a.x + a.width && a.y <= b.y + b.height && b.y <= a.y + a.height

export const contains = (r: Rect, p: Point, slack = 0): boolean =>
  p.x >= r.x - slack && p.y >= r.y - slack && p.x <= r.x + r.width + slack && p.y <= r.y + r.height + slack

export const holds = (outer: Rect, inner: Rect, slack: number): boolean =>
  inner.x >= outer.x - slack &&
  inner.y >= outer.y - slack &&
  inner.x + inner.width <= outer.x + outer.width + slack &&
  inner.y + inner.height <= outer.y + outer.height + slack

export const clamp = (value: number, low: number, high: number): number => Math.max(low, Math.min(high, value))

export const distance = (a: Point, b: Point): number => Math.hypot(a.x - b.x, a.y - b.y)

export const subtract = (a: Point, b: Point): Point => ({ x: a.x - b.x, y: a.y - b.y })

/** Distance from a point to the stretch between a and b. */
export const distanceToSegment = (p: Point, a: Point, b: Point): number => {
  const dx = b.x - a.x
  const dy = b.y - a.y
  const length2 = dx * dx + dy * dy
  const t = length2 ? clamp(((p.x - a.x) * dx + (p.y - a.y) * dy) / length2, 0, 1) : 0
  return Math.hypot(p.x - a.x - t * dx, p.y - a.y - t * dy)
}
