import type { LadderRung } from '#plc/types.ts'
import { Box, Group, ScrollBox } from '#view/canvas/index.ts'
import type { PlacedRung } from '#view/ladder/layout/document.ts'
import type { RungPicture } from '#view/ladder/layout/rung.ts'
import { COLOURS, CONTACT, LEFT_RAIL, RUNG_TITLE_HEIGHT } from '#view/ladder/layout/sizes.ts'
import { layoutRungTitle } from '#view/ladder/layout/titles.ts'
import type { LadderSimulationView } from '#view/ladder/simulation.ts'
import { EdgeShade } from './edge-shade.ts'
import { type RungLook, SheetNode } from './sheet-node.ts'
import { TitleNode } from './title-node.ts'

/** Between two rows. */
const ROW_GAP = 8

/** A row as it is selected or not, while its rung has power (true), has none (false), or nothing runs (null). */
function rowStyle(isSelected: boolean, power: boolean | null, accent: string) {
  const outline = isSelected && power !== true
  const tint = power === null ? 'rgba(219, 234, 254, 0.28)' : 'rgba(219, 234, 254, 0.2)'
  const fill = isSelected ? tint : power === false ? 'rgba(241, 245, 249, 0.3)' : null
  return { fill, stroke: outline ? accent : null, strokeWidth: 1 }
}

/** One rung on the canvas: its row, its title, the condition and the outputs. */
export class RungView extends Group {
  private placed: PlacedRung | null = null
  private isOpen = false
  private readonly row = new Box({ hittable: 'self', hitArea: 'box', cornerRadius: 12, strokeAlign: 'inside' })
  readonly titleText = new TitleNode()
  private readonly inside = new SheetNode()
  private readonly outside = new SheetNode()
  /** Holds the condition when it is too wide for the view. */
  private readonly window = new ScrollBox({ x: LEFT_RAIL, hitArea: 'box' })
  private readonly moreLeft = new EdgeShade('left')
  private readonly moreRight = new EdgeShade('right')

  /** `onScroll` hears of each new place of the condition. */
  constructor(onScroll: (rungId: string, x: number) => void) {
    super()
    this.add(this.row, this.titleText, this.inside, this.moreLeft, this.moreRight, this.outside)
    this.window.onScroll = (x) => {
      this.shadeEdges()
      onScroll(this.rung.id, x)
    }
  }

  get rung(): LadderRung {
    return this.placed!.place.rung
  }

  get picture(): RungPicture {
    return this.placed!.picture
  }

  /** What a finger can do something with. */
  get sheets(): readonly SheetNode[] {
    return [this.inside, this.outside]
  }

  show(placed: PlacedRung, width: number) {
    const before = this.placed
    if (placed === before) return
    this.placed = placed
    const { rung, index, y } = placed.place
    this.y = y
    const title = layoutRungTitle(rung, index, width)
    this.titleText.set(title ? { ...title, visible: true } : { text: '', visible: false })
    if (placed.picture !== before?.picture) this.draw(placed.picture, width)
  }

  private draw({ height, edge, range, inside, outside }: RungPicture, width: number) {
    this.row.set({ width, height: height - ROW_GAP })
    const { scrollX } = this.window
    if (range) {
      this.window.set({ width: edge - LEFT_RAIL, height })
      if (this.window.parent !== this) this.insert(this.window, this.moreLeft)
      if (this.inside.parent !== this.window.content) this.window.content.add(this.inside)
    } else if (this.inside.parent !== this) {
      this.window.remove()
      this.insert(this.inside, this.moreLeft)
    }
    // The window's content is measured from its left end.
    this.inside.show(inside, { x: range ? 0 - LEFT_RAIL : 0, y: 0, width: edge + range, height })
    this.outside.show(outside, { x: 0, y: 0, width, height })
    this.window.scrollX = range ? scrollX : 0
    const [top, bottom] = [RUNG_TITLE_HEIGHT - 8, height - ROW_GAP]
    this.moreLeft.place(LEFT_RAIL + 1, top, bottom - top)
    this.moreRight.place(edge, top, bottom - top)
    this.shadeEdges()
  }

  /** Free places beyond the edge count only while they show, the wire at an element's end never. */
  private shadeEdges() {
    const { range, edge, end } = this.picture
    this.moreLeft.visible = this.scrollX > 0
    this.moreRight.visible = this.scrollX < (this.isOpen ? range : end - edge - CONTACT.inset)
  }

  get scrollX(): number {
    return this.picture.range ? this.window.scrollX : 0
  }

  set scrollX(x: number) {
    if (this.picture.range) this.window.scrollX = x
  }

  /** Only what looks different now is drawn anew. */
  restyle(look: RungLook, simulation: LadderSimulationView) {
    const { id } = this.rung
    this.row.set(rowStyle(look.isSelected, simulation.rungState(id), look.accent))
    this.titleText.fill = look.isSelected ? COLOURS.symbol : COLOURS.secondary
    const power = simulation.isActive ? simulation.of(id) : null
    for (const sheet of this.sheets) sheet.restyle(look, power)
    if (look.isOpen === this.isOpen) return
    this.isOpen = look.isOpen
    this.shadeEdges()
  }
}
