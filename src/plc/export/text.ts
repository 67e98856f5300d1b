import type { PlcProgramDocument } from '#plc/types.ts'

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

export const rungTitle = ({ title, note }: { title?: string; note?: string }) =>
  commentText(title) + (note ? `  | ${commentText(note)}` : '')

export function headerFacts({ metadata, rungs }: PlcProgramDocument, now = new Date()) {
  const stamp = now.toISOString().slice(0, 16).replace('T', ' ')
  return { name: commentText(metadata?.name), count: `梯级数: ${rungs.length}  生成时间: ${stamp}` }
}
