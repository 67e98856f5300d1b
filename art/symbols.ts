/*
 * Turns the marks of the symbol drawings into SVG pictures, keyed by path. One pass draws a frame
 * for each image a symbol names. A second lays the picker's previews over that table, so the
 * passes must keep their order.
 */
import {
  LINE_HEIGHT,
  LINE_WEIGHT,
  type Mark,
  PREVIEWS,
  type SymbolDrawing,
  symbolDrawing,
  type Word,
} from '#catalogue/symbols/drawings/index.ts'
import { SYMBOLS, type SymbolType } from '#catalogue/symbols/index.ts'
import { SchemaSymbolCatalogue, symbolPicture } from '#catalogue/symbols/palette.ts'
import type { Picture } from './engine/drawing.ts'
import { path, type Svg } from './engine/svg.ts'
import { text } from './engine/text.ts'

/**
 * Lines are centred on y: two sit half a line height above and below it, a single one exactly on
 * it.
 */
const write = ({ text: words, x, y, size, fill }: Word): Svg =>
  words
    .split('\n')
    .map((line, i, { length }) => text(line, x, y + (i - (length - 1) / 2) * size * LINE_HEIGHT, { size, fill }))
    .join('')

const drawMark = (mark: Mark): Svg =>
  'text' in mark
    ? write(mark)
    : path(mark.path, { ...mark, line: mark.width ?? LINE_WEIGHT, dash: mark.dash?.join(' ') })

const drawMarks = (drawing: SymbolDrawing): Svg => drawing.map(drawMark).join('')

/**
 * The schematic symbols in every state, for the picker and the study pages; the view draws them from the same strokes.
 * A picture that several kinds name is the first one's.
 */
export const symbolPictures = (): Record<string, Picture> => {
  const pictures: Record<string, Picture> = {}
  for (const [type, { width, height, images = [] }] of Object.entries(SYMBOLS))
    images.forEach((image, frame) => {
      const content = () => drawMarks(symbolDrawing(type as SymbolType, frame))
      // The right side runs only while the path is free, so a taken name costs no second drawing.
      pictures[symbolPicture(image)] ??= { width, height, content: content() }
    })
  for (const { type, previewImage } of SchemaSymbolCatalogue) {
    const { width, height } = SYMBOLS[type]
    const preview = Object.keys(PREVIEWS).find((name) => symbolPicture(name) === previewImage)
    // Plain assignment replaces a frame at the same path; without a preview that frame stays.
    if (preview) pictures[previewImage] = { width, height, content: drawMarks(PREVIEWS[preview]!) }
  }
  return pictures
}
