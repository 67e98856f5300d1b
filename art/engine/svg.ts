import { INK, type Tone } from './paint.ts'

/** Every block returns SVG as text; blocks are joined by writing one after the other, the first one lies lowest. */
export type Svg = string

export const round = (value: number) => Math.round(value * 100) / 100

type Value = string | number | undefined
export interface Look {
  fill?: string
  stroke?: string
  /** Stroke width; 0.8 when only a stroke is given. */
  line?: number
  opacity?: number
  /** Angle in degrees and the point to turn about. */
  turn?: [number, number, number]
  cap?: 'round' | 'butt'
  dash?: string
}

const attributes = (values: Record<string, Value>) =>
  Object.entries(values)
    .filter(([, value]) => value !== undefined)
    .map(([name, value]) => ` ${name}="${typeof value === 'number' ? round(value) : value}"`)
    .join('')

const paint = ({ fill, stroke, line, opacity, turn, cap, dash }: Look) =>
  attributes({
    fill: fill ?? 'none',
    stroke,
    'stroke-width': stroke ? (line ?? 0.8) : undefined,
    'stroke-linecap': cap,
    'stroke-linejoin': stroke ? 'round' : undefined,
    'stroke-dasharray': dash,
    opacity,
    transform: turn && `rotate(${turn.map(round).join(' ')})`,
  })

export const rect = (x: number, y: number, width: number, height: number, radius: number, look: Look): Svg =>
  `<rect${attributes({ x, y, width, height, rx: radius || undefined })}${paint(look)}/>`

export const circle = (x: number, y: number, radius: number, look: Look): Svg =>
  `<circle${attributes({ cx: x, cy: y, r: radius })}${paint(look)}/>`

export const path = (d: string, look: Look): Svg => `<path d="${d}"${paint(look)}/>`

export const line = (
  x1: number,
  y1: number,
  x2: number,
  y2: number,
  stroke: string,
  width = 0.8,
  look: Look = {},
): Svg => path(`M${round(x1)} ${round(y1)}L${round(x2)} ${round(y2)}`, { cap: 'round', ...look, stroke, line: width })

/** Moves, turns or scales what it holds. */
export const group = (transform: string, ...content: Svg[]): Svg =>
  `<g transform="${transform}">${content.join('')}</g>`

/** The same block `count` times, each given its number. */
export const repeat = (count: number, block: (index: number) => Svg): Svg =>
  Array.from({ length: count }, (_, index) => block(index)).join('')

/** A solid part under our one light: it comes from above, so the top edge is bright and the bottom edge dark. */
export const solid = (x: number, y: number, width: number, height: number, radius: number, tone: Tone): Svg =>
  rect(x + 0.4, y + 0.4, width - 0.8, height - 0.8, radius, { fill: tone.fill, stroke: tone.edge }) +
  rect(x + 1.2, y + 1.2, width - 2.4, height - 2.4, Math.max(0, radius - 0.8), { stroke: tone.shine, line: 0.7 })

/** A round solid part, such as a cap or a knob. */
export const disc = (x: number, y: number, radius: number, tone: Tone): Svg =>
  circle(x, y, radius - 0.4, { fill: tone.fill, stroke: tone.edge }) +
  circle(x, y, radius - 1.3, { stroke: tone.shine, line: 0.7 })

/** A part that lies lower than what surrounds it: a window, a slot, a recess. */
export const recess = (x: number, y: number, width: number, height: number, radius: number, fill: string = INK): Svg =>
  rect(x, y, width, height, radius, { fill }) +
  path(`M${round(x + radius)} ${round(y + 0.4)}H${round(x + width - radius)}`, { stroke: '#000', opacity: 0.35 })

/** A point at an angle (0 is up, clockwise) and distance from (x, y). */
export const polar = (x: number, y: number, angle: number, radius: number): [number, number] => [
  x + Math.sin((angle * Math.PI) / 180) * radius,
  y - Math.cos((angle * Math.PI) / 180) * radius,
]

export const arc = (x: number, y: number, radius: number, from: number, to: number) => {
  const [x1, y1] = polar(x, y, from, radius)
  const [x2, y2] = polar(x, y, to, radius)
  return `M${x1.toFixed(2)} ${y1.toFixed(2)}A${radius} ${radius} 0 ${to - from > 180 ? 1 : 0} 1 ${x2.toFixed(2)} ${y2.toFixed(2)}`
}
