import { SYMBOLS, type SymbolType } from '#catalogue/symbols/index.ts'
import type { SymbolRecord } from '#catalogue/symbols/record.ts'
import { CONTACT_DRAWINGS } from './contacts.ts'
import { CONVERTER_DRAWINGS } from './converters.ts'
import { LOAD_DRAWINGS } from './loads.ts'
import { PROTECTION_DRAWINGS } from './protection.ts'
import { SELECTOR_DRAWINGS } from './selectors.ts'
import type { SymbolDrawing } from './strokes.ts'

export { PREVIEWS, sourceDrawing } from './aids.ts'
export { changeOverDrawing } from './selectors.ts'
export { LINE_HEIGHT, LINE_WEIGHT, type Mark, type Stroke, type SymbolDrawing, type Word } from './strokes.ts'

const DRAWINGS: { readonly [Type in SymbolType]?: (frame: number, record: SymbolRecord) => SymbolDrawing } = {
  ...CONTACT_DRAWINGS,
  ...SELECTOR_DRAWINGS,
  ...PROTECTION_DRAWINGS,
  ...LOAD_DRAWINGS,
  ...CONVERTER_DRAWINGS,
}

/** What a kind looks like in one of its `images`; nothing for those that the view builds from the user's own sizes. */
export const symbolDrawing = (type: SymbolType, frame = 0): SymbolDrawing =>
  DRAWINGS[type]?.(frame, SYMBOLS[type]) ?? []
