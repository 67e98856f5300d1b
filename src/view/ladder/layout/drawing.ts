import type { DrawnBox, DrawnLine, DrawnPart, DrawnText } from '#plc/drawing/drawn.ts'
import { COLOURS } from './sizes.ts'

export interface Rect {
  x: number
  y: number
  width: number
  height: number
}

/** What decides whether a drawing has power while the program runs. */
export type PowerSource = { kind: 'logic'; nodeId: string } | { kind: 'rung' } | { kind: 'branch'; branchId: string }

/** Some parts at a place of the rung. Those marked `live` take the colour of power while the source has it. */
export interface Drawing {
  x: number
  y: number
  parts: readonly DrawnPart[]
  source?: PowerSource
  /** Shows only with power, under the parts: solid, or a tint with an outline. */
  pulse?: Rect & { look: 'solid' | 'tint' }
}

const WIRE_WIDTH = 2

export const line = (x1: number, y1: number, x2: number, y2: number, more: Partial<DrawnLine> = {}): DrawnLine => ({
  kind: 'line',
  x1,
  y1,
  x2,
  y2,
  width: WIRE_WIDTH,
  color: COLOURS.wire,
  ...more,
})
export const wire = (x1: number, x2: number, y: number) => line(x1, y, x2, y)

const DOT = 5
/** Where wires join. */
export const dot = (x: number, y: number): DrawnBox => ({
  kind: 'box',
  x: x - DOT / 2,
  y: y - DOT / 2,
  width: DOT,
  height: DOT,
  cornerRadius: DOT / 2,
  fill: COLOURS.wire,
  strokeWidth: 0,
  color: COLOURS.wire,
})

/** `x` is the middle of the text, `y` its top. */
export const centred = (text: string, x: number, y: number, more: Partial<DrawnText> = {}): DrawnText => ({
  kind: 'text',
  text,
  x,
  y,
  align: 'center',
  fontSize: 12,
  color: COLOURS.label,
  ...more,
})
