import { areaOf, type CanvasApp, overlap, type Point, type Rect, type Size } from '#view/canvas/index.ts'

type Scene = CanvasApp['scene']

/** What nothing covers of the view, in px; from its corner unless it says otherwise. */
type Room = Size & Partial<Point>

/** What the user sees of the scene: in the whole view, or in the room that something over it leaves. */
export function areaInSight(scene: Scene, room: Room = scene.size): Rect {
  const { x, y } = scene.visibleArea()
  const { scale } = scene
  return {
    x: x + (room.x ?? 0) / scale,
    y: y + (room.y ?? 0) / scale,
    width: room.width / scale,
    height: room.height / scale,
  }
}

/** The largest room beside what covers a part of the view. */
export function roomBeside({ x, y, width, height }: Rect, view: Size): Rect {
  const [right, lower] = [x + width, y + height]
  const rooms = [
    { x: 0, y: 0, width: view.width, height: y },
    { x: 0, y: lower, width: view.width, height: view.height - lower },
    { x: 0, y: 0, width: x, height: view.height },
    { x: right, y: 0, width: view.width - right, height: view.height },
  ]
  return rooms.reduce((best, room) => (areaOf(room) > areaOf(best) ? room : best))
}

const placeOf = ({ x, y, scaleX, scaleY }: Scene) => ({ x, y, scaleX, scaleY })
type Place = ReturnType<typeof placeOf>

/** Shows a part of the scene for a while; the view then goes back, unless the user has moved it meanwhile. */
export class Glance {
  private readonly scene: Scene
  private before: Place | null = null
  private shown: Place | null = null

  constructor(scene: Scene) {
    this.scene = scene
  }

  /** Moves the view no further than it must, and zooms out only for what is too large. */
  at(wanted: Rect, room?: Room) {
    const { scene } = this
    if (!this.before || this.isMoved()) this.before = placeOf(scene)
    const { width, height } = areaInSight(scene, room)
    const fitting = Math.min(width / wanted.width, height / wanted.height)
    if (fitting < 1) scene.zoomTo(scene.scale * fitting)
    const seen = areaInSight(scene, room)
    const right = Math.min(0, seen.x + seen.width - wanted.x - wanted.width) + Math.max(0, seen.x - wanted.x)
    const down = Math.min(0, seen.y + seen.height - wanted.y - wanted.height) + Math.max(0, seen.y - wanted.y)
    scene.panBy(right * scene.scale, down * scene.scale)
    this.shown = placeOf(scene)
  }

  /** Whether the view has gone back. */
  end(): boolean {
    const { before } = this
    this.before = null
    if (!before || this.isMoved()) return false
    Object.assign(this.scene, before)
    return true
  }

  private isMoved() {
    const { x, y, scaleX } = this.scene
    return x !== this.shown?.x || y !== this.shown.y || scaleX !== this.shown.scaleX
  }
}

const isWide = ({ width, height }: Size) => width > height

/** After a turn of the phone all that was in sight is so again. Turned back, the view lies as before. */
export function keepSightInTurns(app: CanvasApp) {
  const { scene } = app
  const glance = new Glance(scene)
  let before = app.size
  app.on('resize', (size) => {
    const seen = areaInSight(scene, before)
    // An open keyboard only takes height.
    const turned = size.width !== before.width && isWide(size) !== isWide(before)
    before = size
    const content = scene.box()
    if (!turned || areaOf(content) === 0 || glance.end()) return
    const wanted = overlap(seen, content)
    glance.at(areaOf(wanted) > 0 ? wanted : content)
  })
}
