import { type DeviceRecord, type Pin, printedMark } from '#catalogue/devices/record.ts'
import { INK, INK_SOFT, TONES } from './paint.ts'
import { circle, line, type Svg } from './svg.ts'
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
    ? circle(x, y, CLAMP_RADIUS, { fill: INK, opacity: 0.55 }) +
      circle(x, y, 4.5, { fill: TONES.metal.fill, stroke: TONES.metal.edge, line: 0.6 }) +
      line(x - 2.3, y - 2.3, x + 2.3, y + 2.3, INK_SOFT, 1.1)
    : circle(x, y, CLAMP_RADIUS - 0.4, { fill: TONES.metal.fill, stroke: TONES.metal.edge, line: 0.8 }) +
      circle(x, y, 2.4, { fill: INK, opacity: 0.75 })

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
  const middle = {
    above: { x: across, y: y - gap - tall / 2 },
    below: { x: across, y: y + gap + tall / 2 },
    left: { x: x - gap, y },
    right: { x: x + gap, y },
  }[side]
  const align = turn || side === 'above' || side === 'below' ? 'center' : side === 'left' ? 'right' : 'left'
  const content = lines
    .map((part, index) => {
      const offset = (index - (lines.length - 1) / 2) * lineHeight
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
