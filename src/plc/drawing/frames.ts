// The boxes of all instructions that have no drawing of their own, made from their texts.
import type { BoxLayout, DrawnPart, DrawnPath } from '#plc/drawing/drawn.ts'
import type { InstructionVisual } from '#plc/instructions/picture.ts'
import type { LadderAction } from '#plc/types.ts'
import {
  addressIn,
  body,
  COLOURS,
  COUNT_WIDTH,
  counting,
  type Drawer,
  lead,
  line,
  stub,
  type Texts,
  WIRE_ROW,
  widest,
  wire,
  write,
} from './parts.ts'

/**
 * The last row of texts lies at 27 + 14 × rows, which leaves 25 below it for the footer.
 */
const boxHeight = (rows: number) => 52 + 14 * rows
/**
 * The offset puts the rung's wire 27 below the top whatever the height: two rows give 80 and an
 * offset of 13.
 */
const boxLayout = (width: number, height: number): BoxLayout => ({
  width,
  height,
  verticalOffset: height / 2 - WIRE_ROW,
})

type Cell = [label: string, value: string]

/** The operands of a Siemens box: inputs with their values on the left, the output on the right. */
const PINS: Record<
  NonNullable<InstructionVisual['symbolKind']>,
  (rows: InstructionVisual['detailLines']) => { inputs: Cell[]; output?: Cell }
> = {
  // With no value on the right, the output shows the input's value again.
  siemensMove: ([row]) => ({
    inputs: [['IN', row!.leftValue]],
    output: ['OUT', row!.rightValue || row!.leftValue],
  }),
  // The first row holds both inputs, the second the result in its left value. Both rows must
  // exist.
  siemensArithmetic: ([operands, result]) => ({
    inputs: [
      ['IN1', operands!.leftValue],
      ['IN2', operands!.rightValue],
    ],
    output: ['OUT', result!.leftValue],
  }),
  siemensShift: ([operands, result]) => ({
    inputs: [
      ['IN', operands!.leftValue],
      ['N', operands!.rightValue],
    ],
    output: ['OUT', result!.leftValue],
  }),
  siemensPulse: ([row]) => ({ inputs: [['N', row!.leftValue]] }),
  // Takes one row for each pin, in this order, so the visual must deliver at least three.
  siemensShrb: (rows) => ({ inputs: ['DATA', 'S_BIT', 'N'].map((pin, index) => [pin, rows[index]!.leftValue]) }),
}

/**
 * Layout and drawing both measure through here, so they agree on the columns. The values get their
 * names before they are measured, because a name makes them wider.
 */
function pinBox({ visual, named }: Texts) {
  const { inputs, output } = PINS[visual.symbolKind!](visual.detailLines)
  const valued = ([label, value]: Cell): Cell => [label, named(value)]
  const shown = { inputs: inputs.map(valued), output: output && valued(output) }
  // The values stand outside the body. They end 4 before its edge, so the 6 added leave 2 free at
  // the rim of the box.
  const left = Math.max(14, widest(shown.inputs.map(([, value]) => value)) + 6)
  const right = Math.max(14, widest([shown.output?.[1] ?? '']) + 6)
  const names = widest(inputs.map(([label]) => label)) + widest([output?.[0] ?? 'ENO'])
  // The body must hold the widest names of both sides, with 6 at each edge and 12 between them, or
  // the title if that needs more.
  return { ...shown, left, right, width: left + Math.max(names + 24, widest([visual.title], 12) + 14) + right }
}

