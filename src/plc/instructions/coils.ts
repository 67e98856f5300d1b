import { dialectAddressProfile } from '#plc/dialects.ts'
import { COIL_RANGE, FX_COIL, INOVANCE_COIL, SIEMENS_COIL } from '#plc/drawing/coils.ts'
import { RESET_FIRST, SET_FIRST } from '#plc/drawing/siemens-boxes.ts'
import { coilForms, coilRangeForms, resetDominantForms, setDominantForms } from '#plc/export/statement-forms.ts'
import { coil, coilRange, writableBit } from '#plc/validate/checks.ts'
import { ALL, type InstructionRow, rule, SIEMENS } from './definition.ts'
import { countOf, writtenBit } from './params.ts'

const flipFlop = (
  name: string,
  description: string,
  [setPin, resetPin]: [set: string, reset: string],
  source: InstructionRow['source'],
): InstructionRow => ({
  dialects: SIEMENS,
  displayName: name,
  category: 'coil',
  group: '位操作',
  description,
  mnemonic: name,
  pins: [resetPin],
  primary: 'bit',
  params: [writtenBit('bit', 'BIT')],
  defaults: ({ nextRef }) => ({ bit: nextRef('M') }),
  picture: () => ({
    shape: 'timerCounter',
    rows: [[setPin, '', 'BIT', 'bit'], [resetPin]],
    footers: [name === 'SR' ? 'SET' : 'RESET', 'OUT'],
    footerColor: '#2563eb',
    accentColor: '#2563eb',
    branchLaneCount: 1,
  }),
  drawing: { siemens: name === 'SR' ? SET_FIRST : RESET_FIRST },
  rules: [rule(SIEMENS, writableBit('bit'))],
  source,
})

export const COILS = {
  coil: {
    dialects: ALL,
    displayName: 'COIL',
    category: 'coil',
    group: '输出线圈',
    description: '线圈输出',
    mnemonic: 'COIL',
    primary: 'target',
    params: [writtenBit('target', 'Y')],
    defaults: ({ dialect, nextRef }) => ({ op: 'out', target: nextRef(dialectAddressProfile(dialect).output) }),
    picture: () => ({ rows: [['', 'target']] }),
    drawing: { fx: FX_COIL, siemens: SIEMENS_COIL, 'inovance-h': INOVANCE_COIL },
    rules: [rule(ALL, coil)],
    source: coilForms,
  },
  coilRange: {
    dialects: SIEMENS,
    notOffered: true,
    displayName: 'SR',
    category: 'coil',
    group: '位操作',
    description: '批量置位/复位',
    mnemonic: 'SR',
    primary: 'start',
    params: [writtenBit('start', 'BIT', { span: 'length' }), countOf('length', 'N', 1, 255)],
    defaults: ({ dialect, nextRef }) => ({
      op: 'set',
      start: nextRef(dialectAddressProfile(dialect).output),
      length: 1,
    }),
    picture: ({ op = 'set', length = 1 }) => ({
      rows: [length > 1 ? ['BIT', 'start', 'N', 'length'] : ['BIT', 'start']],
      footers: [op.toUpperCase(), 'RANGE'],
    }),
    drawing: { siemens: COIL_RANGE },
    rules: [rule(ALL, coilRange)],
    source: coilRangeForms,
  },
  sr: flipFlop('SR', '置位优先', ['S1', 'R'], setDominantForms),
  rs: flipFlop('RS', '复位优先', ['S', 'R1'], resetDominantForms),
} satisfies Record<string, InstructionRow>
