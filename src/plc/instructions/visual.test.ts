/*
 * Checks the texts that instructions show on the screen, comparing whole boxes and whole lines as
 * plain strings. Each table row gives a dialect, a type and the fields that matter, and a fixed id
 * completes the action before it goes through the instruction definition and the display format of
 * that dialect. Two further tests look at what the strings leave out, namely the styling keys and
 * the symbol names.
 */
import { expect, test } from 'vitest'
import { displayFormat } from '#plc/display.ts'
import type { Dialect, LadderAction } from '#plc/types.ts'
import { getInstructionDefinition } from './index.ts'

/**
 * The literal type of `kind` must survive for the result to fit the operand union, hence the const
 * assertion.
 */
const constant = (value: number) => ({ kind: 'const', value }) as const
const device = (ref: string) => ({ kind: 'device', ref }) as const
/**
 * The assertion relies on the tables naming only types that their dialect defines.
 */
const definition = (dialect: Dialect, type: string) => getInstructionDefinition(type, dialect)!

/** A box as a text: title | left label: left value / right label: right value | … | left footer, right footer */
function box(dialect: Dialect, action: LadderAction): string {
  const visual = definition(dialect, action.type).getVisual(action, displayFormat(dialect))
  const rows = visual.detailLines.map((line) => {
    // A right half with a label but no value is still printed, as in "/ Q:"; it disappears only
    // when both are empty.
    const right = line.rightLabel || line.rightValue ? ` / ${line.rightLabel}:${line.rightValue}` : ''
    return `${line.leftLabel}:${line.leftValue}${right}`
  })
  // A dash marks a footer that is absent, whereas an empty footer prints as nothing. That is why
  // some rows end in "-,-" and others in a bare comma.
  return [visual.title, ...rows, `${visual.footerLeft ?? '-'},${visual.footerRight ?? '-'}`].join(' | ')
}

/**
 * Several rows come in pairs that differ by dialect: a doubled add is titled DADD in fx but ADD in
 * inovance-h. Siemens bits are given as flat numbers, so M1 must print as M0.1. The timer rows
 * show the time base at work, since 5 units make 50ms for T5 with a base of 10 but 5ms for T246 in
 * fx.
 */
const boxes: [dialect: Dialect, type: string, fields: Partial<LadderAction>, text: string][] = [
  ['fx', 'mov', { fxDouble: true, source: constant(100), target: 'D10' }, 'DMOV | S:K100 / D:D10 | SRC,DST'],
  ['siemens', 'mov', { dataType: 'dword', source: constant(1), target: 'VD0' }, 'MOV_DW | S:1 / D:VD0 | ,'],
  ['fx', 'add', { fxDouble: true }, 'DADD | S1:K0 / S2:K0 | D: | -,-'],
  ['inovance-h', 'add', { fxDouble: true }, 'ADD | S1:K0 / S2:K0 | D: | -,-'],
  ['inovance-h', 'wand', { fxDouble: true }, 'DWAND | S1:K0 / S2:K0 | D: | IN,OUT'],
  ['fx', 'bmov', { fxDouble: true, source: 'D0', target: 'D9' }, 'BMOV | S:D0 / D:D9 | n:K0 | SRC,DST'],
  [
    'fx',
    'cmp',
    { left: device('D0'), right: constant(10), target: 'M0' },
    'CMP | S1:D0 / S2:K10 | D:M0~M2 | COMPARE,FLAG',
  ],
  ['siemens', 'step', { current: 'M1', next: 'M2' }, 'STEP | CUR:M0.1 / NXT:M0.2 | PRI:0 | STEP,NEXT'],
  ['fx', 'stepEnd', { target: 'M1' }, 'RET | S:M1 | STEP,END'],
  ['fx', 'sft', { start: 'M0', input: 'X0', length: 4 }, 'SFTL | ST:M0 / IN:X000 | N1:4 / N2:1 | SHIFT,LEFT'],
  ['siemens', 'sft', { start: 'M0', input: 'I0', length: 4 }, 'SHRB | DATA:I0.0 | S_BIT:M0.0 | N:4 | ,'],
  ['fx', 'wsfr', { length: 4, shiftWords: 1 }, 'WSFR | S: / D: | n1:4 / n2:1 | WORD,RIGHT'],
  ['siemens', 'sror', { bits: 1 }, 'ROR_W | S:0 / N:1 | D: | ,'],
  [
    'inovance-h',
    'tacr',
    { timer: 'T0', presetMs: 500, reset: 'X7' },
    'TACR | IN: / Q: | PT:500ms / T:T0 | R:X007 | TIME,DONE',
  ],
  ['fx', 'ton', { timer: 'T246', preset: constant(5) }, 'TON | IN: / Q: | PT:5ms / T:T246 | TIME,DONE'],
  ['siemens', 'ton', { timer: 'T5', preset: constant(5), timeBaseMs: 10 }, 'TON | IN: / Q: | PT:50ms / T:T5 | TIME,Q'],
  ['fx', 'ctu', { counter: 'C0', preset: 3 }, 'COUT | CU: / Q: | PV:K3 / C:C0 | COUNT,FULL'],
  [
    'siemens',
    'ctud',
    { counter: 'C0', preset: constant(3), cd: 'I0' },
    'CTUD | CU: / QU: | CD:I0.0 / QD: | R: | PV:3 / C:C0 | COUNT,QU',
  ],
  ['siemens', 'coilRange', { op: 'set', start: 'Q0', length: 4 }, 'SR | BIT:Q0.0 / N:4 | SET,RANGE'],
  ['siemens', 'rs', { bit: 'M0' }, 'RS | S: / BIT:M0.0 | R1: | RESET,OUT'],
  ['siemens', 'pls', { channel: 0 }, 'PLS | N:0 | -,-'],
]
test.each(boxes)('%s %s %o', (dialect, type, fields, text) => {
  expect(box(dialect, { id: 'a', type, ...fields })).toBe(text)
})