const PIN_BOX: Drawer = {
  layout: (_, texts) => boxLayout(pinBox(texts).width, boxHeight(texts.visual.detailLines.length)),
  draw(_, texts, { width, height }) {
    const { inputs, output, left, right: room } = pinBox(texts)
    // The right margin keeps its size, so a box wider than the layout stretches the body.
    const right = width - room
    // The middle of what is left below the EN row. A box 66 high has it at (27 + 8 + 66) / 2 =
    // 50.5.
    const centre = (WIRE_ROW + 8 + height) / 2
    const name = { color: COLOURS.caption }
    const parts: DrawnPart[] = [
      lead(left, WIRE_ROW),
      wire(right, width, WIRE_ROW),
      // Nothing follows: the rung has no right rail.
      line(width - 6, WIRE_ROW - 4, width, WIRE_ROW, { color: COLOURS.wire }),
      line(width - 6, WIRE_ROW + 4, width, WIRE_ROW, { color: COLOURS.wire }),
      body(left, 0, right - left, height),
      write(texts.visual.title, (left + right) / 2, 11, { align: 'center', fontSize: 12, bold: true }),
      write('EN', left + 6, WIRE_ROW, name),
      write('ENO', right - 6, WIRE_ROW, { ...name, align: 'right' }),
    ]
    inputs.forEach(([label, value], index) => {
      // The inputs spread evenly around the centre, 18 apart: two lie at -9 and +9, three at -18,
      // 0 and +18.
      const y = centre + 18 * (index - (inputs.length - 1) / 2)
      // The value is written 7 above the pin's line, so that it rests on the line instead of being
      // crossed by it.
      parts.push(stub(2, left, y), write(label, left + 6, y, name), write(value, left - 4, y - 7, { align: 'right' }))
    })
    // A kind without an output, such as `siemensPulse`, shows just ENO on its right side.
    if (output) {
      parts.push(stub(right, width - 2, centre), write(output[0], right - 6, centre, { ...name, align: 'right' }))
      parts.push(write(output[1], right + 4, centre - 7))
    }
    return { parts, pins: {} }
  },
}

const GAP = 4
const COLUMN_GAP = 10
const MARGIN = 8

/** Labels and values in two pairs of columns. */
function columns({ visual, named }: Texts, timer?: string) {
  // Names come in before anything is measured; otherwise the columns would be too narrow for them.
  const rows = visual.detailLines.map((row) => ({
    ...row,
    leftValue: named(row.leftValue),
    rightValue: named(row.rightValue),
  }))
  const leftLabel = widest(rows.map((row) => row.leftLabel))
  const leftValue = widest(rows.map((row) => row.leftValue))
  const rightLabel = widest(rows.map((row) => row.rightLabel))
  // An action with a timer gets room for the running count as well.
  const rightValue = widest(rows.map((row) => row.rightValue)) + (timer ? COUNT_WIDTH : 0)
  const first = leftLabel + GAP + leftValue
  // With nothing on the right the gaps fall away too, so a box with one pair of columns stays
  // narrow.
  const second = rightLabel + rightValue ? COLUMN_GAP + rightLabel + GAP + rightValue : 0
  return { rows, leftLabel, rightLabel, second, width: 2 * MARGIN + first + second }
}

function rowTexts(action: LadderAction, texts: Texts, left: number, right: number, top: number): DrawnPart[] {
  // Must measure with the same timer as the layout did, or the second column would shift.
  const { rows, leftLabel, rightLabel, second } = columns(texts, action.timer)
  // Empty if the action has no timer. The empty texts are filtered out before the comparison
  // below, so none of them is taken for the timer's number.
  const number = addressIn(action.timer, texts)
  const label = { color: COLOURS.caption }
  // The second pair is set from the right edge. `second` includes the gap before it, which is
  // added back: with `right` 190 and `second` 60 it starts at 132 and ends at 182, which is
  // `MARGIN` from the edge.
  const secondColumn = right - MARGIN - second + COLUMN_GAP
  return rows
    .flatMap((row, index) => {
      const y = top + 14 * index
      return [
        write(row.leftLabel, left + MARGIN, y, label),
        write(row.leftValue, left + MARGIN + leftLabel + GAP, y),
        write(row.rightLabel, secondColumn, y, label),
        write(row.rightValue, secondColumn + rightLabel + GAP, y),
      ]
    })
    .filter(({ text }) => text)
    .map((part) => (part.text === number ? counting(part, action, texts.dialect) : part))
}

/**
 * `y` is the middle of the footer's line. An empty side gives no part.
 */
const footers = ({ footerLeft = '', footerRight = '' }: InstructionVisual, left: number, right: number, y: number) =>
  [
    write(footerLeft, left + MARGIN, y, { fontSize: 9, color: COLOURS.caption }),
    write(footerRight, right - MARGIN, y, { fontSize: 9, color: COLOURS.caption, align: 'right' }),
  ].filter(({ text }) => text)

const EDGE = 10
const LEAST_WIDTH = 100

