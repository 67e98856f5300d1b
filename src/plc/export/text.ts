import { EMPTY_RUNG_NOTE } from '#plc/document.ts'
import { topLevelNodes } from '#plc/logic-tree.ts'
import { allActions } from '#plc/rungs.ts'
import type { LadderRung, PlcProgramDocument } from '#plc/types.ts'

export interface ExportOptions {
  includeHeader?: boolean
  includeRungComments?: boolean
  /** The time in the header. */
  now?: Date
}

/** An address that the target can't read: the statement gives way to a comment. */
export class UnreadableOperand extends Error {}

/** Names and notes are other people's text. In a comment they must neither end it nor begin a new line. */
export const commentText = (text: unknown) =>
  String(text ?? '')
    // biome-ignore lint/suspicious/noControlCharactersInRegex: control characters are what has to go
    .replace(/[\u0000-\u001f\u007f-\u009f\u2028\u2029]+/g, ' ')
    .replaceAll('(*', '( *')
    .replaceAll('*)', '* )')

export function rungTitle(rung: LadderRung): string {
  const { title, note } = rung
  const holds = note !== EMPTY_RUNG_NOTE || topLevelNodes(rung.condition).length + allActions(rung).length === 0
  return commentText(title) + (note && holds ? `  | ${commentText(note)}` : '')
}

export function headerFacts({ metadata, rungs }: PlcProgramDocument, now = new Date()) {
  const stamp = now.toISOString().slice(0, 16).replace('T', ' ')
  return { name: commentText(metadata?.name), count: `梯级数: ${rungs.length}  生成时间: ${stamp}` }
}
