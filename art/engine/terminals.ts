import { type DeviceRecord, type Pin, printedMark } from '#catalogue/devices/record.ts'
import { INK, TONES, type Tone } from './paint.ts'
import { circle, disc, groove, type Svg, screw, solid } from './svg.ts'
import { text, textWidth } from './text.ts'

export type Side = 'above' | 'below' | 'left' | 'right'

/** How the terminals of a type look. Everything has a default that suits most devices. */
export interface TerminalStyle {
  /** 'screw' is a screw clamp, 'plug' a lug or socket without a screw, 'none' leaves the drawing to the body. */
  clamp?: 'screw' | 'plug' | 'none'
  /** Where the marking stands, for all pins or by pin number. Towards the middle of the device when absent. */
  side?: Side | Partial<Record<number, Side>>
  /** Font size; markings are legible from 5.5 on a phone. */
  size?: number
  /** Colour of the markings, for dark housings. */
  ink?: string
  /** Breaks "13/NO" into two lines, for clamps that stand close together. */
  stacked?: boolean
  /** Turns the markings upright, for dense rows. */
  turn?: -90 | 90
  /** Moves single markings, by pin number. */
  shift?: Partial<Record<number, [number, number]>>
  /** Distance between the clamp's middle and the marking. */
  gap?: number
  /** What differs for single pins. */
  each?: (number: number, pin: Pin) => Omit<TerminalStyle, 'each'> | undefined
}

/** A wired terminal is covered by a coloured dot of 10 units, so the clamp shows round it as a dark seat. */
export const CLAMP_RADIUS = 5.6

const clamp = (x: number, y: number, kind: 'screw' | 'plug'): Svg =>
  kind === 'screw'
    ? screw(x, y, CLAMP_RADIUS / 1.24, TONES.metal)
    : disc(x, y, CLAMP_RADIUS - 0.4, TONES.metal) + circle(x, y, 2.6, { fill: '#141B24' })

/**
 * A terminal block whose chambers are divided between the pins that stand in it, in a row or, on upright blocks, in a
 * column.
 */
export const terminalBlock = (
  { pins }: Pick<DeviceRecord, 'pins'>,
  x: number,
  y: number,
  width: number,
  height: number,
  tone: Tone = TONES.white,
): Svg => {
  const row = width > height
  const inside = pins
    .map((pin) => ({ x: pin.x + 5, y: pin.y + 5 }))
    .filter((pin) => pin.x > x && pin.x < x + width && pin.y > y && pin.y < y + height)
    .map((pin) => (row ? { at: pin.x, depth: pin.y } : { at: pin.y, depth: pin.x }))
    .sort((a, b) => a.at - b.at)
  // Between staggered rows there is only room for a wall where terminals stand far apart.
  const walls = inside.slice(1).flatMap(({ at, depth }, i) => {
    const before = inside[i]!
    const room = Math.abs(depth - before.depth) < 4 ? 8 : 14
    return at - before.at >= room ? [(at + before.at) / 2] : []
  })
  return (
    solid(x, y, width, height, 2.5, tone) +
    walls.map((at) => (row ? groove(at, y + 1, at, y + height - 1) : groove(x + 1, at, x + width - 1, at))).join('')
  )
}

const EDGE = 1.2
const CORNER = 2.5

/**
 * Markings face the middle of the device, because wires leave towards the nearest edge. In a corner they stand above or
 * below the clamp, in line with the rest of the row.
 */
const inward = ({ width, height }: DeviceRecord, x: number, y: number): Side => {
  const distances: [number, Side][] = [
    [y - CORNER, 'below'],
    [height - y - CORNER, 'above'],
    [x, 'right'],
    [width - x, 'left'],
  ]
  return distances.reduce((nearest, next) => (next[0] < nearest[0] ? next : nearest))[1]
}

const marking = (device: DeviceRecord, pin: Pin, number: number, style: TerminalStyle): Svg => {
  const { size = 7, ink = INK, stacked, turn, gap = CLAMP_RADIUS + 1.4 } = style
  const x = pin.x + 5
  const y = pin.y + 5
  const side = (typeof style.side === 'string' ? style.side : style.side?.[number]) ?? inward(device, x, y)
  const [dx, dy] = style.shift?.[number] ?? [0, 0]
  const whole = printedMark(pin)
  const lines = stacked ? whole.split('/') : [whole]
  const lineHeight = size * 0.92
  const tall = turn ? Math.max(...lines.map((part) => textWidth(part, size))) : lines.length * lineHeight - size * 0.19
  const wide = turn ? lines.length * lineHeight : Math.max(...lines.map((part) => textWidth(part, size)))
  // Beside an edge the marking moves in until all of it is on the device.
  const across = Math.min(Math.max(x, wide / 2 + EDGE), device.width - wide / 2 - EDGE)
  // Turned lines are centred, others begin or end beside the clamp.
  const aside = turn ? wide / 2 - size * 0.1 : 0
  const middle = {
    above: { x: across, y: y - gap - tall / 2 },
    below: { x: across, y: y + gap + tall / 2 },
    left: { x: x - gap - aside, y },
    right: { x: x + gap + aside, y },
  }[side]
  const align = turn || side === 'above' || side === 'below' ? 'center' : side === 'left' ? 'right' : 'left'
  const content = lines
    .map((part, index) => {
      const offset = (index - (lines.length - 1) / 2) * lineHeight * (turn === 90 ? -1 : 1)
      const at = turn ? { x: middle.x + offset, y: middle.y } : { x: middle.x, y: middle.y + offset }
      return text(part, at.x + dx, at.y + dy, { size, fill: ink, align, turn })
    })
    .join('')
  return `<g data-pin="${number}">${content}</g>`
}

/** The clamps and markings of a device, drawn over its body. */
export const terminals = (device: DeviceRecord, style: TerminalStyle = {}): Svg => {
  return device.pins
    .map((pin, index) => {
      const own = { ...style, ...style.each?.(index + 1, pin) }
      const kind = own.clamp ?? 'screw'
      return (kind === 'none' ? '' : clamp(pin.x + 5, pin.y + 5, kind)) + marking(device, pin, index + 1, own)
    })
    .join('')
}
