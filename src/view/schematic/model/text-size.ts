/** The size of a text's box as it can be known without a canvas, from the usual width of letters. */

export const SMALLEST_TEXT_BOX = 20
const WIDEST = 420
const PADDING = 8
const LINE_HEIGHT = 1.35

export const lettersWidth = (line: string, fontSize: number) =>
  [...(line || ' ')].reduce((sum, letter) => {
    const share = letter === '\t' ? 2 : letter.codePointAt(0)! < 128 ? 0.62 : 1.25
    return sum + share * fontSize
  }, 0)

const linesOf = (text: string) => text.split(/\r?\n/)

export function estimateTextWidth(text: string, fontSize: number): number {
  const widest = Math.max(...linesOf(text).map((line) => lettersWidth(line, fontSize)))
  return Math.max(SMALLEST_TEXT_BOX, 4 * fontSize + PADDING, Math.min(WIDEST, Math.ceil(widest + PADDING)))
}

/** Longer lines wrap. */
export function estimateTextHeight(text: string, fontSize: number, width: number): number {
  const room = Math.max(SMALLEST_TEXT_BOX, width - PADDING)
  const rows = linesOf(text).reduce((sum, line) => sum + Math.max(1, Math.ceil(lettersWidth(line, fontSize) / room)), 0)
  return Math.max(SMALLEST_TEXT_BOX, Math.ceil(rows * fontSize * LINE_HEIGHT + 4))
}
