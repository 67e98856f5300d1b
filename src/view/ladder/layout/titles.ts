import { dialectEntry } from '#plc/dialects.ts'
import type { LadderRung, PlcProgramDocument } from '#plc/types.ts'
import { measureTextWidth } from './text-width.ts'

/** A text that a finger can tap, of one or more lines. With a width it stands in the middle of it. */
export interface Title {
  text: string
  x: number
  y: number
  fontSize: number
  bold?: true
  width?: number
}

const MARGIN = 12
const DESCRIPTION_LINES = 3
/** Widths are estimates: this share of the room is used. */
const SAFE = 0.92

/** The text with an ellipsis where it has to end. */
function cut(text: string, room: number, fontSize: number, bold = false): string {
  if (measureTextWidth(text, fontSize, bold) <= room) return text
  let end = text.length - 1
  while (end > 0 && measureTextWidth(`${text.slice(0, end)}…`, fontSize, bold) > room) end--
  return `${text.slice(0, end).trimEnd()}…`
}

/** Breaks at blanks and between Chinese characters. */
function wrap(text: string, room: number, fontSize: number, most: number): string {
  const lines: string[] = []
  let line = ''
  const words = text.match(/[\u2e80-\uffef]|[^\s\u2e80-\uffef]+|\s+/g) ?? []
  for (const [index, word] of words.entries()) {
    if (measureTextWidth(line + word.trimEnd(), fontSize) <= room) {
      line += word
      continue
    }
    if (lines.length === most - 1) {
      line += words.slice(index).join('')
      break
    }
    lines.push(line.trimEnd())
    line = word.trimStart()
  }
  return [...lines, cut(line.trimEnd(), room, fontSize)].join('\n').trim()
}

export interface Header {
  title: Title
  description: Title
}

export function layoutHeader({ metadata, dialect }: PlcProgramDocument, width: number): Header {
  const room = width - 2 * MARGIN
  const name = metadata.name?.trim() || `${dialectEntry(dialect).title} 梯形图`
  const fontSize = Math.max(12, Math.min(16, Math.floor((16 * room * SAFE) / measureTextWidth(name, 16, true))))
  const title = { text: cut(name, room * SAFE, fontSize, true), x: MARGIN, y: 20, width: room, fontSize }
  const description = wrap(metadata.description?.trim() || '结构化程序视图', room * SAFE, 11, DESCRIPTION_LINES)
  return {
    title: { ...title, bold: true },
    description: { text: description, x: MARGIN, y: 50, fontSize: 11 },
  }
}

/** Rungs that hang on another one have no title of their own. */
export function layoutRungTitle({ title, branchFrom }: LadderRung, index: number, width: number): Title | null {
  const name = title?.trim()
  if (branchFrom || !name) return null
  return { text: cut(`网络 ${index + 1}: ${name}`, (width - 2 * MARGIN) * SAFE, 12), x: MARGIN, y: 8, fontSize: 12 }
}
