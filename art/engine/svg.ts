import { INK, LIGHT, type Tone } from './paint.ts'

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

const SHADOW = '#0A1422'

/** What a raised part throws on the surface that it stands on: near and dark, then wide and faint. */
const contactShadow = (x: number, y: number, width: number, height: number, radius: number): Svg =>
  rect(x - 0.5, y + 1.4, width + 1, height + 0.9, radius + 0.8, { fill: SHADOW, opacity: 0.09 }) +
  rect(x, y + 0.8, width, height + 0.3, radius + 0.2, { fill: SHADOW, opacity: 0.2 })

/**
 * A solid part under our one light: it comes from above, so the upper edge is bright, the lower one dark, and below it
 * lies a shadow.
 */
export const solid = (x: number, y: number, width: number, height: number, radius: number, tone: Tone): Svg =>
  contactShadow(x, y, width, height, radius) +
  rect(x + 0.4, y + 0.4, width - 0.8, height - 0.8, radius, { fill: tone.fill, stroke: tone.edge }) +
  rect(x + 1.2, y + 1.2, width - 2.4, height - 2.4, Math.max(0, radius - 0.8), { stroke: tone.shine, line: 0.7 }) +
  line(x + 1 + radius, y + height - 1.2, x + width - 1 - radius, y + height - 1.2, tone.edge, 0.8, { opacity: 0.5 })

/** A round solid part, such as a cap or a knob. */
export const disc = (x: number, y: number, radius: number, tone: Tone): Svg =>
  circle(x, y + 1, radius + 0.3, { fill: SHADOW, opacity: 0.2 }) +
  circle(x, y, radius - 0.4, { fill: tone.fill, stroke: tone.edge }) +
  circle(x, y, radius - 0.8, { fill: LIGHT.dome, opacity: 0.6 }) +
  circle(x, y, radius - 1.3, { stroke: tone.shine, line: 0.7 })

/** A part that lies lower than what surrounds it: a window, a slot, a recess. Its lower edge catches the light. */
export const recess = (x: number, y: number, width: number, height: number, radius: number, fill: string = INK): Svg =>
  rect(x - 0.4, y + 0.3, width + 0.8, height + 0.6, radius + 0.4, { fill: '#FFFFFF', opacity: 0.45 }) +
  rect(x, y, width, height, radius, { fill }) +
  rect(x, y, width, Math.min(height, 7), radius, { fill: LIGHT.hollow })

const round3d = (axis: string) => (x: number, y: number, width: number, height: number, radius: number, tone: Tone) =>
  contactShadow(x, y, width, height, radius) +
  rect(x + 0.4, y + 0.4, width - 0.8, height - 0.8, radius, { fill: tone.fill, stroke: tone.edge }) +
  rect(x + 0.6, y + 0.6, width - 1.2, height - 1.2, radius, { fill: axis })

/** A round part whose axis lies level: a shaft, a threaded tube, a cap seen from the side. */
export const cylinder = round3d(LIGHT.lying)

/** A round part that stands upright: a can, a port, a gland. */
export const drum = round3d(LIGHT.upright)

/** The cross slots of screws never stand alike: each is turned by its place. */
const turnOf = (x: number, y: number) => Math.abs(Math.round(x * 37 + y * 61)) % 90

/** A cross-slotted screw in its well. */
export const screw = (x: number, y: number, radius: number, tone: Tone): Svg => {
  const turn: Look = { turn: [turnOf(x, y), x, y], cap: 'round' }
  const arm = radius * 0.55
  return (
    circle(x, y + 0.5, radius * 1.24, { fill: '#FFFFFF', opacity: 0.5 }) +
    circle(x, y, radius * 1.24, { fill: '#283341' }) +
    circle(x, y, radius, { fill: tone.fill, stroke: tone.edge, line: 0.4 }) +
    circle(x, y, radius, { fill: LIGHT.dome, opacity: 0.55 }) +
    path(`M${round(x - arm)} ${round(y)}H${round(x + arm)}M${round(x)} ${round(y - arm)}V${round(y + arm)}`, {
      ...turn,
      stroke: '#2F3B4A',
      line: radius * 0.27,
    })
  )
}

