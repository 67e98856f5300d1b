import { expect, test } from 'vitest'
import { createEmptyPlcDocument } from './document.ts'
import {
  cycleDataType,
  cycleOperandKind,
  setActionAddress,
  setActionConstant,
  setActionNumber,
  setDataType,
  setFxDouble,
  stepActionNumber,
} from './param-edits.ts'
import { stepActionPreset } from './preset-edits.ts'
import type { Dialect, LadderAction, PlcProgramDocument } from './types.ts'

const k = (value: number) => ({ kind: 'const' as const, value })
const at = (ref: string) => ({ kind: 'device' as const, ref })
const group = (ref: string, nibbleCount: number) => ({ kind: 'bitGroup' as const, ref, nibbleCount })

function holding(dialect: Dialect, fields: Partial<LadderAction>): PlcProgramDocument {
  const document = createEmptyPlcDocument(dialect)
  const action = { id: 'a', ...fields } as LadderAction
  return { ...document, rungs: [{ ...document.rungs[0]!, id: 'r', actions: [action] }] }
}

type Edit = (document: PlcProgramDocument) => PlcProgramDocument
const type =
  (key: keyof LadderAction, text: string): Edit =>
  (document) =>
    setActionAddress(document, 'r', 'a', key, text)

const edits: [
  what: string,
  dialect: Dialect,
  before: Partial<LadderAction>,
  edit: Edit,
  after: Partial<LadderAction>,
][] = [
  ['an operand as typed', 'fx', { type: 'mov', source: k(0) }, type('source', ' d010 '), { source: at('D10') }],
  ['a constant', 'fx', { type: 'mov', source: at('D0') }, type('source', 'K-5'), { source: k(-5) }],
  ['bits as a word', 'fx', { type: 'mov', source: k(0) }, type('source', 'K4X010'), { source: group('X10', 4) }],
  [
    'a group keeps its length',
    'fx',
    { type: 'mov', source: group('X0', 2) },
    type('source', 'M8'),
    { source: group('M8', 2) },
  ],
  ['a word ends a group', 'fx', { type: 'mov', source: group('X0', 2) }, type('source', 'D8'), { source: at('D8') }],
  ['a target of bits', 'fx', { type: 'mov', target: 'D0' }, type('target', 'K2Y0'), { target: group('Y0', 2) }],
  ['a Siemens bit', 'siemens', { type: 'coil', target: 'Q0' }, type('target', 'i1.3'), { target: 'I11' }],

  [
    'a timer brings its time base',
    'fx',
    { type: 'ton', timer: 'T0', timeBaseMs: 100, preset: k(5) },
    type('timer', 'T200'),
    { timer: 'T200', timeBaseMs: 10 },
  ],
  [
    'no high-speed counter',
    'fx',
    { type: 'ctu', counter: 'C0', preset: k(1) },
    type('counter', 'C240'),
    { counter: 'C234' },
  ],
  [
    'a 16-bit counter can not count so far',
    'fx',
    { type: 'ctu', counter: 'C200', preset: k(99999) },
    type('counter', 'C5'),
    { preset: k(32767) },
  ],
  [
    'a preset in a register',
    'fx',
    { type: 'ctu', counter: 'C0', preset: k(1) },
    type('preset', 'D5'),
    { preset: at('D5') },
  ],
  [
    'a preset that is never reached',
    'siemens',
    { type: 'ctu', counter: 'C0', preset: k(1) },
    (document) => setActionConstant(document, 'r', 'a', 'preset', 40000),
    { preset: k(32767) },
  ],

  [
    'a source that the type may use stays',
    'siemens',
    { type: 'mov', dataType: 'word', source: at('T37'), target: 'VW0' },
    type('target', 'QW2'),
    { dataType: 'word', source: at('T37'), target: 'QW2' },
  ],
  [
    'real numbers stay real',
    'siemens',
    { type: 'add', dataType: 'real', left: k(1.5), right: k(2), target: 'VD0' },
    type('right', 'VD8'),
    { dataType: 'real', left: k(1.5), right: at('VD8') },
  ],
  [
    'an address of another width brings its type',
    'siemens',
    { type: 'add', dataType: 'int', left: at('VW4'), right: k(2), target: 'QW0' },
    type('right', 'VD8'),
    { dataType: 'dint', left: at('VD4'), right: at('VD8'), target: 'QD0' },
  ],
  [
    'a timer has no double word',
    'siemens',
    { type: 'mov', dataType: 'word', source: at('T37'), target: 'VW8190' },
    (document) => setDataType(document, 'r', 'a', 'dword'),
    { dataType: 'dword', source: at('VD37'), target: 'VD8188' },
  ],
  [
    'the next type',
    'siemens',
    { type: 'inc', dataType: 'dint', target: 'MD4' },
    (document) => cycleDataType(document, 'r', 'a'),
    { dataType: 'byte', target: 'MB4' },
  ],

  [
    'a double word ends with its groups',
    'fx',
    { type: 'mov', fxDouble: true, source: group('X0', 8) },
    (document) => setFxDouble(document, 'r', 'a', false),
    { source: group('X0', 4) },
  ],
  [
    'sixteen bits hold no larger constant',
    'fx',
    { type: 'mov', fxDouble: true, source: k(100_000), target: 'D0' },
    (document) => setFxDouble(document, 'r', 'a', false),
    { source: k(32767), target: 'D0' },
  ],
  [
    'nor does a byte',
    'siemens',
    { type: 'mov', dataType: 'dword', source: k(-5), target: 'VD0' },
    (document) => setDataType(document, 'r', 'a', 'byte'),
    { source: k(0), target: 'VB0' },
  ],
  [
    'constants become addresses of the type',
    'siemens',
    { type: 'add', dataType: 'real', left: k(1) },
    (document) => cycleOperandKind(document, 'r', 'a', 'left'),
    { left: at('VD0') },
  ],
  [
    'a quick timer steps as finely as it counts',
    'fx',
    { type: 'ton', timer: 'T200', preset: k(3) },
    (document) => stepActionPreset(document, 'r', 'a', 10),
    { preset: k(4) },
  ],
  [
    'no longer shift than the register',
    'fx',
    { type: 'sft', length: 4, shiftCount: 4 },
    (document) => setActionNumber(document, 'r', 'a', 'length', 2),
    { length: 2, shiftCount: 2 },
  ],
  [
    'a shift without a count moves by one',
    'fx',
    { type: 'sft', length: 4 },
    (document) => stepActionNumber(document, 'r', 'a', 'shiftCount', 1),
    { shiftCount: 2 },
  ],
]
test.each(edits)('%s (%s)', (_, dialect, before, edit, after) => {
  expect(edit(holding(dialect, before)).rungs[0]!.actions[0]).toMatchObject(after)
})

const refused: [dialect: Dialect, fields: Partial<LadderAction>, key: keyof LadderAction, text: string][] = [
  ['fx', { type: 'coil', target: 'Y0' }, 'target', 'Y8'],
  ['fx', { type: 'coil', target: 'Y0' }, 'target', ''],
  ['inovance-h', { type: 'mov', source: k(0) }, 'source', 'K4M0'],
  ['siemens', { type: 'add', left: k(0) }, 'left', 'VB0'],
  ['siemens', { type: 'mov', target: 'VW0' }, 'target', 'IW0'],
  ['siemens', { type: 'ton', timer: 'T37' }, 'timer', 'C5'],
]
test.each(refused)('%s %o takes no %s %s', (dialect, fields, key, text) => {
  const document = holding(dialect, fields)
  expect(setActionAddress(document, 'r', 'a', key, text)).toBe(document)
})
