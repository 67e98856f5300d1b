import { canvasToBlob, keepFile, loadPicture } from '#kit/media.ts'

const LONGEST_SIDE = 1280
const CARD = { width: 1000, height: 800 }
const WATERMARK = '制作工具：Voltrune'
const QUALITY = 0.88

interface Size {
  width: number
  height: number
}

/** A picture for a timeline is never enlarged. `strip`: what stands below it. */
export function timelineSize({ width, height }: Size, strip = 0): Size {
  const scale = Math.min(1, LONGEST_SIDE / width, (LONGEST_SIDE - strip) / height)
  return { width: Math.max(1, Math.round(width * scale)), height: Math.max(1, Math.round(height * scale)) }
}

/** Where a picture stands on the card of a chat: whole, as large as fits, in the middle. */
export function placeOnCard({ width, height }: Size) {
  const scale = Math.min(CARD.width / width, CARD.height / height)
  const [w, h] = [width, height].map((side) => Math.max(1, Math.round(side * scale))) as [number, number]
  return { x: Math.round((CARD.width - w) / 2), y: Math.round((CARD.height - h) / 2), width: w, height: h }
}

const clamp = (least: number, value: number, most: number) => Math.max(least, Math.min(most, value))

/** The strip below a picture that tells what it was made with: on the drawing itself it would hide terminals. */
export function markBelow({ width, height }: Size) {
  const fontSize = Math.min(clamp(16, Math.round(0.028 * width), 30), Math.floor(width / WATERMARK.length))
  const margin = Math.round(0.5 * fontSize)
  const strip = fontSize + 2 * margin
  return { fontSize, strip, text: { x: width - margin, y: height + strip / 2 } }
}

/**
 * A picture that was only shown so far may lie in the browser's cache without its host's leave to be drawn. Then it is
 * fetched anew.
 */
const loadShown = (source: string) =>
  loadPicture(source).catch(async () => loadPicture(await (await fetch(source, { cache: 'reload' })).blob()))

/** Draws on white, since thumbnails may be transparent; gives a file of the app's own. */
async function draw(
  source: string,
  paint: (image: HTMLImageElement) => Size & { draw(pen: CanvasRenderingContext2D): void },
) {
  const image = await loadShown(source)
  if (!image.naturalWidth || !image.naturalHeight) throw new Error('分享图片尺寸无效')
  const picture = paint(image)
  const canvas = Object.assign(document.createElement('canvas'), { width: picture.width, height: picture.height })
  const pen = canvas.getContext('2d')!
  pen.fillStyle = '#ffffff'
  pen.fillRect(0, 0, canvas.width, canvas.height)
  picture.draw(pen)
  return keepFile(await canvasToBlob(canvas, 'image/jpeg', QUALITY), 'share.jpg')
}

const sizeOf = ({ naturalWidth: width, naturalHeight: height }: HTMLImageElement): Size => ({ width, height })

export const createTimelineShareImage = (source: string): Promise<string> =>
  draw(source, (image) => {
    const { strip } = markBelow(timelineSize(sizeOf(image)))
    const { width, height } = timelineSize(sizeOf(image), strip)
    const { fontSize, text } = markBelow({ width, height })
    return {
      width,
      height: height + strip,
      draw(pen) {
        pen.drawImage(image, 0, 0, width, height)
        Object.assign(pen, { fillStyle: 'rgba(0, 0, 0, 0.68)', textAlign: 'right', textBaseline: 'middle' })
        pen.font = `${fontSize}px sans-serif`
        pen.fillText(WATERMARK, text.x, text.y)
      },
    }
  })

export const createMiniProgramShareImage = (source: string): Promise<string> =>
  draw(source, (image) => {
    const { x, y, width, height } = placeOnCard(sizeOf(image))
    return { ...CARD, draw: (pen) => pen.drawImage(image, x, y, width, height) }
  })
