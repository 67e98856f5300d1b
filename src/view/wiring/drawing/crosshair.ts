import { type CanvasApp, Group, type Point, Polyline } from '#view/canvas/index.ts'

const STROKE = '#9AA5B3'

/** Two dashed lines through what a finger carries, to line it up with the rest of the panel. */
export class Crosshair {
  private readonly app: CanvasApp
  // What the finger carries is seen first.
  private readonly level = new Polyline({ stroke: STROKE, dash: [5, 5], canWait: 'frame' })
  private readonly upright = new Polyline({ stroke: STROKE, dash: [5, 5], canWait: 'frame' })
  private readonly lines = new Group({
    loose: true,
    visible: false,
    hittable: false,
    children: [this.level, this.upright],
  })

  constructor(app: CanvasApp) {
    this.app = app
    app.overlay.add(this.lines)
  }

  /** The place in px from the container's corner. */
  moveTo({ x, y }: Point) {
    const { width, height } = this.app.size
    this.level.points = [0, y, width, y]
    this.upright.points = [x, 0, x, height]
    this.lines.visible = true
  }

  hide() {
    this.lines.visible = false
  }
}
