import type { LabelPlace } from '#catalogue/symbols/record.ts'
import { CENTRE, TextNode } from '#view/canvas/index.ts'
import type { Point } from '#view/schematic/model/scene-json.ts'
import { turnPoint } from '#view/schematic/model/symbol-shape.ts'
import { TAG_FONT_SIZE, tagMiddle } from '#view/schematic/model/tag-place.ts'
import type { SymbolStatus } from '#view/schematic/symbols/status.ts'

/** From the middle of the tag to that of the line below it. */
const NEXT_LINE = 13

const upright = { upright: true, pivot: CENTRE, hittable: false }

/**
 * A symbol's tag on its side of the symbol, and what the symbol does. Both read upright, and long ones grow away from the
 * symbol and its wires.
 */
export class Tag {
  readonly nodes = [
    new TextNode({ ...upright, fontSize: TAG_FONT_SIZE, fill: '#1f2937' }),
    new TextNode({ ...upright, fontSize: 10 }),
  ] as const
  private readonly place: LabelPlace
  private turn = Number.NaN

  constructor(place: LabelPlace) {
    this.place = place
  }

  write(text: string, { text: status, colour }: SymbolStatus, turn: number, size: { width: number; height: number }) {
    const [tag, word] = this.nodes
    word.fill = colour
    if (text === tag.text && status === word.text && turn === this.turn) return
    this.turn = turn
    tag.text = text
    word.text = status
    const middle = tagMiddle(this.place, tag.box(), turn % 180 !== 0, size)
    centre(tag, middle)
    const beside = turnPoint(this.beside(tag.box().width, word.box().width, turn), { x: 0, y: 0 }, -turn)
    centre(word, { x: middle.x + beside.x, y: middle.y + beside.y })
  }

  /** From the tag to the word as seen: below a tag at a side of the symbol, after one above or below it. */
  private beside(tag: number, word: number, turn: number): Point {
    const quarter = (turn / 90 + (this.place.at === 'top' ? 1 : 0)) % 4
    if (quarter === 0) return { x: (tag - word) / 2, y: NEXT_LINE }
    if (quarter === 2) return { x: (word - tag) / 2, y: NEXT_LINE }
    return { x: (tag + word) / 2 + 5, y: 0 }
  }
}

function centre(node: TextNode, { x, y }: Point) {
  const { width, height } = node.box()
  node.set({ x: x - width / 2, y: y - height / 2 })
}
