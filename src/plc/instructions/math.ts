import { DATA_TYPES } from '#plc/data-types.ts'
import type { DataType, LadderAction } from '#plc/types.ts'
import {
  ALL,
  constant,
  type DefaultContext,
  FX_FAMILY,
  INOVANCE,
  type InstructionRow,
  type ParamSpec,
  type TypedForms,
} from './definition.ts'

const operand = (key: ParamSpec['key'], label: string): ParamSpec => ({
  key,
  label,
  kind: 'numericOperand',
  areaKind: 'all',
  role: 'read',
})
export const wordTarget: ParamSpec = { key: 'target', label: 'D', kind: 'deviceRef', areaKind: 'word', role: 'write' }

/** The target of a new instruction: Siemens programs begin at the data type's first address. */
export const typedTarget = (dataType: DataType, { dialect, nextWordRef }: DefaultContext): Partial<LadderAction> =>
  dialect === 'siemens' ? { dataType, target: `${DATA_TYPES[dataType].defaultArea}0` } : { target: nextWordRef() }

const arithmeticForms = (name: string): TypedForms => ({
  allowed: ['int', 'dint', 'real'],
  default: 'int',
  mnemonics: { int: `${name}_I`, dint: `${name}_DI`, real: `${name}_R` },
})

/** Four of them exist everywhere and know data types and a 32-bit form. */
const arithmetic = (name: string, description: string, options: Partial<InstructionRow> = {}): InstructionRow => ({
  dialects: ALL,
  displayName: name,
  category: 'math',
  group: '算术运算',
  description,
  mnemonic: name,
  typed: arithmeticForms(name),
  primary: 'target',
  params: [
    { ...operand('left', 'S1'), dataType: 'own' },
    { ...operand('right', 'S2'), dataType: 'own' },
    { ...wordTarget, dataType: 'own' },
  ],
  defaults: (context) => ({ left: constant(0), right: constant(0), ...typedTarget('int', context) }),
  ...options,
})
/** The FX product, and quotient and remainder, fill two words. */
const wideResult: Partial<InstructionRow> = {
  params: [
    { ...operand('left', 'S1'), dataType: 'own' },
    { ...operand('right', 'S2'), dataType: 'own' },
    { ...wordTarget, dataType: 'own', span: { fx: 2, siemens: 1, 'inovance-h': 1 } },
  ],
}
const inovanceOnly: Partial<InstructionRow> = {
  dialects: INOVANCE,
  typed: undefined,
  params: [operand('left', 'S1'), operand('right', 'S2'), wordTarget],
}

const wordLogic = (name: string, description: string): InstructionRow => ({
  dialects: FX_FAMILY,
  displayName: name,
  category: 'logic',
  group: '逻辑运算',
  description,
  mnemonic: name,
  fxDouble: true,
  primary: 'target',
  params: [{ ...operand('left', 'S1'), fxBitGroup: true }, { ...operand('right', 'S2'), fxBitGroup: true }, wordTarget],
  defaults: ({ nextWordRef }) => ({ left: constant(0), right: constant(0), target: nextWordRef() }),
})

const unary = (
  name: string,
  group: string,
  description: string,
  options: Partial<InstructionRow> = { fxDouble: true },
): InstructionRow => ({
  dialects: FX_FAMILY,
  displayName: name,
  category: 'math',
  group,
  description,
  mnemonic: name,
  primary: 'target',
  params: [operand('source', 'S'), wordTarget],
  defaults: ({ nextWordRef }) => ({ source: constant(0), target: nextWordRef() }),
  ...options,
})

const step = (name: string, description: string): InstructionRow => ({
  dialects: ALL,
  displayName: name,
  category: 'math',
  group: '算术运算',
  description,
  mnemonic: name,
  typed: {
    allowed: ['byte', 'int', 'dint'],
    default: 'int',
    mnemonics: { byte: `${name}_B`, int: `${name}_W`, dint: `${name}_DW` },
  },
  fxDouble: true,
  primary: 'target',
  params: [{ ...wordTarget, dataType: 'own' }],
  defaults: (context) => typedTarget('int', context),
})

export const MATH = {
  add: arithmetic('ADD', '加法运算', { fxDouble: true }),
  sub: arithmetic('SUB', '减法运算', { fxDouble: true }),
  mul: arithmetic('MUL', '乘法运算', wideResult),
  div: arithmetic('DIV', '除法运算', wideResult),
  mod: arithmetic('MOD', '取模运算', inovanceOnly),
  min: arithmetic('MIN', '取最小值', inovanceOnly),
  max: arithmetic('MAX', '取最大值', inovanceOnly),
  wand: wordLogic('WAND', '字逻辑与'),
  wor: wordLogic('WOR', '字逻辑或'),
  wxor: wordLogic('WXOR', '字逻辑异或'),
  abs: unary('ABS', '算术运算', '取绝对值', { dialects: INOVANCE }),
  neg: unary('NEG', '算术运算', '取反（求补）'),
  bcd: unary('BCD', '数据转换', 'BCD转换'),
  bin: unary('BIN', '数据转换', 'BIN转换'),
  inc: step('INC', '自增'),
  dec: step('DEC', '自减'),
  swap: {
    dialects: FX_FAMILY,
    displayName: 'SWAP',
    category: 'data',
    group: '数据处理',
    description: '高低字节互换',
    mnemonic: 'SWAP',
    fxDouble: true,
    primary: 'target',
    params: [wordTarget],
    defaults: ({ nextWordRef }) => ({ target: nextWordRef() }),
  },
} satisfies Record<string, InstructionRow>
