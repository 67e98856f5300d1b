import {
  LINE_HEIGHT,
  LINE_WEIGHT,
  type Stroke,
  type SymbolDrawing,
  type Word,
} from '#catalogue/symbols/drawings/index.ts'
import { CENTRE, Group, Path, TextNode, type TextProps } from '#view/canvas/index.ts'

/** A symbol's strokes and letters, as few nodes as their looks allow. */
export function drawMarks(drawing: SymbolDrawing): Group {
  const group = new Group({ hittable: false })
  let last: Path | undefined
  for (const mark of drawing) {
    if ('text' in mark) {
      group.add(writeWord(mark))
      last = undefined
      continue
    }
    const look = lookOf(mark)
    // Outlines alone may be one path; a filled one has to cover what lies below it.
    if (last && !mark.fill && !last.fill && last.dash === look.dash && isSameStroke(last, look)) last.path += mark.path
    else {
      last = new Path({ path: mark.path, ...look })
      group.add(last)
    }
  }
  return group
}

const lookOf = ({ fill = null as never, stroke, width = LINE_WEIGHT, dash }: Stroke) => ({
  fill,
  stroke: stroke ?? null,
  strokeWidth: width,
  dash: dash ?? null,
  join: 'round' as const,
})

const isSameStroke = (path: Path, { stroke, strokeWidth }: ReturnType<typeof lookOf>) =>
  path.stroke === stroke && path.strokeWidth === strokeWidth

const writeWord = ({ text, x, y, size, fill, bold = false }: Word) =>
  centredText({ text, fontSize: size, lineHeight: LINE_HEIGHT, align: 'center', fill, bold }, x, y)

/** A text that stands upright about a point of its parent, however that is turned. */
export function centredText(props: TextProps, x: number, y: number): TextNode {
  const node = new TextNode({ hittable: false, upright: true, pivot: CENTRE, ...props })
  const { width, height } = node.box()
  return node.set({ x: x - width / 2, y: y - height / 2 })
}
