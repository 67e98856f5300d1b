/** Panels to begin with: nothing but the supply, along the upper edge. */
const GRID = 10
const FIRST_X = 3
const APART = 6
/** A supply's place is the corner of the area around it that catches the finger. */
const corner = (cell: number) => cell * GRID - 7

const supply = (id: string, pinType: number, at: number) => ({
  id,
  x: corner(FIRST_X + APART * at),
  y: corner(4),
  data: { isOrigin: true, meta: { type: 'Pin' }, pinType },
})

const panel = (...pins: [id: string, pinType: number][]) =>
  JSON.stringify({ name: 'frame', children: pins.map(([id, pinType], at) => supply(id, pinType, at)) })

/** By the number that the editor is opened with: single-phase and three-phase. */
export const BLANK_SCENES = {
  1: panel(['source-l', 1], ['source-n', 0], ['source-pe', 100]),
  2: panel(['source-l1', 1000], ['source-l2', 2000], ['source-l3', 3000], ['source-n', 0], ['source-pe', 100]),
} as const