/** A groove in a surface: its dark wall and the edge behind it that catches the light. */
export const groove = (x1: number, y1: number, x2: number, y2: number, opacity = 0.4): Svg => {
  const across = x1 === x2 ? [0.8, 0] : [0, 0.8]
  return (
    line(x1, y1, x2, y2, '#42526A', 0.8, { opacity, cap: 'butt' }) +
    line(x1 + across[0]!, y1 + across[1]!, x2 + across[0]!, y2 + across[1]!, '#FFFFFF', 0.7, {
      opacity: 0.8,
      cap: 'butt',
    })
  )
}

/** Cooling slots, one below the other. */
export const vents = (x: number, y: number, width: number, count: number, pitch = 5): Svg =>
  repeat(
    count,
    (i) =>
      rect(x, y + pitch * i - 0.1, width, 2.5, 1.2, { fill: '#FFFFFF', opacity: 0.4 }) +
      rect(x, y + pitch * i - 0.9, width, 2.5, 1.2, { fill: '#3A4656', opacity: 0.7 }),
  )

/** Cast ribs along a body, each with its lit upper side and the shade below it. */
export const ribs = (x: number, y: number, width: number, count: number, pitch: number, tone: Tone): Svg =>
  repeat(
    count,
    (i) =>
      line(x, y + i * pitch, x + width, y + i * pitch, '#FFFFFF', pitch * 0.22, { opacity: 0.4, cap: 'butt' }) +
      line(x, y + (i + 0.36) * pitch, x + width, y + (i + 0.36) * pitch, tone.edge, pitch * 0.34, {
        opacity: 0.75,
        cap: 'butt',
      }),
  )

/** The six flats of a nut or a hexagonal end, of which three are seen; `upright` when the pipe runs up and down. */
export const hexNut = (x: number, y: number, width: number, height: number, tone: Tone, upright = false): Svg => {
  const [a, b] = upright ? [width * 0.27, width * 0.73] : [height * 0.27, height * 0.73]
  const flat = (from: number, to: number, fill: string, opacity: number) =>
    upright
      ? rect(x + from, y + 0.8, to - from, height - 1.6, 0, { fill, opacity })
      : rect(x + 0.8, y + from, width - 1.6, to - from, 0, { fill, opacity })
  const [end, edge] = upright ? [width, 'V'] : [height, 'H']
  return (
    solid(x, y, width, height, 1, { ...tone, fill: tone.top }) +
    flat(0.8, a, '#000000', 0.14) +
    flat(a, b, '#FFFFFF', 0.28) +
    flat(b, end - 0.8, '#000000', 0.36) +
    [a, b]
      .map((at) =>
        path(
          edge === 'V'
            ? `M${round(x + at)} ${round(y + 0.8)}V${round(y + height - 0.8)}`
            : `M${round(x + 0.8)} ${round(y + at)}H${round(x + width - 0.8)}`,
          { stroke: tone.edge, line: 0.6, opacity: 0.7 },
        ),
      )
      .join('')
  )
}

/** An indicator of a few units: a dark lens, or a bright one in its glow. */
export const led = (x: number, y: number, radius: number, colour: string, lit = false): Svg =>
  (lit ? circle(x, y, radius * 1.9, { fill: colour, opacity: 0.28 }) : '') +
  circle(x, y, radius + 0.6, { fill: '#1B232E' }) +
  circle(x, y, radius, { fill: colour, opacity: lit ? 1 : 0.38 }) +
  circle(x - radius * 0.3, y - radius * 0.35, radius * 0.35, { fill: '#FFFFFF', opacity: lit ? 0.95 : 0.4 })

/** Glass over what lies behind it. */
export const pane = (x: number, y: number, width: number, height: number, radius: number): Svg =>
  rect(x, y, width, height, radius, { fill: LIGHT.pane })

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