const ROW_BOX: Drawer = {
  // The columns already include `MARGIN` on both sides; `EDGE` adds the wires outside the body.
  layout: (action, texts) =>
    boxLayout(
      Math.max(LEAST_WIDTH, columns(texts, action.timer).width + 2 * EDGE),
      boxHeight(texts.visual.detailLines.length),
    ),
  draw(action, texts, { width, height }) {
    const { visual } = texts
    // The accent colours the title and the dividers, while the body keeps its own outline.
    const [left, right, color] = [EDGE, width - EDGE, visual.accentColor ?? COLOURS.symbol]
    const name = { color: COLOURS.caption }
    const divider = (y: number) => line(left, y, right, y, { width: 1, color })
    const parts: DrawnPart[] = [
      lead(left, WIRE_ROW),
      wire(right, width, WIRE_ROW),
      body(left, 0, right - left, height),
      divider(19),
      write(visual.title, width / 2, 10, { align: 'center', fontSize: 12, bold: true, color }),
      write('EN', left + MARGIN, WIRE_ROW, name),
      write('ENO', right - MARGIN, WIRE_ROW, { ...name, align: 'right' }),
      ...rowTexts(action, texts, left, right, WIRE_ROW + 14),
    ]
    // The footer depends on its left text: without it there is neither a divider nor a right text.
    // The divider lies 8 below the middle of the last row.
    if (visual.footerLeft) parts.push(divider(height - 17), ...footers(visual, left, right, height - 8))
    return { parts, pins: {} }
  },
}

const STEP_WIDTH = 108
/**
 * How far the slanted sides reach in from the tips.
 */
const TIP = 14
const STEP_EDGE = 8

function hexagon(left: number, right: number, top: number, bottom: number, look: Partial<DrawnPath>): DrawnPath {
  const middle = (top + bottom) / 2
  // Runs clockwise from the top left. The tips at both sides lie at half the height, exactly where
  // the wires meet the shape.
  const path = `M ${left + TIP} ${top} L ${right - TIP} ${top} L ${right} ${middle} L ${right - TIP} ${bottom} L ${left + TIP} ${bottom} L ${left} ${middle} Z`
  return { kind: 'path', path, width: 2, color: COLOURS.symbol, ...look }
}

const STEP_BOX: Drawer = {
  // The offset is 0 because the wire enters at a tip, not at the fixed row of the other boxes.
  layout: (_, texts) => ({
    width: Math.max(STEP_WIDTH, columns(texts).width + 2 * (STEP_EDGE + TIP)),
    height: boxHeight(texts.visual.detailLines.length),
    verticalOffset: 0,
  }),
  draw(action, texts, { width, height }) {
    const { visual } = texts
    // Unlike `ROW_BOX` there is no fallback here: the visual of a step has to bring its accent
    // colour.
    const [left, right, middle, color] = [STEP_EDGE, width - STEP_EDGE, height / 2, visual.accentColor!]
    // The texts may reach 4 into the tips. With the layout's width this leaves the columns 8 more
    // than they need.
    const [inLeft, inRight] = [left + TIP - 4, right - TIP + 4]
    // The rows are centred as a block, 2 below the middle: two rows in a height of 80 lie at 35
    // and 49. Both dividers are drawn even without a footer.
    return {
      parts: [
        lead(left, middle),
        wire(right, width, middle),
        hexagon(left, right, 0, height, { fill: '#fffdf7' }),
        write(visual.title, width / 2, 11, { align: 'center', fontSize: 13, bold: true, color }),
        line(left + TIP, 21, right - TIP, 21, { width: 1, color }),
        ...rowTexts(action, texts, inLeft, inRight, (height - 14 * (visual.detailLines.length - 1)) / 2 + 2),
        line(left + TIP, height - 17, right - TIP, height - 17, { width: 1, color }),
        ...footers(visual, inLeft, inRight, height - 8),
      ],
      pins: {},
    }
  },
}

/**
 * The shape is asked first, so a step stays a hexagon even if it also has a symbol kind. `PIN_BOX`
 * relies on that kind being set, which this choice ensures.
 */
export function frameFor({ shape, symbolKind }: InstructionVisual): Drawer {
  if (shape === 'step') return STEP_BOX
  return symbolKind ? PIN_BOX : ROW_BOX
}
