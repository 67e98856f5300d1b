/*
 * Keeps one frame and one badge in the overlay and places both anew on each frame event. The
 * setters only store what was given and ask for a paint; `place` then reads that together with the
 * selection and the scene's matrix. A box being drawn takes the frame over, while the badge stays
 * with the group.
 */
import { Box, type CanvasApp, contains, mapRect, type Point, type Rect, TextNode } from '#view/canvas/index.ts'
import type { Selection } from '#view/schematic/runtime/selection.ts'
import { symbolBox } from '#view/schematic/wires/obstacles.ts'

const BADGE_HEIGHT = 26
const LOOK = {
  stroke: '#0176FF',
  strokeWidth: 2,
  cornerRadius: 8,
  fill: 'rgba(1,118,255,0.06)',
  hittable: false,
} as const

/** The box that a finger draws around symbols, and the frame around those that lay in it. */
export class GroupFrame {
  private readonly app: CanvasApp
  private readonly selection: Selection
  private readonly frame = new Box({ ...LOOK, visible: false, order: 141 })
  private readonly badge = new TextNode({
    fontSize: 12,
    bold: true,
    fill: '#ffffff',
    background: '#0176FF',
    cornerRadius: BADGE_HEIGHT / 2,
    height: BADGE_HEIGHT,
    align: 'center',
    verticalAlign: 'middle',
    visible: false,
    hittable: false,
    order: 142,
  })
  /** While a finger draws it, in px from the container's corner. */
  private drawn: Rect | undefined
  /** How far a finger has carried the group. */
  private offset: Point = { x: 0, y: 0 }

  constructor(app: CanvasApp, selection: Selection) {
    this.app = app
    this.selection = selection
    app.overlay.add(this.frame, this.badge)
    app.on('frame', () => this.place())
  }

  draw(box: Rect | undefined) {
    this.drawn = box
    this.app.loop.requestPaint()
  }

  moveTo(offset: Point) {
    this.offset = offset
    this.app.loop.requestPaint()
  }

  /** Whether a finger there holds the group. */
  holds(world: Point): boolean {
    const box = this.groupBox()
    return !!box && contains(box, world)
  }

  private groupBox(): Rect | undefined {
    const boxes = this.selection.group.map(symbolBox)
    // Without this, `Math.min` of nothing would give Infinity for an empty group.
    if (boxes.length === 0) return undefined
    const x = Math.min(...boxes.map(({ minX }) => minX))
    const y = Math.min(...boxes.map(({ minY }) => minY))
    const width = Math.max(...boxes.map(({ maxX }) => maxX)) - x
    const height = Math.max(...boxes.map(({ maxY }) => maxY)) - y
    // The offset is added before the matrix is applied, so it counts in units of the sheet and
    // grows with the zoom.
    return mapRect(this.app.scene.matrix, { x: x + this.offset.x, y: y + this.offset.y, width, height })
  }

  private place() {
    const group = this.groupBox()
    const box = this.drawn ?? group
    // With no box only `visible` changes.
    this.frame.set({ ...box, visible: box !== undefined })
    this.badge.visible = group !== undefined
    if (!group) return
    const text = `已选 ${this.selection.group.length}`
    // Three chosen make a text of 4 characters: 68, raised to 72. Twelve make 5, hence 80.
    const width = Math.max(72, 12 * text.length + 20)
    // Flush with the group's right edge, unless the badge is wider than the group: then it starts
    // at the left edge.
    const x = Math.max(group.x, group.x + group.width - width)
    // At y 100 the badge goes above, to 66. At y 20 there is no room for it, so it lies inside, at
    // 28.
    const y = group.y > BADGE_HEIGHT + 10 ? group.y - BADGE_HEIGHT - 8 : group.y + 8
    this.badge.set({ text, x, y, width })
  }
}
