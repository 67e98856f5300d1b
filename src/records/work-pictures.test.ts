/*
 * Runs `pictureAddress` over pictures that must give an address and over others that must give an
 * empty string, with one test for each entry.
 */
import { expect, test } from 'vitest'
import { pngInWork } from './testing.ts'
import { pictureAddress } from './work-pictures.ts'

/**
 * `prefix` is for folders whose file names begin otherwise, as in
 * `image-symbol/img-symbol-aaa….png`.
 */
const upload = (folder: string, prefix = folder) => `${folder}/${prefix}-${'a'.repeat(32)}.png`
const own = upload('image-symbol', 'img-symbol')
const drawing = upload('work-thumb')

const shown = [
  { cloudImgUrl: own, imgUrl: '/files/other.png' },
  { imgUrl: `/files/${own}` },
  { imgUrl: '/static/img/app-icon.png' },
  { imgUrl: pngInWork(1000, 1000) },
]
/**
 * The first has 1,001,000 pixels and the last one shown above 1,000,000, so the two hold
 * `MAX_SMALL_PIXELS` between them.
 */
const leftOut = [
  { imgUrl: pngInWork(1001, 1000) },
  { imgUrl: 'data:image/png;base64,AAAA' },
  { imgUrl: 'data:image/svg+xml,<svg width="16000" height="16000"/>' },
  // Pictures of whole works are larger.
  { cloudImgUrl: drawing },
  { cloudImgUrl: `image-symbol/../${drawing}` },
  { imgUrl: `/files/${drawing}` },
  { imgUrl: `/files/${drawing.replace('-', '%2D')}` },
  // Elsewhere, also as browsers read it.
  { imgUrl: 'https://elsewhere.example/x.png' },
  { imgUrl: '//elsewhere.example/x.png' },
  { imgUrl: '/\t/elsewhere.example/x.png' },
]
for (const [isShown, pictures] of [
  [true, shown],
  [false, leftOut],
] as const)
  for (const picture of pictures)
    test(`${JSON.stringify(picture).slice(0, 90)} is ${isShown ? 'shown' : 'left out'}`, () => {
      expect(pictureAddress(picture) !== '').toBe(isShown)
    })
