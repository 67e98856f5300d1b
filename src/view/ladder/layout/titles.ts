import { dialectEntry } from '#plc/dialects.ts'
import { measureTextWidth } from '#plc/drawing/text-width.ts'
import type { LadderRung, PlcProgramDocument } from '#plc/types.ts'
import { FIRST_RUNG_TOP } from './sizes.ts'
import { cutText, wrapText } from './texts.ts'

/** A text that a finger can tap, of one or more lines. One without a width is measured: it may need more than its room. */
export interface Title {
  text: string
  x: number
  y: number
  fontSize: number
  bold?: true
  width: number
  wraps?: boolean
}

/** Clear of the left rail. */
const MARGIN = 18
/** An explanation is shown in full; what is longer than this is none. */
const DESCRIPTION_LINES = 20
const DESCRIPTION = { y: 50, fontSize: 11, lineHeight: 16.5 }
/** Widths are estimates: this share of the room is used. */
const SAFE = 0.86
/** What takes no more than this share by the estimate fits in any font, also if all its letters are wide. */
const SURE = 0.6

const surelyFits = (text: string, room: number, fontSize: number, bold = false) =>
  text.split('\n').every((line) => measureTextWidth(line, fontSize, bold) <= room * SURE)

export interface Header {
  title: Title
  description: Title
  /** Where the rungs begin. */
  height: number
}

export function layoutHeader({ metadata, dialect }: PlcProgramDocument, width: number): Header {
  const room = width - 2 * MARGIN
  const name = metadata.name?.trim() || `${dialectEntry(dialect).title} 梯形图`
  const fontSize = Math.max(12, Math.min(16, Math.floor((16 * room * SAFE) / measureTextWidth(name, 16, true))))
  const title = { text: cutText(name, room * SAFE, fontSize, true), x: MARGIN, y: 20, width: room, fontSize }
  const { y, fontSize: size, lineHeight } = DESCRIPTION
  const description = wrapText(metadata.description?.trim() || '结构化程序视图', room * SAFE, size, DESCRIPTION_LINES)
  return {
    title: { ...title, bold: true, wraps: !surelyFits(title.text, room, fontSize, true) },
    description: {
      text: description,
      x: MARGIN,
      y,
      width: surelyFits(description, room, size) ? room : 0,
      fontSize: size,
    },
    height: Math.max(FIRST_RUNG_TOP, Math.ceil(y + description.split('\n').length * lineHeight + 6)),
  }
}

/** Rungs that hang on another one have no title of their own. */
export function layoutRungTitle({ title, branchFrom }: LadderRung, index: number, width: number): Title | null {
  if (branchFrom) return null
  // Without a name its number stays, for a finger to name it.
  const name = title?.trim()
  const room = width - 2 * MARGIN
  const text = cutText(`网络 ${index + 1}${name ? `: ${name}` : ''}`, room * SAFE, 12)
  return { text, x: MARGIN, y: 8, width: surelyFits(text, room, 12) ? room : 0, fontSize: 12 }
}
