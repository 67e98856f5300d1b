import type { Clock } from '#view/wiring/clock.ts'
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
  /** Counts the searches: only the newest answer counts. */
  private request = 0

  constructor(options: LooseWireOptions) {
    this.options = options
    this.end = options.start.centre
    this.drawn = options.byHand ? new ManualCorners(this.end) : null
  }

  moveTo(at: Point) {
    this.end = at
    this.drawn?.moveTo(at)
    this.cancelRedraw ??= this.options.clock.after(REDRAW_MS, () => {
      this.cancelRedraw = null
      void this.redraw()
    })
  }

  /** It was dropped. The corners that the hand drew, if it drew any. */
  drop(): readonly Point[] | null {
    this.cancelRedraw?.()
    this.request++
    return this.drawn?.corners ?? null
  }

  private async redraw() {
    const { router, start, show } = this.options
    const request = ++this.request
    const { drawn, end } = this
    const route = drawn
      ? buildEndpointDecoratedCanvasPath(
          start.centre,
          end,
          pathByHand(start.centre, end, drawn.corners, drawn.direction),
        )
      : await router.getPathPoint('', start.centre, end, [start])
    if (request === this.request) show(route.fullPoints)
  }
}
