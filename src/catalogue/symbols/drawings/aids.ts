import { POWER_COLORS } from '#catalogue/symbols/power-colours.ts'
import type { PowerKind } from '#catalogue/symbols/record.ts'
import { box, circle, INK, ink, letter, type SymbolDrawing, solid } from './strokes.ts'

/** Hangs from its terminal. */
const EARTH: SymbolDrawing = [ink(`M28 2V30M19 30H37M22.5 35.5H33.5M26 41H30${circle(28, 33, 15)}`)]

/** A source's name in a frame of its colour, above its terminal; the earth source is the earth sign. */
export function sourceDrawing(power: PowerKind, isPoint = false): SymbolDrawing {
  if (power === 'PE' && !isPoint) return EARTH
  const frame = { fill: '#ffffff', stroke: POWER_COLORS[power] }
  return [
    { path: 'M21 3h14a6 6 0 0 1 6 6v14a6 6 0 0 1 -6 6h-14a6 6 0 0 1 -6 -6v-14a6 6 0 0 1 6 -6Z', ...frame },
    letter(power, 28, 16, 14),
    { path: circle(28, 42, 7), ...frame },
  ]
}

const DASHES = [8, 6]

/** The picker's pictures of what the view draws by the user's own sizes and supplies. */
export const PREVIEWS: Readonly<Record<string, SymbolDrawing>> = {
  'l-0': sourceDrawing('L'),
  'n-0': sourceDrawing('N'),
  'l1-0': sourceDrawing('L1'),
  'l2-0': sourceDrawing('L2'),
  'l3-0': sourceDrawing('L3'),
  'pe-0': EARTH,
  'pe-point-0': sourceDrawing('PE', true),
  'wire-node-0': [ink('M21 3V39M3 21H39'), solid(circle(21, 21, 4))],
  'dash-box-0': [{ path: box(3, 3, 78, 50), stroke: INK, dash: DASHES }],
  'solid-box-0': [ink(box(3, 3, 78, 50))],
  'dash-line-0': [{ path: 'M3 14H81', stroke: INK, dash: DASHES }],
  'solid-line-0': [ink('M3 14H81')],
  text: [ink('M30 4H54M42 4V24M37 24H47')],
}
