/*
 * Draws what switches or protects a circuit: breakers, isolators, main contacts, residual-current
 * switches, fuses and a few single parts. Poles stand at the distinct x of the record's pins, in
 * pin order. The switching kinds are closed in frame 1 and take blades and link from `poles`, to
 * which `switched` adds the sign of the fixed contact. The others ignore the frame.
 */
import type { SymbolRecord } from '#catalogue/symbols/record.ts'
import { type Heights, poles } from './contacts.ts'
import { box, ink, letter, link, type Mark, mark, type SymbolDrawing, solid } from './strokes.ts'

type Draw = (frame: number, record: SymbolRecord) => SymbolDrawing

/** Where the poles of a record stand. */
const polesOf = ({ pins }: SymbolRecord) => [...new Set(pins.map(({ x }) => x))]

/** What a fixed contact can do, drawn at its end. */
const FUNCTIONS = {
  // `x` and `y` are where the fixed line ends: the cross is centred there, the bar lies across it,
  // and the contactor's half circle stands on it.
  breaker: (x: number, y: number) => `M${x - 4} ${y - 4}l8 8M${x + 4} ${y - 4}l-8 8`,
  isolator: (x: number, y: number) => `M${x - 6} ${y}h12`,
  contactor: (x: number, y: number) => `M${x} ${y - 9}a4.5 4.5 0 0 0 0 9`,
}

/**
 * The 16 repeats the usual `fixed` height of `poles`; if they differ, the signs leave the ends of
 * their lines.
 */
const switched = (
  kind: keyof typeof FUNCTIONS,
  xs: readonly number[],
  closed: boolean,
  heights?: Heights,
  reach?: number,
): Mark[] => [
  ...poles(xs, closed, heights, reach),
  ink(xs.map((x) => FUNCTIONS[kind](x, heights?.fixed ?? 16)).join('')),
]

const switchOf =
  (kind: keyof typeof FUNCTIONS): Draw =>
  (frame, record) =>
    switched(kind, polesOf(record), frame === 1)

/** Each pole runs through a release that bends with the heat of an overload and one that a short circuit pulls. */
const withReleases: Draw = (frame, record) => {
  const xs = polesOf(record)
  const releases = xs.flatMap((x): Mark[] => [
    ink(`M${x} 84V76${box(x - 12, 46, 24, 30)}M${x - 12} 61h24M${x - 8} 57h5v-7h6v7h5`),
    letter('I>', x, 69, 10),
  ])
  // The blade's line ends at 46, exactly where the box of the releases begins.
  return [...switched('breaker', xs, frame === 1, { fixed: 14, hinge: 38, bottom: 46 }), ...releases]
}

/** All conductors run through one ring: what comes back short of what went trips the switch. */
const residual: Draw = (frame, record) => {
  const xs = polesOf(record)
  // Pins come two to a pole, so pole 1 starts at pin 2. A pole whose first pin starts a pair in
  // `turning` is drawn unbroken in both frames, with an N; without `turning` all poles move.
  const isNeutral = (pole: number) => record.turning?.some(([from]) => from === 2 * pole)
  const [moving, fixed] = [xs.filter((_, i) => !isNeutral(i)), xs.filter((_, i) => isNeutral(i))]
  // The blades' link is drawn as far as this, so that it meets the one from the ring even if the
  // only moving pole stands at the left.
  const middle = (xs[0]! + xs.at(-1)!) / 2
  // The ring reaches 8 past the outer poles: for 14 and 42 the middle is 28 and half is 22, so it
  // spans 6 to 50.
  const half = xs.at(-1)! - middle + 8
  return [
    ...switched('breaker', moving, frame === 1, { fixed: 12, hinge: 32, bottom: 56 }, middle),
    ...fixed.flatMap((x): Mark[] => [ink(`M${x} 0V56`), mark('N', x + 8, 8)]),
    ink(`M${middle - half} 43a${half} 5 0 1 1 ${2 * half} 0a${half} 5 0 1 1 ${-2 * half} 0Z`),
    link(`M${middle} 38V22`),
  ]
}

const fuse: Draw = (_, record) => polesOf(record).map((x) => ink(`M${x} 0V56${box(x - 6, 15, 12, 26)}`))

export const PROTECTION_DRAWINGS = {
  main_contact: switchOf('contactor'),
  circuit_breaker_1p: switchOf('breaker'),
  circuit_breaker_2p: switchOf('breaker'),
  circuit_breaker_3p: switchOf('breaker'),
  circuit_breaker_4p: switchOf('breaker'),
  circuit_breaker_with_protection_1p: withReleases,
  circuit_breaker_with_protection_2p: withReleases,
  circuit_breaker_with_protection_3p: withReleases,
  circuit_breaker_with_protection_4p: withReleases,
  rcd_1pn: residual,
  rcd_2p: residual,
  rcd_3pn: residual,
  rcd_4p: residual,
  isolation_switch_1p: switchOf('isolator'),
  isolation_switch_2p: switchOf('isolator'),
  isolation_switch_3p: switchOf('isolator'),
  isolation_switch_4p: switchOf('isolator'),
  fuse,
  fuse_2p: fuse,
  fuse_3p: fuse,
  fuse_4p: fuse,
  // The triangle points at the bar below it, so current passes from the upper terminal to the
  // lower.
  diode: () => [ink('M28 0V56M20 20H36L28 35ZM20 35H36')],
  resistor: () => [ink(`M28 0V14M28 42V56${box(21, 14, 14, 28)}`)],
  surge_protector: () => [
    ink(`M28 0V27M28 56V35M22 35H34${box(20, 13, 16, 30)}`),
    solid('M23.5 22H32.5L28 32Z'),
    mark('1', 36, 7),
    mark('2', 36, 50),
  ],
  // The poles follow the record, but the box around them has a fixed width.
  thermal_relay: (_, record) => [
    ink(
      `${box(1, 14, 110, 28)}${polesOf(record)
        .map((x) => `M${x} 0V21h6v14h-6V56`)
        .join('')}`,
    ),
  ],
} satisfies Record<string, Draw>
