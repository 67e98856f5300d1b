export interface Place {
  x: number
  y: number
}

const WIDTH = 420
const COLLAPSED_LEAST = 260
/** px between the panel and the window's edges, and what of its height stays above the lower one. */
const EDGE = 8
const BELOW = 50

/** Keeps so much of the panel in the window that a finger can bring it back. */
export function clampPlace({ x, y }: Place, collapsed: boolean, window: { width: number; height: number }): Place {
  const room = window.width - 24
  const width = Math.min(WIDTH, collapsed ? Math.max(COLLAPSED_LEAST, room) : room)
  const visible = Math.min(120, Math.max(72, 0.35 * width))
  const within = (place: number, least: number, most: number) => Math.max(least, Math.min(most, place))
  return {
    x: within(x, EDGE - width + visible, window.width - visible),
    y: within(y, EDGE, window.height - BELOW),
  }
}
