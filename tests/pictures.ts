import type { CanvasApp } from '#view/canvas/index.ts'

// For scripts that run inside the browser: what a canvas shows, and what it should.

/**
 * The soft edge of a slanted line falls a little differently when only a piece is drawn, even if nothing has changed: at a
 * quarter of the picture's size by up to 22 of 255.
 */
const SOFT_EDGE = 28

const differ = (one: Uint8ClampedArray, other: Uint8ClampedArray) =>
  one.some((value, i) => Math.abs(value - other[i]!) > SOFT_EDGE)

/** What lies in an element, as a person sees it this very moment: lines that the browser draws by itself, too. */
export const seenIn = (container: HTMLElement): CanvasRenderingContext2D => {
  const { width, height } = container.getBoundingClientRect()
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  const ctx = canvas.getContext('2d', { willReadFrequently: true })!
  ctx.fillStyle = 'white'
  ctx.fillRect(0, 0, width, height)
  const draw = (element: Element) => {
    if (element instanceof HTMLCanvasElement) {
      const { x, y, width, height } = element.getBoundingClientRect()
      if (width) ctx.drawImage(element, x, y, width, height)
    } else if (element instanceof SVGPolylineElement) {
      const { stroke, strokeWidth } = getComputedStyle(element)
      Object.assign(ctx, { strokeStyle: stroke, lineWidth: Number.parseFloat(strokeWidth) })
      ctx.setTransform(element.getScreenCTM()!)
      ctx.beginPath()
      for (const { x, y } of element.points) ctx.lineTo(x, y)
      ctx.stroke()
      ctx.resetTransform()
    } else {
      const level = (child: Element) => Number((child as HTMLElement).style.zIndex)
      for (const child of [...element.children].sort((one, other) => level(one) - level(other))) draw(child)
    }
  }
  draw(container)
  return ctx
}

export const picturesOf = (app: CanvasApp) => {
  /** Pictures at their places, together and at a quarter of their size. */
  const shrunk = (pictures: [HTMLCanvasElement, DOMRect][]): Uint8ClampedArray => {
    const { width, height } = app.size
    const all = new OffscreenCanvas(width, height)
    const ctx = all.getContext('2d')!
    ctx.fillStyle = 'white'
    ctx.fillRect(0, 0, width, height)
    for (const [picture, { x, y, width, height }] of pictures) if (width) ctx.drawImage(picture, x, y, width, height)
    const small = new OffscreenCanvas(width / 4, height / 4).getContext('2d', { willReadFrequently: true })!
    small.imageSmoothingQuality = 'high'
    small.drawImage(all, 0, 0, width / 4, height / 4)
    return small.getImageData(0, 0, width / 4, height / 4).data
  }
  const onScreen = () =>
    shrunk([...app.container!.querySelectorAll('canvas')].map((sheet) => [sheet, sheet.getBoundingClientRect()]))
  /** Of the lines that the browser draws by itself, over all else. */
  const linesAbove = () => app.container!.querySelectorAll('polyline').length
  const drawnAnew = () => {
    const { width, height } = app.size
    const all = new DOMRect(0, 0, width, height)
    return shrunk([[app.drawClip(all, app.size), all]])
  }
  return { onScreen, drawnAnew, linesAbove, differ }
}
