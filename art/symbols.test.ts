/*
 * Gathers the picture paths that symbols and picker entries name, and expects content from drawAll
 * for each.
 */
import { expect, test } from 'vitest'
import { SYMBOLS } from '#catalogue/symbols/index.ts'
import { SchemaSymbolCatalogue, symbolPicture } from '#catalogue/symbols/palette.ts'
import { drawAll } from './pictures.ts'

test('every picture of a symbol is drawn, and the picker finds one for each kind', () => {
  const named = [
    ...Object.values(SYMBOLS).flatMap(({ images = [] }) => images.map(symbolPicture)),
    ...SchemaSymbolCatalogue.map(({ previewImage }) => previewImage),
  ]
  const pictures = drawAll()
  // Filtering, rather than asserting one by one, makes a failure list the paths without content.
  expect(named.filter((path) => !pictures.get(path.replace(/^\/(?=pages\/editor)/, ''))?.content)).toEqual([])
})
