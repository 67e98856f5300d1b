/** What a pin carries. The numbers stand in stored scenes and in every device's rules. */
export const POTENTIAL = {
  neutral: 0,
  live: 1,
  none: 2,
  /** Only while the circuit runs: not reached yet. No device ever sees it. */
  pending: 9,
  earth: 100,
  l1: 1000,
  l2: 2000,
  l3: 3000,
  /** What an instrument transformer sends out at S1, by what runs through it, and at an S2 that is not earthed. */
  s1OfLive: 11,
  s1OfL1: 10001,
  s1OfL2: 20001,
  s1OfL3: 30001,
  s2: 10000,
} as const

/**
 * The voltage class that a pin carries beside its potential. On the mains it is the same number. All else hangs on them in
 * this model and keeps one of their potentials: that it carries less, only its class tells. Analog outputs hand on their
 * signal as a class, between 0 and 500.
 */
export const VOLTAGE = {
  /** The two sides of a supply of 24 V DC. */
  plus24: 200,
  minus24: -300,
  /** The taps of a control transformer, and the end of the winding to which all of them return. */
  ac24: 300,
  ac36: 400,
  ac127: 500,
  windingEnd: -1000,
  /** A drive's own supplies, and the 0 V of both. */
  drivePlus10: 10,
  drivePlus24: 600,
  driveZero: -2000,
  /** A drive's output while it turns a motor. */
  driveSlow: 1100,
  driveMedium: 1200,
  driveFast: 1300,
} as const

/** A wire or pin whose potential has no colour of its own. */
export const DEAD_COLOUR = '#666'

const COLOURS: ReadonlyMap<number, string> = new Map([
  [POTENTIAL.neutral, '#4169E1'],
  [POTENTIAL.live, '#ff4444'],
  [POTENTIAL.earth, '#d1e231'],
  [POTENTIAL.l1, '#FFCC00'],
  [POTENTIAL.l2, '#008000'],
  [POTENTIAL.l3, '#CC0000'],
  [POTENTIAL.s1OfLive, '#ff4444'],
  [POTENTIAL.s1OfL1, '#FFCC00'],
  [POTENTIAL.s1OfL2, '#008000'],
  [POTENTIAL.s1OfL3, '#CC0000'],
  [POTENTIAL.s2, '#D7973D'],
])

export const potentialColour = (code: number) => COLOURS.get(code)

export type DcPolarity = 'positive' | 'negative' | 'inherit'
export const DC_COLOUR = { positive: '#FF4444', negative: '#4169E1' } as const

/** The six supplies that a panel can have, in the order in which they are drawn and looked up. */
export const SOURCES = [
  { code: POTENTIAL.live, marker: 'L', image: 'pages/editor/static/sprites/pin-l.png' },
  { code: POTENTIAL.neutral, marker: 'N', image: 'pages/editor/static/sprites/pin-n.png' },
  { code: POTENTIAL.earth, marker: 'E', image: 'pages/editor/static/sprites/pin-e.png' },
  { code: POTENTIAL.l1, marker: 'L1', image: 'pages/editor/static/sprites/pin-l1.png' },
  { code: POTENTIAL.l2, marker: 'L2', image: 'pages/editor/static/sprites/pin-l2.png' },
  { code: POTENTIAL.l3, marker: 'L3', image: 'pages/editor/static/sprites/pin-l3.png' },
] as const

/** A supply's marking, from the corner of its disc. */
export const MARKING = { x: 2, y: -23, fontSize: 10 } as const
