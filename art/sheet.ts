/*
 * Lays the pictures from `drawAll` out in rows, each with its name below, and writes them into one
 * PNG. Without words it takes the whole set; otherwise a path has to contain at least one of them,
 * in the same case. Positions are reckoned in units and become pixels in `put`, which starts
 * rendering at once, while the sheet itself waits until its height is known.
 */
import sharp, { type OverlayOptions } from 'sharp'
import { type Picture, toSvg } from './engine/drawing.ts'
import { text } from './engine/text.ts'
import { drawAll } from './pictures.ts'

const WIDTH = 900
const GAP = 14

/** One page with the pictures side by side, at `zoom` screen pixels a unit. */
export const writeSheet = async (file: string, words: string[], zoom: number) => {
  const shown = [...drawAll()].filter(([path]) => words.length === 0 || words.some((word) => path.includes(word)))
  const page: Promise<OverlayOptions>[] = []
  const put = async (picture: Picture, x: number, y: number): Promise<OverlayOptions> => ({
    input: await sharp(Buffer.from(toSvg(picture, zoom)))
      .png()
      .toBuffer(),
    left: Math.round(x * zoom),
    top: Math.round(y * zoom),
  })
  let x = GAP
  let y = GAP
  let rowHeight = 0
  for (const [path, picture] of shown) {
    const name = path.split('/').at(-1)!.replace('.png', '')
    const width = Math.max(picture.width, name.length * 3.6)
    if (x + width > WIDTH - GAP) {
      x = GAP
      // The extra 10 leaves room for the label, which starts 2 below its picture: after a row 48
      // high, y grows by 48 + 14 + 10 = 72.
      y += rowHeight + GAP + 10
      rowHeight = 0
    }
    const content = text(name, 0, 5, { size: 6, align: 'left', fill: '#8A94A1' })
    page.push(put(picture, x, y), put({ width: width + 10, height: 10, content }, x, y + picture.height + 2))
    x += width + GAP
    rowHeight = Math.max(rowHeight, picture.height)
  }
  const height = Math.ceil((y + rowHeight + GAP + 10) * zoom)
  await sharp({ create: { width: WIDTH * zoom, height, channels: 3, background: '#F4F7FB' } })
    .composite(await Promise.all(page))
    .png()
    .toFile(file)
  return `${shown.length} pictures, ${WIDTH * zoom} x ${height}`
}
