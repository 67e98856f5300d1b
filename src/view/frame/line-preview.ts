import type { Clock } from '#clock.ts'
import type { Point, Rect, Size } from '#view/canvas/index.ts'
import type { LinePreviewShown } from './commands.ts'
import { errorText, type PageLink } from './page-link.ts'

/** The picture's size on every screen, px. */
const PICTURE = { width: 180, height: 120 }
/** It shows things so much larger than the view does, and never below their usual size. */
const ENLARGED = 2
const LEAST_SCALE = 1
/** A finer picture costs more time than it shows. */
const MOST_PIXEL_RATIO = 2
/** Pictures follow the finger no faster and no finer than this. */
const DELAY_MS = 80
const LEAST_MOVE = 5

interface LinePreviewOptions {
  page: Pick<PageLink, 'status'>
  tell(shown: LinePreviewShown): void
  clock: Clock
  /** Draws a part of the scene into a picture with so many pixels. */
  draw(area: Rect, pixels: Size): string
  /** From the scene to px from the container's corner. */
  toView(point: Point): Point
  scale(): number
  pixelRatio(): number
}

/** The magnifier: an enlarged picture of what lies under the finger while it draws a wire. */
export class LinePreview {
  private readonly options: LinePreviewOptions
  private enabled = false
  private shown = false
  private wanted: Point | null = null
  private last: Point | null = null
  private cancelTimer: (() => void) | null = null

  constructor(options: LinePreviewOptions) {
    this.options = options
  }

  /** Switched off, it also takes its picture away. */
  setEnabled(enabled: boolean) {
    this.enabled = enabled
    if (!enabled) this.takeAway()
  }

  /** Shows what lies at this place of the scene; without one the finger has let go. */
  follow(at: Point | null) {
    if (!this.enabled || !at) {
      this.forget()
      if (this.shown) this.takeAway()
      return
    }
    const { x, y } = at
    if (this.last && Math.hypot(x - this.last.x, y - this.last.y) < LEAST_MOVE) return
    this.wanted = { x, y }
    this.cancelTimer ??= this.options.clock.after(DELAY_MS, () => this.show())
  }

  private takeAway() {
    this.forget()
    this.shown = false
    this.options.tell({ visible: false })
  }

  /** The view goes: nobody looks any more. */
  destroy() {
    this.enabled = false
    this.forget()
  }

  private forget() {
    this.cancelTimer?.()
    this.cancelTimer = null
    this.wanted = null
    this.last = null
  }

  private show() {
    const { page, tell, draw, toView, scale, pixelRatio } = this.options
    this.cancelTimer = null
    const worldPoint = this.wanted
    if (!worldPoint) return
    this.wanted = null
    this.last = worldPoint
    const enlarged = Math.max(ENLARGED * scale(), LEAST_SCALE)
    const [width, height] = [PICTURE.width / enlarged, PICTURE.height / enlarged]
    const area = { x: worldPoint.x - width / 2, y: worldPoint.y - height / 2, width, height }
    const ratio = Math.min(pixelRatio(), MOST_PIXEL_RATIO)
    try {
      const dataUrl = draw(area, { width: PICTURE.width * ratio, height: PICTURE.height * ratio })
      this.shown = true
      tell({ visible: true, worldPoint, viewPoint: toView(worldPoint), dataUrl, ...PICTURE })
    } catch (error) {
      page.status('line.preview', `小屏画线预览失败：${errorText(error)}`, false)
      this.takeAway()
    }
  }
}
