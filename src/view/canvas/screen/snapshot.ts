import { invert, type Matrix, mapRect, type Rect, type Size } from '#view/canvas/geometry.ts'
import type { ImageRegistry } from '#view/canvas/images.ts'
import type { Layer } from '#view/canvas/tree/layer.ts'
import { Pen } from './pen.ts'
import { zoomed } from './picture.ts'

/** Phones give up on canvases beyond about 16 megapixels. */
const MOST_PIXELS = 16_000_000

export interface ExportOptions {
  /** In the layer's axes; by default all of its content. */
  area?: Rect
  /** Picture pixels per unit of the layer. Lowered when the picture would become too large for a phone. */
  scale?: number
  background?: string
}

export interface PngPicture extends Size {
  dataUrl: string
  /** The scale that was used. */
  scale: number
}

const newContext = ({ width, height }: Size, background?: string): CanvasRenderingContext2D => {
  const canvas = document.createElement('canvas')
  // So that its letters are those of the screen.
  canvas.lang = document.documentElement.lang
  canvas.width = Math.max(1, Math.round(width))
  canvas.height = Math.max(1, Math.round(height))
  const ctx = canvas.getContext('2d')
  if (!ctx) throw new Error('The browser gives no canvas')
  if (background) {
    ctx.fillStyle = background
    ctx.fillRect(0, 0, canvas.width, canvas.height)
  }
  return ctx
}

/** Draws a layer, or a part of it, as a PNG picture, whatever the view shows. Waits for pictures on their way. */
export const exportPng = async (layer: Layer, images: ImageRegistry, options: ExportOptions): Promise<PngPicture> => {
  const area = options.area ?? layer.reach()
  const cap = Math.sqrt(MOST_PIXELS / Math.max(1, area.width * area.height))
  const scale = Math.min(options.scale || 1, cap)
  const size = { width: area.width * scale, height: area.height * scale }
  const toPixels = zoomed({ a: 1, b: 0, c: 0, d: 1, e: -area.x, f: -area.y }, scale)
  const draw = (missing: Set<string>): HTMLCanvasElement => {
    const ctx = newContext(size, options.background)
    const onMissing = (_node: unknown, url: string) => missing.add(url)
    Pen.drawTree(layer, ctx, toPixels, area, { images, now: 0, pixelRatio: 1, complete: true, onMissing })
    return ctx.canvas
  }
  const missing = new Set<string>()
  let canvas = draw(missing)
  if (missing.size) {
    await images.ready(missing)
    canvas = draw(new Set())
  }
  return { dataUrl: canvas.toDataURL('image/png'), width: canvas.width, height: canvas.height, scale }
}

/** What the layers show in a rectangle of the screen (px from the container's corner), enlarged to the given pixels. */
export const drawClip = (
  layers: readonly Layer[],
  images: ImageRegistry,
  area: Rect,
  pixels: Size,
  background?: string,
): HTMLCanvasElement => {
  const ctx = newContext(pixels, background)
  const ratio = pixels.width / area.width
  for (const layer of layers) {
    const matrix: Matrix = { ...layer.matrix, e: layer.matrix.e - area.x, f: layer.matrix.f - area.y }
    const view = mapRect(invert(layer.matrix), area)
    Pen.drawTree(layer, ctx, zoomed(matrix, ratio), view, { images, now: 0, pixelRatio: ratio, complete: true })
  }
  return ctx.canvas
}
