/*
 * Shows a pushed stretch of a line while the finger moves, and writes the new corners to the line
 * when it lifts. Each move works out the anchors afresh and hands them to the view and its
 * handles. Lifting first puts the view back, then stores the last anchors in one edit.
 */
import type { CanvasPointerEvent } from '#view/canvas/index.ts'
import type { Desk } from '#view/schematic/runtime/desk.ts'
import { type Anchors, renderedAnchors } from '#view/schematic/wires/anchors.ts'
import type { SchemLine } from '#view/schematic/wires/line.ts'
import { type EditableSegment, pushSegment } from '#view/schematic/wires/segment-handles.ts'
import { SheetGesture } from './sheet-gesture.ts'

/** A finger pushes a stretch of a line aside. From then on the line runs where it was led. */
export class BendDrag extends SheetGesture {
  private readonly line: SchemLine
  private readonly segment: EditableSegment
  private readonly before: Anchors
  private anchors: Anchors

  constructor(desk: Desk, line: SchemLine, segment: EditableSegment) {
    super(desk)
    this.line = line
    this.segment = segment
    this.before = desk.sheet.lineManager.anchorsOf(line)
    this.anchors = this.before
  }

  protected follow(event: CanvasPointerEvent) {
    const { desk, line, segment } = this
    const { x, y } = event.total()
    const to = segment.isLevel ? segment.middle.y + y : segment.middle.x + x
    // It pushes from `before`, as `total()` counts from the finger's start. With a middle at 100,
    // totals of 10 and 25 give 110 and 125, not 135.
    this.anchors = pushSegment(this.before, segment, to, line.routeMode)
    const course = desk.sheet.lineManager.courseOf(line)
    desk.view.carryLine(line.id, renderedAnchors(this.anchors, course[0]!, course.at(-1)!))
    desk.view.handles.show(this.anchors)
  }

  protected keep() {
    const { desk, line, anchors } = this
    desk.edits.edit('bend', () => {
      // The two outer anchors are the line's ends, not corners: four anchors leave two waypoints.
      line.waypoints = anchors.slice(1, -1)
    })
  }

  protected putBack() {
    this.desk.view.putBack([], [this.line.id])
  }
}
