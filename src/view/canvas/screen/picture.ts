import { invert, type Matrix, multiply } from '#view/canvas/geometry.ts'

/** A canvas element that lies over its container and is put in place by `follow`. */
export const newCanvas = (): HTMLCanvasElement => {
  const canvas = document.createElement('canvas')
  Object.assign(canvas.style, { position: 'absolute', left: '0', top: '0', transformOrigin: '0 0' })
  return canvas
}

/** From CSS px to canvas pixels. */
export const zoomed = (matrix: Matrix, ratio: number): Matrix =>
  multiply({ a: ratio, b: 0, c: 0, d: ratio, e: 0, f: 0 }, matrix)

/** The nearest place in px that lies on a whole pixel of the screen. */
export const snapped = (px: number): number => Math.round(px * devicePixelRatio) / devicePixelRatio

/** Moves what was drawn with `then` to where `now` would put it. What keeps its size moves by whole pixels and stays sharp. */
export const follow = (element: HTMLElement, then: Matrix, now: Matrix): void => {
  const { a, b, c, d, e, f } = multiply(now, invert(then))
  if (now.a === then.a && now.d === then.d) {
    element.style.transform = `translate(${snapped(e)}px, ${snapped(f)}px)`
    return
  }
  element.style.transform = `matrix(${a}, ${b}, ${c}, ${d}, ${e}, ${f})`
}