/**
 * These rows also cover untidy input: 3.7 is cut to K3 and a lower-case d0 is printed as D0. The
 * doubled inovance-h add reads DADD here although its box says ADD. Undefined means that the
 * instruction has no single line.
 */
const lines: [dialect: Dialect, type: string, fields: Partial<LadderAction>, text: string | undefined][] = [
  ['fx', 'mov', { source: constant(3.7), target: { kind: 'bitGroup', ref: 'Y0', nibbleCount: 4 } }, 'MOV K3 K4Y000'],
  ['inovance-h', 'add', { fxDouble: true, left: device('d0'), right: constant(1), target: 'D2' }, 'DADD D0 K1 D2'],
  ['fx', 'cmp', { left: device('D0'), right: constant(10), target: 'M0' }, 'CMP D0 K10 M0'],
  ['fx', 'sft', { start: 'M0', input: 'X0', length: 4 }, 'SFTL X000 M0 4 1'],
  ['inovance-h', 'min', {}, undefined],
  ['siemens', 'mov', {}, undefined],
]
test.each(lines)('%s %s in one line: %o', (dialect, type, fields, text) => {
  const action = { id: 'a', type, ...fields }
  expect(definition(dialect, type).getInlineRenderText(action, displayFormat(dialect))).toBe(text)
})

test('boxes carry the style of their dialect', () => {
  // The action carries no fields beyond id and type, so this also shows that a picture can be
  // built from an unfinished instruction.
  const look = (dialect: Dialect, type: string) =>
    definition(dialect, type).getVisual({ id: 'a', type }, displayFormat(dialect))
  expect(look('siemens', 'ctud')).toMatchObject({ variant: 'siemens', branchLaneCount: 2, shape: 'timerCounter' })
  expect(look('inovance-h', 'cmp')).toMatchObject({ variant: 'inovance', compareResult: { text: 'FLAG', xOffset: 10 } })
  for (const [dialect, type] of [
    ['fx', 'mov'],
    ['inovance-h', 'add'],
    ['siemens', 'step'],
  ] as const) {
    // The key itself must be missing, because a key that holds undefined would still count as a
    // property.
    expect(look(dialect, type)).not.toHaveProperty('variant')
  }
})

test('symbols stand with their addresses, and glued words stay', () => {
  // The table writes I1 and the lookup asks for i1, so letter case must not matter. The flat
  // number 1 is shown as byte 0, bit 1.
  const symbolTable = [{ address: 'I1', symbol: 'Start' }]
  expect(displayFormat('siemens', symbolTable).formatDeviceRef('i1')).toBe('Start:I0.1')
  // X0 gets its symbol, while K4X0 contains the same letters and digits but must not be split. D10
  // has no entry and stays as it is.
  expect(displayFormat('fx', [{ address: 'X0', symbol: '启动' }]).formatTextWithSymbols('X0,D10 K4X0 500ms')).toBe(
    '启动(X000),D10 K4X0 500ms',
  )
})
