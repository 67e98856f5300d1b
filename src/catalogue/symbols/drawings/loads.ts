/*
 * Draws coils, motors, lamps, sounders and the receptacle. Coils and the receptacle ignore the
 * frame, lamps and sounders light up in frame 1, and motors turn from frame 1 on. For a motor the
 * frame is first decoded into direction and windings, then the body is drawn, and last the arrow
 * and the winding sign are added in the colour of the direction.
 */
import type { SymbolRecord } from '#catalogue/symbols/record.ts'
import { box, circle, INK, ink, letter, link, type Mark, mark, type SymbolDrawing, solid } from './strokes.ts'

type Draw = (frame: number, record: SymbolRecord) => SymbolDrawing

const coilBox = ink(`${box(8, 17, 40, 22)}M28 0V17M28 39V56`)

/** With room for what makes it slow. */
const slowCoil = ink(`${box(1, 17, 50, 22)}M12 17V39M28 0V17M28 39V56`)

const COILS = {
  coil: () => [coilBox],
  /** Slow to pull in. */
  on_delay_time_coil: () => [slowCoil, ink('M1 17L12 39M12 17L1 39')],
  /** Slow to let go. */
  off_delay_time_coil: () => [slowCoil, solid(box(1, 17, 11, 22))],
  // The valve sign reaches x 82, which is why this coil's record is wider than the others.
  solenoid_valve_coil: () => [coilBox, link('M48 28H71V41'), ink('M60 34V48L82 34V48Z')],
} satisfies Record<string, Draw>

const FORWARD = '#2563eb'
const REVERSE = '#dc2626'

/** How the windings are joined now. */
type Windings = 'Y' | '△' | 'YY'

interface Running {
  reverse: boolean
  windings?: Windings
}

const RADIUS = 32

/** A motor with its leads, and how it turns. */
function motor({ pins, height }: SymbolRecord, running: Running | undefined): SymbolDrawing {
  const y = height === 126 ? 70 : height / 2
  // The earth must be the last pin: it is left out of the leads and gets a line of its own, from
  // below if it lies on the lower edge, otherwise from the right.
  const earth = pins.at(-1)!
  const leads = pins.slice(0, -1).map((pin) => {
    const up = pin.y === 0 ? 1 : -1
    const edge = pin.x === 49 ? 49 : pin.x + 22 * Math.sign(49 - pin.x)
    // With the centre at 70, a pin at (7, 0) goes down to 25 and then slants to (29, 47), inside
    // the circle; the filled circle follows the leads and covers such ends. A pin at 49 stops on
    // the circle, at 38.
    const bend = y - up * (pin.x === 49 ? RADIUS : 45)
    return `M${pin.x} ${pin.y}V${bend}${pin.x === 49 ? '' : `L${edge} ${bend + up * 22}`}`
  })
  const marks: Mark[] = [
    ink(leads.join('')),
    ink(earth.y === height ? 'M105 126V111L78 84' : `M119 ${earth.y}H80`),
    { path: circle(49, y, RADIUS), fill: '#ffffff', stroke: INK },
    letter('M\n3~', 49, y - 4, 15),
    ...pins.map((pin) => markOf(pin, earth)),
  ]
  return running ? [...marks, ...turning(running, y)] : marks
}

/**
 * Knows the earth by its x alone, so no other pin may share that x.
 */
const markOf = ({ x, y, mark: text = '' }: SymbolRecord['pins'][number], earth: { x: number; y: number }) =>
  x === earth.x ? (y === 126 ? mark(text, 92, 119) : mark(text, 108, y - 9)) : mark(text, x + 10, y === 0 ? 7 : y - 7)

function turning({ reverse, windings }: Running, y: number): Mark[] {
  const colour = reverse ? REVERSE : FORWARD
  // Forward runs up the left side, which is clockwise: with `y` 70 the arc goes from 86 to 54.
  // Reverse swaps the ends and the sweep.
  const ahead = reverse ? 1 : -1
  const end = y + 16 * ahead
  const arrow: Mark = {
    path: `M10 ${y - 16 * ahead}a43 43 0 0 ${reverse ? 0 : 1} 0 ${32 * ahead}M5 ${end - 5 * ahead}L10 ${end}L15 ${end - 8 * ahead}`,
    stroke: colour,
  }
  if (!windings) return [arrow]
  if (windings === '△') return [arrow, { path: `M49 ${y + 13}l7 12h-14Z`, stroke: colour }]
  // Y and YY are text, and `fill` has to follow the spread to replace the letter's own colour.
  return [arrow, { ...letter(windings, 49, y + 20, 13), fill: colour }]
}

/** Frame 0 stands; then each of these forward and in reverse. */
const motorWith =
  (...windings: (Windings | undefined)[]): Draw =>
  (frame, record) => {
    if (frame === 0) return motor(record, undefined)
    // Odd frames run forward, even ones in reverse. For 'Y', '△' frame 2 gives index 0, Y in
    // reverse, and frame 3 gives index 1, △ forward. The images of a record must keep this order.
    const joined = windings[Math.floor((frame - 1) / 2)]
    return motor(record, { reverse: frame % 2 === 0, ...(joined && { windings: joined }) })
  }

/**
 * The cross goes 12 across and 12 down from the centre, about 17 in all, so it ends on the circle.
 */
const lamp =
  (colour: string): Draw =>
  (frame) => [
    { path: circle(35, 35, 17), fill: frame === 1 ? colour : '#ffffff', stroke: INK },
    ink('M35 0V18M35 52V70M23 23L47 47M47 23L23 47'),
  ]

/**
 * Both arcs have their centre near (18, 28), level with the middle of the two leads.
 */
const waves = ink('M9 20a12 12 0 0 0 0 16M4 16a18 18 0 0 0 0 24')
/** A sounder with its leads at the right; it is heard at the left. */
const sounder =
  (body: string, leads: number, loud: string): Draw =>
  (frame) => [
    { path: body, fill: frame === 1 ? loud : '#ffffff', stroke: INK },
    ink(`M35 0V21H${leads}M35 56V35H${leads}`),
    ...(frame === 1 ? [waves] : []),
  ]

const LOUD = '#FFE08A'

/** Seen from the front: earth above, neutral left, live right. */
const receptacle: Draw = (_, { pins }) => [
  {
    path: 'M9 15h52a4 4 0 0 1 4 4v32a4 4 0 0 1 -4 4h-52a4 4 0 0 1 -4 -4v-32a4 4 0 0 1 4 -4Z',
    fill: '#ffffff',
    stroke: INK,
  },
  ink('M14 0V32L20 37M35 0V22M56 0V32L50 37'),
  { path: 'M35 21V30M23 36L18 46M47 36L52 46', stroke: INK, width: 4 },
  ...pins.map(({ x, mark: text = '' }) => mark(text, x + (text === 'PE' ? 9 : 7), 7)),
]

export const LOAD_DRAWINGS = {
  ...COILS,
  motor_3phase: motorWith(undefined),
  star_delta_motor: motorWith('Y', '△'),
  two_speed_motor: motorWith('△', 'YY'),
  lamp: lamp('#FFD23F'),
  lamp_red: lamp('#ff4444'),
  lamp_green: lamp('#35c759'),
  alarm: sounder('M27 21V35H20V42L9 28L20 14V21Z', 27, '#ff8a8a'),
  bell: sounder('M27 14a14 14 0 0 0 0 28Z', 27, LOUD),
  buzzer: sounder('M13 14a14 14 0 0 1 0 28Z', 25, LOUD),
  receptacle,
} satisfies Record<string, Draw>
