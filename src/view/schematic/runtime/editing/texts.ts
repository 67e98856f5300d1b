import type { TextState, TextUpdate } from '#view/schematic/commands.ts'
import { estimateTextHeight, estimateTextWidth, SMALLEST_TEXT_BOX } from '#view/schematic/model/text-size.ts'
import type { Desk } from '#view/schematic/runtime/desk.ts'
import type { SchemaSymbol } from '#view/schematic/symbols/symbol.ts'

const FONT_SIZE = 14
const COLOUR = '#111827'

export function textOptions({ selection: { symbol } }: Desk): TextState | null {
  if (symbol?.symbolType !== 'TextSprite') return null
  return {
    text: symbol.docText ?? '',
    fontSize: symbol.docFontSize || FONT_SIZE,
    fill: symbol.docFill || COLOUR,
    width: symbol.width ?? 0,
    height: symbol.height ?? 0,
    manualSize: symbol.manualSize === true,
  }
}

/** Gives the chosen text other words and another look. Its box follows them unless a hand has drawn it. */
export function updateText({ selection: { symbol }, modes, edits }: Desk, update: TextUpdate): boolean {
  if (symbol?.symbolType !== 'TextSprite' || modes.isEditingLocked) return false
  if (!update.text) throw new Error('文本不能为空')
  edits.edit('schema.selection.text.update', () => writeText(symbol, update))
  // Who confirms it as it was has done nothing wrong.
  return true
}

function writeText(symbol: SchemaSymbol, { text, fontSize, fill, manualSize, ...size }: TextUpdate) {
  const docFontSize = fontSize >= 1 ? fontSize : FONT_SIZE
  const width = sizeOf(size.width) ?? estimateTextWidth(text, docFontSize)
  const height = sizeOf(size.height) ?? estimateTextHeight(text, docFontSize, width)
  Object.assign(symbol, { docText: text, docFontSize, docFill: fill || COLOUR, manualSize, width, height })
}

const sizeOf = (size: number | undefined) => (size && size > 0 ? Math.max(SMALLEST_TEXT_BOX, size) : undefined)
