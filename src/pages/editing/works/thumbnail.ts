import { shrinkPicture } from '#kit/media.ts'

/** A square full of them must be there at once, also on a building site's line. */
const MOST_BYTES = 60_000
const SIDES = [1280, 960, 720, 480]

/** The picture of a work as others see it: as large as its weight allows, transparent where it was. */
export async function drawThumbnail(dataUrl: string): Promise<Blob> {
  for (const longestSide of SIDES) {
    const picture = await shrinkPicture(dataUrl, { longestSide, type: 'image/webp' })
    if (picture.size <= MOST_BYTES || longestSide === SIDES.at(-1)) return picture
  }
  throw new Error('图片导出失败')
}
