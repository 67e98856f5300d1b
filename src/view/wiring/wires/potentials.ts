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
} as const

/** A wire or pin whose potential has no colour of its own. */
export const DEAD_COLOUR = '#666'

const COLOURS: ReadonlyMap<number, string> = new Map([
  [0, '#4169E1'],
  [1, '#ff4444'],
  [100, '#d1e231'],
  [1000, '#FFCC00'],
  [2000, '#008000'],
  [3000, '#CC0000'],
  // Secondary side of an instrument transformer: fed from L, L1, L2, L3, and its return when it is not earthed.
  [11, '#ff4444'],
  [10001, '#FFCC00'],
  [20001, '#008000'],
  [30001, '#CC0000'],
  [10000, '#D7973D'],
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
