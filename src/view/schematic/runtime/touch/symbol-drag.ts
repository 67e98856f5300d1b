import type { CanvasPointerEvent, Point } from '#view/canvas/index.ts'
import { snapPoint } from '#view/schematic/model/symbol-shape.ts'
import type { Desk } from '#view/schematic/runtime/desk.ts'
import { type Guides, guidesThrough } from '#view/schematic/runtime/drawing/guide-lines.ts'
import { LiftedSymbols } from '#view/schematic/runtime/drawing/lifted-symbols.ts'
import { moveSymbols } from '#view/schematic/runtime/editing/move-symbols.ts'
import type { Sheet } from '#view/schematic/runtime/sheet.ts'
import { symbolBox } from '#view/schematic/wires/obstacles.ts'
import { SheetGesture } from './sheet-gesture.ts'

/** Of more symbols than these, guides would cover the sheet. */
const MOST_GUIDED = 60

/** A finger carries symbols over the sheet, in whole steps of the grid. The sheet itself changes when they are dropped. */
export class SymbolDrag extends SheetGesture {
  private readonly ids: ReadonlySet<string>
  private readonly lifted: LiftedSymbols
  private readonly guides: Guides | undefined
  private offset: Point = { x: 0, y: 0 }
  private isShown = false
  /** Told of each step, and that nothing is carried any more. */
  onMove: ((offset: Point) => void) | undefined

  constructor(desk: Desk, ids: ReadonlySet<string>) {
    super(desk)
    this.ids = ids
    if (ids.size <= MOST_GUIDED) this.guides = guidesThrough(placesOf(desk.sheet, ids))
    this.lifted = new LiftedSymbols(desk.view, ids)
  }

  protected follow(event: CanvasPointerEvent) {
    const { desk, guides } = this
    const offset = snapPoint(event.total())
    if (guides) desk.guides.show(guides, offset)
    if (this.isShown && offset.x === this.offset.x && offset.y === this.offset.y) return
    this.isShown = true
    this.offset = offset
    this.lifted.moveTo(offset)
    this.onMove?.(offset)
  }

  protected keep() {
    const { desk, ids, offset, lifted } = this
    desk.edits.edit('move', () => {
      moveSymbols(desk.sheet, ids, offset)
      if (offset.x || offset.y) lifted.letLinesHang()
    })
  }

  protected putBack(isDropped: boolean) {
    this.desk.guides.hide()
    if (isDropped) this.lifted.drop()
    else this.lifted.putBack()
    this.onMove?.({ x: 0, y: 0 })
  }
}

/** The terminals of these symbols, or else their middles. */
function placesOf({ symbols, lineManager }: Sheet, ids: ReadonlySet<string>): Point[] {
  const carried = Array.from(ids, (id) => symbols.get(id)).filter((symbol) => symbol !== undefined)
  const pins = carried.flatMap(({ pinList }) => pinList).filter(({ guideIgnore }) => !guideIgnore)
  if (pins.length > 0) return pins.map((pin) => lineManager.placeOf(pin)!)
  return carried.map(symbolBox).map(({ minX, maxX, minY, maxY }) => ({ x: (minX + maxX) / 2, y: (minY + maxY) / 2 }))
}
