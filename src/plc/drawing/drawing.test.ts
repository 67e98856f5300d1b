/*
 * Draws actions through their definitions and checks the returned parts as plain data, with no
 * screen involved. `draw` asks a definition for its layout, lays the overrides of the test over it
 * and passes that box on to the drawing. `span` reduces a part to its left and right ends, so that
 * one loop can compare lines, boxes, paths and texts with the width of the box. One test sweeps
 * each dialect with its supported actions, one measures the rows of the Siemens counter pins, and
 * one compares the texts in drawing order.
 */
import { expect, test } from 'vitest'
import { createDefaultAction } from '#plc/defaults.ts'
import { displayFormat } from '#plc/display.ts'
import { createEmptyPlcDocument } from '#plc/document.ts'
import type { BoxLayout, DrawnPart } from '#plc/drawing/drawn.ts'
import { getInstructionDefinition, getPinInputNames, getSupportedActions } from '#plc/instructions/index.ts'
import { DIALECTS, type Dialect, type LadderAction } from '#plc/types.ts'
import { measureTextWidth } from './text-width.ts'

/** Names as long as they may get, for the first device of each area. */
const symbolTable = ['X0', 'Y0', 'I0', 'Q0', 'M0', 'D0', 'VW0', 'VD0', 'T0', 'C0'].map((address) => ({
  address,
  symbol: '一号输送带正转接触器',
}))

/**
 * By default the symbol table holds long names, so the sweep meets wide texts. The type must exist
 * in the dialect, as the definition is taken without a check.
 */
function draw(dialect: Dialect, action: LadderAction, more: Partial<BoxLayout> = {}, symbols = symbolTable) {
  const definition = getInstructionDefinition(action.type, dialect)!
  const format = displayFormat(dialect, symbols)
  // `more` comes last and wins over the layout, which is how a test adds lanes.
  const box = { ...definition.getBoxLayout(action, format), ...more }
  return { ...definition.getRenderArtifacts(action, format, box), box }
}

function span(part: DrawnPart): [left: number, right: number] {
  if (part.kind === 'line') return [Math.min(part.x1, part.x2), Math.max(part.x1, part.x2)]
  if (part.kind === 'box') return [part.x, part.x + part.width]
  if (part.kind === 'path') {
    // Every second number is an x. The control points count too, so `M 13 9 C 6 16, 6 26, 13 33`
    // spans 6 to 13, a little more than the curve itself.
    const numbers = part.path
      .match(/[\d.]+/g)!
      .map(Number)
      .filter((_, index) => index % 2 === 0)
    return [Math.min(...numbers), Math.max(...numbers)]
  }
  const width = measureTextWidth(part.text, part.fontSize, part.bold)
  // The shift from the anchor to the left end: none, half the width or all of it.
  const left = part.x - { left: 0, center: width / 2, right: width }[part.align]
  return [left, left + width]
}

const every = DIALECTS.flatMap((dialect) => getSupportedActions(dialect).map((type) => ({ dialect, type })))
test.each(every)('$dialect $type stays within its width and meets the wire', ({ dialect, type }) => {
  const action = createDefaultAction(createEmptyPlcDocument(dialect), { id: 'r' }, type)
  const { parts, pins, box } = draw(dialect, action)
  for (const part of parts) {
    const [left, right] = span(part)
    // Comparing both sides at once shows which one failed, and the message shows the part.
    expect([left >= 0, right <= box.width], JSON.stringify(part)).toEqual([true, true])
  }
  // The rung's line: a box 80 high with an offset of 13 has it at 40 - 13 = 27.
  const y = box.height / 2 - box.verticalOffset
  expect(parts).toContainEqual(expect.objectContaining({ kind: 'line', x1: 0, y1: y, y2: y, live: true }))
  // Siemens boxes may return more pins than branches feed, such as `PV`; the other dialects must
  // return none.
  expect(Object.keys(pins)).toEqual(dialect === 'siemens' ? expect.arrayContaining([...getPinInputNames(type)]) : [])
})

test('the pins of a box lie on the lanes of the branches that feed them', () => {
  const counter = { id: 'c', type: 'ctud', counter: 'C0', preset: 3 }
  const rows = (more: Partial<BoxLayout>) => {
    const { pins } = draw('siemens', counter, more)
    return Object.values(pins).map(({ y }) => y - pins.CU!.y)
  }
  // A lane is 70 high, and `PV` follows 26 below the pin before it.
  expect(rows({})).toEqual([0, 70, 140, 166])
  // One more lane on `CD` pushes down what comes after it, not `CD` itself.
  expect(rows({ pinLanes: { CD: 1 } })).toEqual([0, 70, 210, 236])
  // Two lanes filled by the rung's condition put `CD` at 3 × 70 = 210, and the rest moves along.
  expect(rows({ offsetLanes: 2 })).toEqual([0, 210, 280, 306])
})

const texts: [dialect: Dialect, fields: Partial<LadderAction>, shown: string][] = [
  ['fx', { type: 'coil', op: 'out', target: 'Y0' }, '灯(Y000)'],
  ['fx', { type: 'coil', op: 'rst', target: 'Y0' }, 'RST 灯(Y000)'],
  ['siemens', { type: 'coil', op: 'set', target: 'Q0' }, '灯:Q0.0 S'],
  ['siemens', { type: 'coilRange', op: 'rst', start: 'M8', length: 4 }, 'M1.0 R 4'],
  ['inovance-h', { type: 'coil', op: 'rst', target: 'M1' }, 'M1 RST'],
  ['fx', { type: 'ton', timer: 'T200', preset: { kind: 'const', value: 5 } }, 'K5 T200'],
  ['siemens', { type: 'ton', timer: 'T33', preset: { kind: 'const', value: 5 } }, 'T33 TON IN PT 10ms 5'],
  ['fx', { type: 'cmp', target: 'Y6' }, 'CMP K0 K0 Y006'],
  ['inovance-h', { type: 'cmp', target: 'Y6' }, 'CMP EN ENO S1 K0 S2 K0 D Y006~Y010 COMPARE FLAG'],
]
test.each(texts)('%s %o reads %s', (dialect, fields, shown) => {
  const address = dialect === 'siemens' ? 'Q0.0' : 'Y000'
  const { parts } = draw(dialect, { id: 'a', ...fields } as LadderAction, {}, [{ address, symbol: '灯' }])
  // The order of the parts counts here. An empty text among them would show up as a double blank
  // and fail the comparison.
  expect(parts.flatMap((part) => (part.kind === 'text' ? part.text : [])).join(' ')).toBe(shown)
})
