import { POWER_COLORS } from '#catalogue/symbols/power-colours.ts'
import type { PowerKind } from '#catalogue/symbols/record.ts'
import { box, circle, INK, ink, letter, type SymbolDrawing, solid } from './strokes.ts'

/** Hangs from its terminal. */
const EARTH: SymbolDrawing = [ink(`M28 2V30M19 30H37M22.5 35.5H33.5M26 41H30${circle(28, 33, 15)}`)]

/** A supply's name in a frame of its colour, above its terminal; the earth source is the earth sign. */
export function sourceDrawing(power: PowerKind, isPoint = false): SymbolDrawing {
  if (power === 'PE' && !isPoint) return EARTH
  return [
    { path: 'M22 7h12a9.5 9.5 0 0 1 0 19h-12a9.5 9.5 0 0 1 0 -19Z', fill: '#ffffff', stroke: POWER_COLORS[power] },
    letter(power, 28, 16.5, 14),
  ]
}

const source = (power: PowerKind, isPoint = false): SymbolDrawing => [
  ...sourceDrawing(power, isPoint),
  { path: circle(28, 42, 7), fill: '#ffffff', stroke: POWER_COLORS[power] },
]

const DASHES = [8, 6]

/** The picker's pictures of what the view draws by the user's own sizes and supplies. */
export const PREVIEWS: Readonly<Record<string, SymbolDrawing>> = {
  'l-0': source('L'),
  'n-0': source('N'),
  'l1-0': source('L1'),
  'l2-0': source('L2'),
  'l3-0': source('L3'),
  'pe-0': EARTH,
  'pe-point-0': source('PE', true),
  'wire-node-0': [ink('M21 3V39M3 21H39'), solid(circle(21, 21, 4))],
  'dash-box-0': [{ path: box(3, 3, 78, 50), stroke: INK, dash: DASHES }],
  'solid-box-0': [ink(box(3, 3, 78, 50))],
  'dash-line-0': [{ path: 'M3 14H81', stroke: INK, dash: DASHES }],
  'solid-line-0': [ink('M3 14H81')],
  text: [ink('M30 4H54M42 4V24M37 24H47')],
}
