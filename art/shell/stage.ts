// Small scenes: devices as they look on the panel, joined by wires.
import { DEVICES, type DeviceType } from '#catalogue/devices/index.ts'
import type { DeviceRecord } from '#catalogue/devices/record.ts'
import { DRAWINGS } from '../devices/index.ts'
import { drawDevice } from '../engine/drawing.ts'
import { group, path, round, type Svg } from '../engine/svg.ts'

interface Point {
  x: number
  y: number
}

export interface Placed {
  svg: Svg
  /** Middle of a terminal, by its number. */
  pin: (number: number) => Point
}

/** A device in the look of one of its images, with its top-left corner at x, y. */
export const place = (type: DeviceType, image: string, x: number, y: number, scale = 1): Placed => {
  const device: DeviceRecord = DEVICES[type]
  return {
    svg: group(`translate(${x} ${y}) scale(${scale})`, drawDevice(device, DRAWINGS[type]!, image).content),
    pin: (number) => {
      const pin = device.pins[number - 1]!
      return { x: x + (pin.x + 5) * scale, y: y + (pin.y + 5) * scale }
    },
  }
}

/** On the way from one point to the next: `length` units along, at most half the way. */
const towards = (from: Point, to: Point, length: number) => {
  const way = Math.hypot(to.x - from.x, to.y - from.y)
  const share = way ? Math.min(length / way, 0.5) : 0
  return `${round(from.x + (to.x - from.x) * share)} ${round(from.y + (to.y - from.y) * share)}`
}

/** Through the given points, round at its corners. */
const way = (points: Point[]): string =>
  points
    .map((point, i) => {
      const [before, after] = [points[i - 1], points[i + 1]]
      const here = `${round(point.x)} ${round(point.y)}`
      if (!before) return `M${here}`
      return after ? `L${towards(point, before, 5)}Q${here} ${towards(point, after, 5)}` : `L${here}`
    })
    .join('')

/** A wire through the given points; `live` lets it glow. */
export const wire = (points: Point[], stroke: string, live = false): Svg => {
  const d = way(points)
  return (
    (live ? path(d, { stroke, line: 8, opacity: 0.22, cap: 'round' }) : '') +
    path(d, { stroke, line: 3, cap: 'round', opacity: live ? 1 : 0.75 })
  )
}

/** A protective conductor, green and yellow. */
export const earthWire = (points: Point[]): Svg =>
  path(way(points), { stroke: '#F2C400', line: 3.4 }) + path(way(points), { stroke: '#1E8E3E', line: 3.4, dash: '7 7' })

/** From one terminal down or up to `level`, across, and on to the other terminal. */
export const link = (from: Point, to: Point, level: number): Point[] => [
  from,
  { x: from.x, y: level },
  { x: to.x, y: level },
  to,
]
