import type { LabelPlace } from '#catalogue/symbols/record.ts'
import { CENTRE, TextNode } from '#view/canvas/index.ts'
import type { Point } from '#view/schematic/model/scene-json.ts'
import { turnPoint } from '#view/schematic/model/symbol-shape.ts'
import type { SymbolStatus } from '#view/schematic/symbols/status.ts'

/** Between the tag and what is drawn beside it. */
const GAP = 7
const WIDTH = 36
/** From the middle of the tag to that of the line below it. */
const NEXT_LINE = 13

const upright = { upright: true, pivot: CENTRE, hittable: false }

/**
 * A symbol's tag on its side of the symbol, and what the symbol does. Both read upright, and long ones grow away from the
 * symbol and its wires.
 */
export class Tag {
  readonly nodes = [
    new TextNode({ ...upright, fontSize: 12, fill: '#1f2937' }),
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
    const middle = this.middle(tag.box(), turn % 180 !== 0, size)
    centre(tag, middle)
    const beside = turnPoint(this.beside(tag.box().width, word.box().width, turn), { x: 0, y: 0 }, -turn)
    centre(word, { x: middle.x + beside.x, y: middle.y + beside.y })
  }

  /** Of the tag, in the symbol's own axes. */
  private middle(text: { width: number; height: number }, isLying: boolean, { width, height }: typeof text): Point {
    const { at, width: room = WIDTH, x = -room } = this.place
    if (at === 'top') return { x: width / 2, y: -6 - (isLying ? text.width : text.height) / 2 }
    // Turned, it stands beside the lower terminal.
    const y = at === 'left' ? height / 2 : isLying ? height - 14 + text.width / 2 : height - 7
    return { x: x + room - GAP - (isLying ? text.height : text.width) / 2, y }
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
