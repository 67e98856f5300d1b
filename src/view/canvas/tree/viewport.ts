import { clamp, invert, mapRect, type Point, type Rect, type Size } from '#view/canvas/geometry.ts'
import { Layer } from './layer.ts'

/** Room in px between the content and the edges: top, right, bottom, left. */
export type Padding = readonly [number, number, number, number]

export interface ViewSettings {
  minScale: number
  maxScale: number
  /** The directions in which the view may move. */
  pan: 'both' | 'x' | 'y'
  /** Whether one finger moves the view, where it doesn't move a node. Two fingers always do. */
  fingerPan: boolean
  wheel: 'zoom' | 'scroll'
  /** Keeps the content in view: no empty ground beyond its edges. */
  limited: boolean
  /** Otherwise: px of the content that stay in view however far it is pushed, so that nobody loses it. */
  keepInSight: number
  /** In limited mode: free room in px that one may scroll to below the content. */
  roomBelow: number
}

const FREE: ViewSettings = {
  minScale: 0.1,
  maxScale: 8,
  pan: 'both',
  fingerPan: true,
  wheel: 'zoom',
  limited: false,
  keepInSight: 0,
  roomBelow: 0,
}

/** The layer that pans and zooms. Its x, y and scale can also be set directly; the limits then don't apply. */
export class Viewport extends Layer {
  private rules: ViewSettings = FREE
  private held = { at: { x: 0, y: 0 }, by: { x: 0, y: 0 } }
  /** Of the canvas on the screen, px. */
  size: Size = { width: 0, height: 0 }
  /**
   * Children from this order on are drawn on a sheet of their own: for what often changes all at once, above much that
   * stays as it is. Another order has all drawn anew.
   */
  sheetFrom = Number.POSITIVE_INFINITY

  get settings(): Readonly<ViewSettings> {
    return this.rules
  }

  /** Changes some of the rules while it runs. The view moves only when it now breaks one. */
  configure(changes: Partial<ViewSettings>): void {
    this.rules = { ...this.rules, ...changes }
    this.zoomTo(this.scale)
  }

  get scale(): number {
    return this.scaleX
  }

  /** What is in sight, in the layer's axes. */
  visibleArea(): Rect {
    return mapRect(invert(this.matrix), { x: 0, y: 0, ...this.size })
  }

  /** Zooms within the limits. `around` (px from the container's corner) stays in place, by default the middle. */
  zoomTo(scale: number, around: Point = { x: this.size.width / 2, y: this.size.height / 2 }): void {
    const next = clamp(scale, this.rules.minScale, this.rules.maxScale)
    const grow = next / this.scale - 1
    this.place(this.x + (this.x - around.x) * grow, this.y + (this.y - around.y) * grow, next)
  }

  /** Moves the view by px on the screen, as far as the settings allow. */
  panBy(x: number, y: number): void {
    const { pan, limited } = this.rules
    const held = limited ? { x: 0, y: 0 } : this.heldBack(x, y)
    const wanted = { x: this.x + held.x + x, y: this.y + held.y + y }
    const next = this.limit(wanted.x, wanted.y, this.scale)
    if (pan !== 'y') this.x = next.x
    if (pan !== 'x') this.y = next.y
    this.held = { at: { x: this.x, y: this.y }, by: { x: wanted.x - next.x, y: wanted.y - next.y } }
  }

  /**
   * By how much the view was pulled further than it went. Whoever goes on pulling gets across empty ground to what lies
   * beyond; whoever turns back moves it at once.
   */
  private heldBack(x: number, y: number): Point {
    const { at, by } = this.held
    if (at.x !== this.x || at.y !== this.y) return { x: 0, y: 0 }
    return { x: by.x * x < 0 ? 0 : by.x, y: by.y * y < 0 ? 0 : by.y }
  }

  /** Shows all content, or its whole width from the top on. An empty layer goes back to its start. */
  fit(mode: 'page' | 'width' = 'page', padding: Padding = [0, 0, 0, 0], content: Rect = this.box()): void {
    if (!content.width && !content.height) {
      this.place(0, 0, clamp(1, this.rules.minScale, this.rules.maxScale))
      return
    }
    const [top, right, bottom, left] = padding
    const room = { width: this.size.width - left - right, height: this.size.height - top - bottom }
    const across = room.width / content.width
    const fitting = mode === 'width' ? across : Math.min(across, room.height / content.height)
    const scale = clamp(fitting, this.rules.minScale, this.rules.maxScale)
    const free = { x: room.width - content.width * scale, y: room.height - content.height * scale }
    // What doesn't fit starts at its top left corner.
    const x = left + Math.max(0, free.x / 2) - content.x * scale
    const y = top + (mode === 'width' ? 0 : Math.max(0, free.y / 2)) - content.y * scale
    this.place(x, y, scale)
  }

  private place(x: number, y: number, scale = this.scale): void {
    Object.assign(this, this.limit(x, y, scale), { scaleX: scale, scaleY: scale })
  }

  private limit(x: number, y: number, scale: number): Point {
    const { limited, keepInSight, roomBelow } = this.rules
    if (!limited) return keepInSight ? this.touching({ x, y }, scale, keepInSight) : { x, y }
    const { width, height } = this.size
    const content = this.box()
    const [left, right] = [content.x * scale, (content.x + content.width) * scale]
    const [top, bottom] = [content.y * scale, (content.y + content.height) * scale]
    return { x: within(x, left, right, width, 0), y: within(y, top, bottom, height, roomBelow) }
  }

  /** The nearest place at which something that is drawn lies so far in the view: the box around all may be empty there. */
  private touching(wanted: Point, scale: number, least: number): Point {
    const { width, height } = this.size
    let nearest = wanted
    let far = Number.POSITIVE_INFINITY
    for (const child of this.children) {
      if (!child.visible) continue
      for (const patch of child.patches()) {
        const part = mapRect(child.matrix, patch)
        const x = reaching(wanted.x, part.x * scale, part.width * scale, width, least)
        const y = reaching(wanted.y, part.y * scale, part.height * scale, height, least)
        const away = Math.abs(x - wanted.x) + Math.abs(y - wanted.y)
        if (away === 0) return wanted
        if (away >= far) continue
        far = away
        nearest = { x, y }
      }
    }
    return nearest
  }
}

/** Brings so much of a part into the view; what is smaller comes with some ground around it. */
const reaching = (offset: number, start: number, length: number, view: number, least: number): number => {
  const rim = Math.max(0, least - length) / 2
  return clamp(offset, least - rim - start - length, view - least + rim - start)
}

/** Content longer than the view covers it; shorter content stays inside it. */
const within = (offset: number, start: number, end: number, view: number, roomAfter: number): number => {
  const atStart = 0 - start
  const atEnd = view - end
  return atEnd < atStart
    ? clamp(offset, atEnd - roomAfter, atStart)
    : clamp(offset, Math.min(atStart, atEnd - roomAfter), atEnd)
}
