import type { SymbolRecord } from '#catalogue/symbols/record.ts'
import { operated } from './contacts.ts'
import { circle, INK, ink, LINE_WEIGHT, link, type Mark, mark, type SymbolDrawing, solid } from './strokes.ts'

type Draw = (frame: number, record: SymbolRecord) => SymbolDrawing

const RING = 3
/** Heights of the upper and the lower contact rings. */
const [UPPER, LOWER] = [15, 41]

/** Each terminal's line to its ring, and blades between rings. `free` ends where there is no ring. */
function knife(
  { pins }: SymbolRecord,
  blades: readonly (readonly [number, number])[],
  free?: readonly number[],
): Mark[] {
  const ringOf = (pin: number) => ({ x: pins[pin]!.x, y: pins[pin]!.y === 0 ? UPPER : LOWER })
  const lines = pins.map(({ x, y }) => `M${x} ${y}V${y === 0 ? UPPER - RING : LOWER + RING}`)
  const moving = blades.map(([from, to]) => between(ringOf(from), ringOf(to)))
  if (free) moving.push(between(ringOf(0), { x: free[0]!, y: free[1]! }, 0))
  return [ink([...lines, ...moving, ...pins.map((_, i) => circle(ringOf(i).x, ringOf(i).y, RING))].join(''))]
}

interface Place {
  x: number
  y: number
}

/** From the edge of one ring to the edge of the other. */
function between(a: Place, b: Place, end = RING) {
  const length = Math.hypot(b.x - a.x, b.y - a.y)
  const along = (way: number) =>
    [a.x + ((b.x - a.x) * way) / length, a.y + ((b.y - a.y) * way) / length].map((n) => Math.round(n * 100) / 100)
  return `M${along(RING).join(' ')}L${along(length - end).join(' ')}`
}

/** The numbers of the terminals, beside their lines. */
const numbers = ({ pins }: SymbolRecord) =>
  pins.flatMap(({ x, y, mark: text }) => (text ? [mark(text, x + 7, y === 0 ? 7 : y - 6)] : []))

/** A knob that is turned, linked to a blade. */
const knob = (end: number): Mark[] => [ink('M3 21H7V35H11'), link(`M7 28H${end}`)]

/** A blade that reaches from the common terminal to one of the others. */
const oneOf =
  (hasKnob: boolean): Draw =>
  (frame, record) => {
    const { pins, positions = {} } = record
    const blades = Object.values(positions)[frame]!
    const end = blades.length ? pins[blades[0]![1]]!.x : pins[0]!.x
    return [
      ...(hasKnob ? knob((pins[0]!.x + end) / 2) : []),
      ...knife(record, blades, blades.length ? undefined : [end, 36]),
      ...numbers(record),
    ]
  }

export interface ChangeOver {
  width: number
  height: number
  /** Of the positions, from left to right. */
  labels: readonly string[]
  /** Which of them is chosen. */
  current: number
  /** By row, then by position: closed or not. */
  rows: readonly (readonly boolean[])[]
  /** Where the two contacts of each row stand, and how large they are. */
  left: number
  right: number
  radius: number
  /** How far below its row a dot lies, and how large it is. */
  dot: readonly [below: number, radius: number]
}

const CHOSEN = '#FFD84A'

/** A cam switch as its contact table: a dot says that the row is closed in that position. */
export function changeOverDrawing({
  width,
  height,
  labels,
  current,
  rows,
  left,
  right,
  radius,
  dot,
}: ChangeOver): SymbolDrawing {
  const columnX = (position: number) => 28 + 28 * position
  const marks: Mark[] = []
  labels.forEach((label, position) => {
    const x = columnX(position)
    const isChosen = position === current
    if (isChosen) marks.push(solid(`M${x - 9} 0h18v16h-18Z`, CHOSEN))
    const look = isChosen ? { stroke: CHOSEN, width: LINE_WEIGHT + 1 } : { stroke: INK }
    marks.push({ path: `M${x} 20V${height}`, dash: [8, 6], ...look }, mark(label, x, 8, 12))
  })
  rows.forEach((row, r) => {
    const y = 28 + 42 * r
    const bridge = row[current] ? `M${left} ${y}H${right}` : ''
    marks.push(ink(`M0 ${y}H${left}M${right} ${y}H${width}${bridge}`))
    for (const x of [left, right]) marks.push({ path: circle(x, y, radius), fill: '#ffffff', stroke: INK })
    marks.push(
      mark(String(2 * r + 1), Math.min(left - 14, 14), y - 8),
      mark(String(2 * r + 2), Math.max(right + 14, width - 14), y - 8),
    )
    row.forEach((closed, position) => {
      if (closed) marks.push(solid(circle(columnX(position), y + dot[0], dot[1])))
    })
  })
  return marks
}

/** The record's positions in the order of the dial. */
const camSwitch =
  (order: readonly string[], labels: readonly string[], gap: number): Draw =>
  (frame, { width, height, pins, positions = {} }) =>
    changeOverDrawing({
      width,
      height,
      labels,
      current: order.indexOf(Object.keys(positions)[frame]!),
      rows: Array.from({ length: pins.length / 2 }, (_, row) =>
        order.map((position) => positions[position]!.some(([from]) => from === 2 * row)),
      ),
      left: width / 2 - gap,
      right: width / 2 + gap,
      radius: 4,
      dot: [10, 3.5],
    })

export const SELECTOR_DRAWINGS = {
  rotary_switch: (frame) =>
    operated(
      [
        { x: 28, kind: 'nc', closed: frame === 0 },
        { x: 70, kind: 'no', closed: frame === 1 },
      ],
      'turn',
    ),
  two_pos_rotary_switch: oneOf(true),
  three_pos_rotary_switch: oneOf(true),
  three_pos_with_off_rotary_switch: oneOf(true),
  spdt_switch: oneOf(false),
  cross_rotary_switch: (frame, record) => {
    const blades = Object.values(record.positions!)[frame]!
    return [...knob(frame === 0 ? 49 : 70), ...knife(record, blades)]
  },
  spst_switch: (frame, record) => knife(record, frame === 0 ? [] : [[0, 1]], frame === 0 ? [43, 36] : undefined),
  change_over_switch_a: camSwitch(['left', 'state0', 'right'], ['左', '0', '右'], 14),
  change_over_switch_b: camSwitch(['state0', 'state1', 'state2', 'state3'], ['0', '1', '2', '3'], 7),
} satisfies Record<string, Draw>
