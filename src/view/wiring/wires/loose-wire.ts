import type { Clock } from '#clock.ts'
import { ManualCorners, pathByHand } from '#view/wiring/routing/manual-path.ts'
import type { Router } from '#view/wiring/routing/route.ts'
import { buildEndpointDecoratedCanvasPath } from '#view/wiring/routing/wire-shape.ts'
import type { Pin, Point } from './pin.ts'

/** A finger reports its place more often than a new way can be seen. */
const REDRAW_MS = 32

export interface LooseWireOptions {
  clock: Clock
  router: Router
  start: Pin
  /** The wire turns where the hand turns, in place of finding its way. */
  byHand: boolean
  show(path: readonly Point[]): void
}

/** The way of a wire from its pin to the finger that still carries its end. */
export class LooseWire {
  private readonly options: LooseWireOptions
  private readonly drawn: ManualCorners | null
  private end: Point
  private cancelRedraw: (() => void) | null = null
  private searching = false
  private dropped = false

  constructor(options: LooseWireOptions) {
    this.options = options
    this.end = options.start.centre
    this.drawn = options.byHand ? new ManualCorners(this.end) : null
  }

  moveTo(at: Point) {
    this.end = at
    this.drawn?.moveTo(at)
    this.scheduleRedraw()
  }

  /** It was dropped. The corners that the hand drew, if it drew any. */
  drop(): readonly Point[] | null {
    this.cancelRedraw?.()
    this.dropped = true
    return this.drawn?.corners ?? null
  }

  /** One search at a time: a slow phone would never catch up with the finger. */
  private scheduleRedraw() {
    if (this.searching) return
    this.cancelRedraw ??= this.options.clock.after(REDRAW_MS, () => {
      this.cancelRedraw = null
      void this.redraw()
    })
  }

  private async redraw() {
    const { end } = this
    this.searching = true
    const path = await this.pathTo(end)
    this.searching = false
    if (this.dropped) return
    this.options.show(path)
    if (end !== this.end) this.scheduleRedraw()
  }

  private async pathTo(end: Point): Promise<readonly Point[]> {
    const { router, start } = this.options
    const { drawn } = this
    const from = start.centre
    const route = drawn
      ? buildEndpointDecoratedCanvasPath(from, end, pathByHand(from, end, drawn.corners, drawn.direction))
      : await router.getPathPoint('', from, end, [start])
    return route.fullPoints
  }
}
