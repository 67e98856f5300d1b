import { type CanvasPointerEvent, Ellipse, Polyline } from '#view/canvas/index.ts'
import type { SchemPin } from '#view/schematic/model/pins.ts'
import type { Point } from '#view/schematic/model/scene-json.ts'
import type { Desk } from '#view/schematic/runtime/desk.ts'
import { joinPins } from '#view/schematic/runtime/editing/join-pins.ts'
import { DrawnWay } from '#view/schematic/wires/drawn-way.ts'
import { runsThrough } from '#view/schematic/wires/obstacles.ts'
import { SheetGesture } from './sheet-gesture.ts'

/** px by which a finger may miss the terminal that it wants to reach, and by which it trembles. */
const SLACK = 14
const TREMBLE = 8
/** Units around a terminal that always count as it. */
const REACH = 12
const RING = 24

/** A finger draws a line from a terminal. There is none on the sheet until it is dropped on another terminal. */
export class LineDrawing extends SheetGesture {
  private readonly start: SchemPin
  private readonly way: DrawnWay
  private readonly line = new Polyline({ stroke: '#0176FF', strokeWidth: 2.5, dash: [8, 6], hittable: false })
  /** In the sky, where it costs no new drawing of the sheet. */
  private readonly ring = new Ellipse({ width: RING, height: RING, stroke: '#0176FF', strokeWidth: 3, hittable: false })
  private target: SchemPin | undefined

  constructor(desk: Desk, start: SchemPin) {
    super(desk)
    this.start = start
    this.way = new DrawnWay(desk.sheet.lineManager.placeOf(start)!)
    this.ring.visible = false
    desk.view.sky.add(this.line, this.ring)
    desk.selection.select({ kind: 'wire', from: start.id })
  }

  protected follow(event: CanvasPointerEvent) {
    const { desk } = this
    const at = event.at()
    this.aimAt(this.pinNear(at))
    const end = this.target ? desk.sheet.lineManager.placeOf(this.target)! : at
    this.way.follow(end, TREMBLE / desk.app.scene.scale)
    this.line.points = this.way.to(end).flatMap(({ x, y }) => [x, y])
    desk.guides.showCrosshair(end)
    desk.magnify(at)
  }

  protected keep() {
    const { desk, start, target, way } = this
    if (!target) return
    const place = desk.sheet.lineManager.placeOf(target)!
    const course = way.to(place)
    const routeMode = way.routeModeTo(place)
    // A hand that passes over a symbol means its terminal on the other side, not a line through it.
    const showsNoWay = course.length < 3 || way.isSlanting(place) || runsThrough(desk.sheet.symbols.values(), course)
    const options = showsNoWay ? { routeMode } : { autoRoute: false, routeMode, waypoints: course.slice(1, -1) }
    desk.edits.edit('line', () => joinPins(desk.sheet, start.id, target.id, options))
  }

  protected putBack() {
    this.line.remove()
    this.ring.remove()
    const { guides, magnify, selection } = this.desk
    guides.hide()
    magnify(null)
    selection.clear()
  }

  /** Marks the terminal at which the line would end. */
  private aimAt(pin: SchemPin | undefined) {
    if (pin === this.target) return
    this.target = pin
    this.ring.visible = pin !== undefined
    const place = pin && this.desk.sheet.lineManager.placeOf(pin)
    if (place) this.ring.set({ x: place.x - RING / 2, y: place.y - RING / 2 })
    this.desk.selection.select({ kind: 'wire', from: this.start.id, to: pin?.id })
  }

  private pinNear(at: Point): SchemPin | undefined {
    const { app, view, sheet } = this.desk
    const reach = Math.max(REACH, SLACK / app.scene.scale)
    const row = view.pinTable.nearest(at, reach, ({ id }) => id !== this.start.id)
    return row ? sheet.pinManager.get(row.id) : undefined
  }
}
