import { pictureSize, type ShrinkOptions, shrinkPicture } from '#kit/media.ts'
import { MAX_SMALL_PIXELS } from '#records/cloud-paths.ts'

/** A square full of them must be there at once, also on a building site's line. */
const MOST_BYTES = 60_000
const SIDES = [1280, 960, 720, 480]

/** Small enough to stand among many, and as large as its weight allows. */
async function drawSmall(dataUrl: string, options: Partial<ShrinkOptions> = {}): Promise<Blob> {
  for (const longestSide of SIDES) {
    const picture = await shrinkPicture(dataUrl, { ...WEBP, mostPixels: MAX_SMALL_PIXELS, longestSide, ...options })
    if (picture.size <= MOST_BYTES || longestSide === SIDES.at(-1)) return picture
  }
  throw new Error('图片导出失败')
}

const WEBP = { type: 'image/webp' } as const

/** Of a picture that is so many times higher than wide, a card would show no more than a line. */
const LONG = 2
const CARD_HEIGHT = 1.4
/** To be read when it is opened. WebP knows no higher pictures. */
const WHOLE = { ...WEBP, longestSide: 16_000, mostPixels: 4_000_000 }

/** The picture of a work as others see it, transparent where it was; for a long one also what its card shows. */
export async function drawThumbnails(dataUrl: string): Promise<{ imageUrl: Blob; cardUrl?: Blob }> {
  const { width, height } = await pictureSize(dataUrl)
  if (height <= LONG * width) return { imageUrl: await drawSmall(dataUrl) }
  return {
    imageUrl: await shrinkPicture(dataUrl, WHOLE),
    cardUrl: await drawSmall(dataUrl, { highest: CARD_HEIGHT }),
  }
}
