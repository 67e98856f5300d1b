import type { Viewport } from '#view/canvas/index.ts'
import type { LadderLayout, PlacedRung } from '#view/ladder/layout/document.ts'
import type { RungView } from './rung-view.ts'

/** Heights of the view above and below it in which rungs are kept: a quick finger finds no gaps. */
export const READY = 1.5

/** The rungs that are on the canvas: those in sight and around it, so that long programs are as quick as short ones. */
export class RungViews {
  private readonly scene: Viewport
  private readonly newView: () => RungView
  private readonly shown = new Map<string, RungView>()

  constructor(scene: Viewport, newView: () => RungView) {
    this.scene = scene
    this.newView = newView
  }

  [Symbol.iterator]() {
    return this.shown.values()
  }

  find = (rungId: string | undefined) => (rungId === undefined ? undefined : this.shown.get(rungId))

  /**
   * Brings the canvas up to date with the layout and the view. New rungs come as far as `reach` heights of the view
   * around it, no more than `most` at once. Tells which have come.
   */
  follow({ rungs, width }: LadderLayout, reach: number, most = Number.POSITIVE_INFINITY): RungView[] {
    const kept = this.near(rungs, Math.max(reach, READY))
    const keys = new Set(kept.map(({ place }) => place.key))
    for (const [key, view] of this.shown) {
      if (keys.has(key)) continue
      view.remove()
      this.shown.delete(key)
    }
    for (const placed of kept) this.shown.get(placed.place.key)?.show(placed, width)
    const missing = this.near(kept, reach).filter(({ place }) => !this.shown.has(place.key))
    return missing.slice(0, most).map((placed) => {
      const view = this.newView()
      this.shown.set(placed.place.key, view)
      view.show(placed, width)
      this.scene.add(view)
      return view
    })
  }

  private near(rungs: readonly PlacedRung[], reach: number): PlacedRung[] {
    const { y, height } = this.scene.visibleArea()
    const [top, bottom] = [y - reach * height, y + (1 + reach) * height]
    // The wire to the rung on which one hangs may be in sight where the rung itself isn't.
    const topOf = ({ place: { y, hook } }: PlacedRung) => y - (hook?.above ?? 0)
    return rungs.filter((rung) => topOf(rung) < bottom && rung.place.y + rung.place.size.height > top)
  }
}
