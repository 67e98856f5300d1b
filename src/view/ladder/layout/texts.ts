import type { DrawnText } from '#plc/drawing/drawn.ts'
import { measureTextWidth } from '#plc/drawing/text-width.ts'
import { centred } from './drawing.ts'
import { COLOURS } from './sizes.ts'

/** The text with an ellipsis where it has to end. */
export function cutText(text: string, room: number, fontSize: number, bold = false): string {
  const width = measureTextWidth(text, fontSize, bold)
  if (width <= room) return text
  let end = Math.min(text.length - 1, Math.ceil((text.length * room) / width) + 4)
  while (end > 0 && measureTextWidth(`${text.slice(0, end)}…`, fontSize, bold) > room) end--
  return `${text.slice(0, end).trimEnd()}…`
}

/** A word or a Chinese character, with the punctuation that may not be parted from it. */
const WORDS = /[（「“《]*(?:[\u2e80-\uffef“”]|[^\s\u2e80-\uffef“”]+)[，。；：！？、）」”》…]*|\s+/g

/** Breaks where the text does, at blanks and between Chinese characters. */
export function wrapText(text: string, room: number, fontSize: number, most: number): string {
  const paragraphs = text.split(/\r?\n/)
  const lines: string[] = []
  for (const [index, paragraph] of paragraphs.entries()) {
    const isLast = lines.length === most - 1
    const rest = isLast ? paragraphs.slice(index).join(' ') : paragraph
    lines.push(...wrapParagraph(rest, room, fontSize, most - lines.length))
    if (lines.length >= most) break
  }
  return lines.join('\n').trim()
}

function wrapParagraph(text: string, room: number, fontSize: number, most: number): string[] {
  const lines: string[] = []
  let line = ''
  const words = text.match(WORDS) ?? []
  for (const [index, word] of words.entries()) {
    if (measureTextWidth(line + word.trimEnd(), fontSize) <= room) {
      line += word
      continue
    }
    if (lines.length === most - 1) {
      line += words.slice(index).join('')
      break
    }
    if (line) lines.push(cutText(line.trimEnd(), room, fontSize))
    line = word.trimStart()
  }
  return [...lines, cutText(line.trimEnd(), room, fontSize)]
}

/** `gap`: between an output and its note. */
export const NOTE = { fontSize: 10, lineHeight: 12, gap: 2 }

/** Small rows below an element, cut where the next one's begin. */
export const noteRows = (texts: readonly string[], centreX: number, y: number, width: number): DrawnText[] =>
  texts.map((text, row) =>
    centred(cutText(text, width, NOTE.fontSize), centreX, y + row * NOTE.lineHeight, {
      fontSize: NOTE.fontSize,
      color: COLOURS.secondary,
    }),
  )
