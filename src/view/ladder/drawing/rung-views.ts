import type { Viewport } from '#view/canvas/index.ts'
import type { LadderLayout } from '#view/ladder/layout/document.ts'
import type { RungView } from './rung-view.ts'

/** Heights of the view above and below it in which rungs are ready: a quick finger finds no gaps. */
const READY = 1.5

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

  /** Brings the canvas up to date with the layout and the view. Tells which rungs have come. */
  follow({ rungs, width }: LadderLayout, everywhere = false): RungView[] {
    const { y, height } = this.scene.visibleArea()
    const [top, bottom] = everywhere ? [-Infinity, Infinity] : [y - READY * height, y + (1 + READY) * height]
    const wanted = rungs.filter(({ place }) => place.y < bottom && place.y + place.size.height > top)
    const keys = new Set(wanted.map(({ place }) => place.key))
    for (const [key, view] of this.shown) {
      if (keys.has(key)) continue
      view.remove()
      this.shown.delete(key)
    }
    const come: RungView[] = []
    for (const placed of wanted) {
      let view = this.shown.get(placed.place.key)
      if (!view) {
        view = this.newView()
        this.shown.set(placed.place.key, view)
        this.scene.add(view)
        come.push(view)
      }
      view.show(placed, width)
    }
    return come
  }
}
