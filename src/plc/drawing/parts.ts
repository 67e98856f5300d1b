// What the drawings of instructions are made of. `y` of a text is its middle here; the wire of a rung runs through the
// middle of a coil, and 27 below the top of a box.
import { type DisplayFormat, plainFormat } from '#plc/display.ts'
import type { BoxLayout, DrawnBox, DrawnLine, DrawnPart, DrawnText, RenderArtifacts } from '#plc/drawing/drawn.ts'
import type { InstructionDefinition } from '#plc/instructions/definition.ts'
import type { InstructionVisual } from '#plc/instructions/picture.ts'
import { effectiveTimeBase } from '#plc/timers-counters.ts'
import type { Dialect, LadderAction } from '#plc/types.ts'
import { measureTextWidth } from './text-width.ts'

/** How large an action is, and what it looks like in a box of at least that size. */
export interface Drawer {
  layout: (action: LadderAction, texts: Texts) => BoxLayout
  draw: (action: LadderAction, texts: Texts, box: BoxLayout) => RenderArtifacts
}

export const COLOURS = { wire: '#111827', symbol: '#0f172a', label: '#111827', caption: '#475569' }
/** From the top of a box to the rung's wire. */
export const WIRE_ROW = 27
const TEXT_MIDDLE = 0.75

export const line = (x1: number, y1: number, x2: number, y2: number, more: Partial<DrawnLine> = {}): DrawnLine => ({
  kind: 'line',
  x1,
  y1,
  x2,
  y2,
  width: 2,
  color: COLOURS.symbol,
  ...more,
})
export const wire = (x1: number, x2: number, y: number, more: Partial<DrawnLine> = {}) =>
  line(x1, y, x2, y, { color: COLOURS.wire, ...more })
/** The wire that brings the power. */
export const lead = (x2: number, y: number) => wire(0, x2, y, { live: true })
/** The short line of a pin. */
export const stub = (x1: number, x2: number, y: number) => wire(x1, x2, y, { width: 1 })

export function write(text: string, x: number, middle: number, more: Partial<DrawnText> = {}): DrawnText {
  const { fontSize = 10 } = more
  const y = middle - fontSize * TEXT_MIDDLE
  return { kind: 'text', text, x, y, align: 'left', fontSize, color: COLOURS.label, ...more }
}

export const body = (x: number, y: number, width: number, height: number): DrawnBox => ({
  kind: 'box',
  x,
  y,
  width,
  height,
  strokeWidth: 2,
  cornerRadius: 2,
  fill: '#ffffff',
  color: COLOURS.symbol,
})

export const live = (parts: readonly DrawnPart[]) => parts.map((part) => ({ ...part, live: true as const }))

/** px. A longer name would leave a phone no room for the contacts: the address then stands alone. */
const LONGEST_NAME = 120

/** The texts of an action, with the names of the symbol table where there is room for them. */
export interface Texts {
  dialect: Dialect
  /** Without names: they come in where there is room for them. */
  readonly visual: InstructionVisual
  readonly inline: string | undefined
  named: (text: string) => string
}

/** Coils need the texts of no box: those are made when a drawing asks for them. */
export function textsOf(definition: InstructionDefinition, action: LadderAction, format: DisplayFormat): Texts {
  const { dialect } = format
  const plain = plainFormat(dialect)
  let visual: InstructionVisual | undefined
  function named(text: string): string {
    const result = format.formatTextWithSymbols(text)
    return measureTextWidth(result, 10) - measureTextWidth(text, 10) <= LONGEST_NAME ? result : text
  }
  return {
    dialect,
    get visual() {
      visual ??= definition.getVisual(action, plain)
      return visual
    },
    get inline() {
      const inline = definition.getInlineRenderText(action, plain)
      return inline && named(inline)
    },
    named,
  }
}

/** A text that also tells, while the program runs, how far its timer has come. */
export const counting = (text: DrawnText, { timer, type, timeBaseMs }: LadderAction, dialect: Dialect): DrawnText => ({
  ...text,
  timer: { ref: String(timer).trim().toUpperCase(), baseMs: effectiveTimeBase(timer, type, dialect, timeBaseMs) },
})
/** The room that this takes. */
export const COUNT_WIDTH = 40

/** The address in a field, as people read it. */
export const addressIn = (ref: unknown, { dialect, named }: Texts) =>
  typeof ref === 'string' ? named(plainFormat(dialect).formatDeviceRef(ref)) : ''

/** The width of the widest text; what fonts make of it may be a little more. */
export const widest = (texts: readonly string[], fontSize = 10) =>
  Math.ceil(Math.max(0, ...texts.map((text) => measureTextWidth(text, fontSize))) * 1.15)
