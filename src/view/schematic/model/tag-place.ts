import { SYMBOLS } from '#catalogue/symbols/index.ts'
import type { LabelPlace, SymbolRecord } from '#catalogue/symbols/record.ts'
import type { Point, SymbolJson } from './scene-json.ts'
import { onSheet, symbolSize } from './symbol-shape.ts'
import { lettersWidth } from './text-size.ts'

/** Between a tag and what is drawn beside it. */
const GAP = 7
const ROOM = 36
export const TAG_FONT_SIZE = 12
const TAG_HEIGHT = 16

interface Size {
  width: number
  height: number
}

/** The middle of a symbol's tag in the symbol's own axes. It reads upright however the symbol is turned. */
export function tagMiddle(
  { at, width: room = ROOM, x = -room }: LabelPlace,
  text: Size,
  isLying: boolean,
  symbol: Size,
) {
  const { width, height } = symbol
  if (at === 'top') return { x: width / 2, y: -6 - (isLying ? text.width : text.height) / 2 }
  // Turned, it stands beside the lower terminal.
  const y = at === 'left' ? height / 2 : isLying ? height - 14 + text.width / 2 : height - 7
  return { x: x + room - GAP - (isLying ? text.height : text.width) / 2, y }
}

/** About where the tag of a placed symbol can be read. */
export function tagBox(
  symbol: Pick<SymbolJson, 'symbolType' | 'x' | 'y' | 'rotation' | 'displayTag' | 'tagName'>,
): (Point & Size) | undefined {
  const { label }: SymbolRecord = SYMBOLS[symbol.symbolType]
  const tag = symbol.displayTag || symbol.tagName
  if (!label || !tag) return undefined
  const text = { width: lettersWidth(tag, TAG_FONT_SIZE), height: TAG_HEIGHT }
  const isLying = (symbol.rotation ?? 0) % 180 !== 0
  const { x, y } = onSheet(symbol, tagMiddle(label, text, isLying, symbolSize(symbol)))
  return { x: x - text.width / 2, y: y - text.height / 2, ...text }
}
