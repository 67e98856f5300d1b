import { dialectEntry } from '#plc/dialects.ts'
import { measureTextWidth } from '#plc/drawing/text-width.ts'
import type { LadderRung, PlcProgramDocument } from '#plc/types.ts'
import { FIRST_RUNG_TOP } from './sizes.ts'
import { cutText, wrapText } from './texts.ts'

/** A text that a finger can tap, of one or more lines that fit into its width. */
export interface Title {
  text: string
  x: number
  y: number
  fontSize: number
  bold?: true
  width: number
}

/** Clear of the left rail. */
const MARGIN = 18
/** An explanation is shown in full; what is longer than this is none. */
const DESCRIPTION_LINES = 20
const DESCRIPTION = { y: 50, fontSize: 11, lineHeight: 16.5 }
/** Widths are estimates: this share of the room is used. */
const SAFE = 0.86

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
    title: { ...title, bold: true },
    description: { text: description, x: MARGIN, y, width: room, fontSize: size },
    height: Math.max(FIRST_RUNG_TOP, Math.ceil(y + description.split('\n').length * lineHeight + 6)),
  }
}

/** Rungs that hang on another one have no title of their own. */
export function layoutRungTitle({ title, branchFrom }: LadderRung, index: number, width: number): Title | null {
  if (branchFrom) return null
  // Without a name its number stays, for a finger to name it.
  const name = title?.trim()
  const room = width - 2 * MARGIN
  return {
    text: cutText(`网络 ${index + 1}${name ? `: ${name}` : ''}`, room * SAFE, 12),
    x: MARGIN,
    y: 8,
    width: room,
    fontSize: 12,
  }
}
