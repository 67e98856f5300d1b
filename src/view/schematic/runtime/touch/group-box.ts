/*
 * Draws a frame between the finger's start and its present place, and on lifting selects the
 * symbols inside it as a group. The sheet itself stays unchanged.
 */
import { type CanvasPointerEvent, contains, invert, mapRect, type Rect } from '#view/canvas/index.ts'
import type { Desk } from '#view/schematic/runtime/desk.ts'
import type { GroupFrame } from '#view/schematic/runtime/drawing/group-frame.ts'
import { symbolBox } from '#view/schematic/wires/obstacles.ts'
import { SheetGesture } from './sheet-gesture.ts'

/** px; a smaller box is a finger that trembled. */
const SMALLEST = 8

/** A finger draws a box: the symbols whose middle lies in it become a group. */
export class GroupBox extends SheetGesture {
  private readonly frame: GroupFrame
  private box: Rect | undefined

  constructor(desk: Desk, frame: GroupFrame) {
    super(desk)
    this.frame = frame
  }

  protected follow(event: CanvasPointerEvent) {
    const { x, y } = event.world
    const { x: dx, y: dy } = event.total('world')
    // Works whichever way the finger goes: at x 50 after a total of -30 it began at 80, so the box
    // starts at 50 and is 30 wide.
    this.box = { x: Math.min(x, x - dx), y: Math.min(y, y - dy), width: Math.abs(dx), height: Math.abs(dy) }
    this.frame.draw(this.box)
  }

  protected keep() {
    const { desk, box } = this
    if (!box || box.width < SMALLEST || box.height < SMALLEST) return
    // The box is in world units, symbols in the scene's own, so the box goes back through the
    // inverted matrix.
    const area = mapRect(invert(desk.app.scene.matrix), box)
    const inside = [...desk.sheet.symbols.values()].filter((symbol) => {
      const { minX, maxX, minY, maxY } = symbolBox(symbol)
      return contains(area, { x: (minX + maxX) / 2, y: (minY + maxY) / 2 })
    })
    // An empty box leaves the selection as it was.
    if (inside.length > 0) desk.selection.select({ kind: 'group', ids: new Set(inside.map(({ id }) => id)) })
  }

  protected putBack() {
    this.frame.draw(undefined)
  }
}
