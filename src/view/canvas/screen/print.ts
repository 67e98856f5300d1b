import type { Rect, Size } from '#view/canvas/geometry.ts'
import { newCanvas } from './picture.ts'

type Paint = (ctx: CanvasRenderingContext2D) => void

/** A picture and the part of it (in whole pixels) that is to be drawn anew. */
interface Change {
  old: CanvasImageSource
  area: Rect
}

/** Up to so many canvas pixels, just below a megabyte, a picture's memory is got at once; that of a larger one is slow. */
export const QUICK_PIXELS = 244_000

/** Not every browser can draw what isn't on the page. */
const desk = typeof OffscreenCanvas === 'undefined' ? null : new OffscreenCanvas(1, 1)

/** Draws a picture that can be shown or drawn, but not drawn on; null where the browser has none. */
export const drawBitmap = (size: Size, paint: Paint, change?: Change): ImageBitmap | null => {
  if (!desk) return null
  resize(desk, size)
  // Both kinds of canvas draw alike.
  const ctx = desk.getContext('2d') as unknown as CanvasRenderingContext2D
  if (change) {
    ctx.drawImage(change.old, 0, 0)
    paintWithin(ctx, change.area, paint)
  } else paint(ctx)
  return desk.transferToImageBitmap()
}

/**
 * A canvas that shows a finished bitmap. Browsers that draw without a graphics chip copy every canvas that was drawn on,
 * changed or not, on each frame in which anything moves; a bitmap is shown as it is.
 */
export class Print {
  readonly canvas = newCanvas()

  /** Puts a new picture in the old one's place; around `area` the old one stays. */
  make(size: Size, paint: Paint, area?: Rect): void {
    const { canvas } = this
    const bitmap = drawBitmap(size, paint, area && { old: canvas, area })
    if (bitmap) {
      this.show(bitmap)
      return
    }
    resize(canvas, size)
    paintWithin(canvas.getContext('2d')!, area ?? { x: 0, y: 0, ...size }, paint)
  }

  /** Takes over a picture that `drawBitmap` has drawn. */
  show(bitmap: ImageBitmap): void {
    this.canvas.getContext('bitmaprenderer')!.transferFromImageBitmap(bitmap)
  }
}

const resize = (canvas: Size, { width, height }: Size): void => {
  if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height })
}

const paintWithin = (ctx: CanvasRenderingContext2D, { x, y, width, height }: Rect, paint: Paint): void => {
  ctx.save()
  ctx.beginPath()
  ctx.rect(x, y, width, height)
  ctx.clip()
  ctx.clearRect(x, y, width, height)
  paint(ctx)
  ctx.restore()
}
