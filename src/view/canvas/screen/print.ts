import { newCanvas } from './picture.ts'

/**
 * A canvas that shows a finished bitmap. Browsers that draw without a graphics chip copy every canvas that was drawn on,
 * changed or not, on each frame in which anything moves; a bitmap is shown as it is.
 */
export class Print {
  readonly canvas = newCanvas()
  private readonly desk = typeof OffscreenCanvas === 'undefined' ? null : new OffscreenCanvas(1, 1)

  /** Puts a new picture in the old one's place. Small ones are quickest: above a megabyte their memory is slow to get. */
  make(width: number, height: number, paint: (ctx: CanvasRenderingContext2D) => void): void {
    const { canvas, desk } = this
    const sheet = desk ?? canvas
    if (sheet.width !== width || sheet.height !== height) Object.assign(sheet, { width, height })
    // Both kinds of canvas draw alike.
    const ctx = sheet.getContext('2d') as CanvasRenderingContext2D
    // What was drawn on the other kind has gone to the screen.
    if (!desk) ctx.clearRect(0, 0, width, height)
    paint(ctx)
    if (desk) canvas.getContext('bitmaprenderer')!.transferFromImageBitmap(desk.transferToImageBitmap())
  }
}
