import { newCanvas } from './picture.ts'

/**
 * Stands in for a canvas that doesn't change. Browsers that draw without a graphics chip copy a canvas on every frame in
 * which anything moves; a finished bitmap is shown as it is. That is what makes dragging smooth on the slowest phones.
 */
export class StillCopy {
  readonly canvas = newCanvas()
  private readonly original: HTMLCanvasElement
  private readonly ctx = this.canvas.getContext('bitmaprenderer')
  private state: 'hidden' | 'copying' | 'shown' = 'hidden'

  constructor(original: HTMLCanvasElement) {
    this.original = original
    this.canvas.style.display = 'none'
  }

  show(): void {
    if (this.state !== 'hidden' || !this.ctx) return
    this.state = 'copying'
    createImageBitmap(this.original).then(
      (bitmap) => {
        if (this.state !== 'copying') {
          bitmap.close()
          return
        }
        this.state = 'shown'
        this.ctx?.transferFromImageBitmap(bitmap)
        const { width, height, transform } = this.original.style
        Object.assign(this.canvas.style, { width, height, transform, display: '' })
        this.original.style.display = 'none'
      },
      // Without the copy all looks the same.
      () => {},
    )
  }

  /** To call before the original is drawn on. */
  hide(): void {
    if (this.state === 'shown') {
      this.canvas.style.display = 'none'
      this.original.style.display = ''
    }
    this.state = 'hidden'
  }
}
