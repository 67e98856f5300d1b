import type { Clock } from '#clock.ts'
import type { Point } from '#view/canvas/index.ts'
import type { LinePreviewShown } from './commands.ts'
import { errorText, type PageLink } from './page-link.ts'

/** What the magnifier shows of the panel, in scene units. */
const AREA = { width: 90, height: 60 }
/** Pictures follow the finger no faster and no finer than this. */
const DELAY_MS = 80
const LEAST_MOVE = 5

/** Draws a part of the scene into a picture with so many pixels for each unit. */
type DrawPreview = (area: { x: number; y: number; width: number; height: number }, ratio: number) => string

interface LinePreviewOptions {
  page: Pick<PageLink, 'status'>
  tell(shown: LinePreviewShown): void
  clock: Clock
  draw: DrawPreview
  /** From the scene to px from the container's corner. */
  toView(point: Point): Point
  screen(): { width: number; pixelRatio: number }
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
    const { page, tell, draw, toView, screen } = this.options
    this.cancelTimer = null
    const worldPoint = this.wanted
    if (!worldPoint) return
    this.wanted = null
    this.last = worldPoint
    const { width, pixelRatio } = screen()
    // The page shows the picture 180 units wide on a screen of 750 units.
    const ratio = Math.min(Math.max((width / 750) * Math.max(pixelRatio, 1) * 2, 2), 4)
    const corner = { x: worldPoint.x - AREA.width / 2, y: worldPoint.y - AREA.height / 2 }
    try {
      const dataUrl = draw({ ...corner, ...AREA }, ratio)
      this.shown = true
      tell({ visible: true, worldPoint, viewPoint: toView(worldPoint), dataUrl })
    } catch (error) {
      page.status('line.preview', `小屏画线预览失败：${errorText(error)}`, false)
      this.takeAway()
    }
  }
}
