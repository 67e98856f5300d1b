import { dialectAddressProfile } from '#plc/dialects.ts'
import {
  ALL,
  type ByDialect,
  constant,
  FX,
  FX_FAMILY,
  INOVANCE,
  type InstructionRow,
  type ParamSpec,
  SIEMENS,
} from './definition.ts'
import { typedTarget, wordTarget } from './math.ts'
import { wordForms } from './moves.ts'

const bits = (max: number): ParamSpec => ({ key: 'bits', label: 'N', kind: 'bitCount', min: 0, max })

const wordShift = (
  type: string,
  dialects: InstructionRow['dialects'],
  description: string,
  mnemonic: ByDialect<string>,
  typedName: string,
): InstructionRow => ({
  dialects,
  displayName: type.toUpperCase(),
  category: 'shift',
  group: '移位',
  description,
  mnemonic,
  typed: wordForms(typedName),
  primary: 'target',
  params: [
    { key: 'source', label: 'S', kind: 'numericOperand', areaKind: 'all', role: 'read', dataType: 'own' },
    bits(31),
    { ...wordTarget, dataType: 'own' },
  ],
  defaults: (context) => ({ source: constant(0), bits: 1, ...typedTarget('word', context) }),
})

const inPlace = (name: string, description: string, maxBits: number, fxDouble?: true): InstructionRow => ({
  dialects: FX,
  displayName: name,
  category: 'shift',
  group: '移位',
  description,
  mnemonic: name,
  fxDouble,
  primary: 'target',
  params: [wordTarget, bits(maxBits)],
  defaults: ({ nextWordRef }) => ({ target: nextWordRef(), bits: 1 }),
})

const blockShift = (name: string, description: string): InstructionRow => ({
  dialects: FX,
  displayName: name,
  category: 'shift',
  group: '移位',
  description,
  mnemonic: name,
  primary: 'target',
  params: [
    { key: 'source', label: 'S', kind: 'deviceRef', areaKind: 'word', role: 'read', span: 'shiftWords' },
    { ...wordTarget, span: 'length' },
    { key: 'length', label: 'n1', kind: 'bitCount', min: 1, max: 512 },
    { key: 'shiftWords', label: 'n2', kind: 'bitCount', min: 1, max: 512 },
  ],
  defaults: ({ nextWordRef }) => ({ source: nextWordRef(), target: nextWordRef(), length: 4, shiftWords: 1 }),
})

const bitShift = (
  type: string,
  dialects: InstructionRow['dialects'],
  description: string,
  mnemonic: ByDialect<string>,
): InstructionRow => ({
  dialects,
  displayName: type.toUpperCase(),
  category: 'shift',
  group: '移位',
  description,
  mnemonic,
  primary: 'start',
  params: [
    { key: 'start', label: 'ST', kind: 'deviceRef', areaKind: 'bit', role: 'write', span: 'length' },
    { key: 'input', label: 'IN', kind: 'deviceRef', areaKind: 'bit', role: 'read', span: 'shiftCount' },
    { key: 'length', label: 'N1', kind: 'bitCount', min: 1 },
  ],
  defaults: ({ dialect, nextRef }) => {
    const { marker } = dialectAddressProfile(dialect)
    // The input first: the register grows upward from its start and must not reach it.
    const input = nextRef(marker)
    return { start: nextRef(marker), input, length: 4, ...(dialect !== 'siemens' && { shiftCount: 1 }) }
  },
})

const SIEMENS_INOVANCE = [...SIEMENS, ...INOVANCE]

export const SHIFTS = {
  shl: wordShift('shl', SIEMENS_INOVANCE, '位左移', { fx: 'SFTL', siemens: 'SHL', 'inovance-h': 'SFTL' }, 'SHL'),
  shr: wordShift('shr', SIEMENS_INOVANCE, '位右移', { fx: 'SFTR', siemens: 'SHR', 'inovance-h': 'SFTR' }, 'SHR'),
  srol: wordShift('srol', SIEMENS, '循环左移', 'ROL', 'ROL'),
  sror: wordShift('sror', SIEMENS, '循环右移', 'ROR', 'ROR'),
  rol: inPlace('ROL', '循环左移', 31, true),
  ror: inPlace('ROR', '循环右移', 31, true),
  sfl: inPlace('SFL', '16位左移(带进位)', 16),
  sfr: inPlace('SFR', '16位右移(带进位)', 16),
  wsfl: blockShift('WSFL', '字左移'),
  wsfr: blockShift('WSFR', '字右移'),
  sft: bitShift('sft', ALL, '位左移寄存器', { fx: 'SFTL', siemens: 'SHRB', 'inovance-h': 'SFTL' }),
  sftr: bitShift('sftr', FX_FAMILY, '位右移寄存器', 'SFTR'),
} satisfies Record<string, InstructionRow>
