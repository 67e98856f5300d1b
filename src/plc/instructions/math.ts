/*
 * Builds the instruction rows for arithmetic, word logic, number conversion and counting up or
 * down by one. Factory functions fill in what related rows share, and those that take an options
 * object spread it last, so an option replaces a whole property and is not merged into it. The
 * same names and types feed both a row's data and its rules, which keeps what is displayed,
 * exported and checked in step. The defaults and picture functions inside a row get the dialect
 * when they are called, while rules and source templates are fixed when the module loads. The
 * shift instructions borrow the result parameter and the target default from here.
 */
import { DATA_TYPES } from '#plc/data-types.ts'
import { arithmeticForms, divideForms, multiplyForms } from '#plc/export/statement-forms.ts'
import type { DataType, LadderAction } from '#plc/types.ts'
import { all, typedTarget as checkedTarget, divisor, numeric, wordOperand } from '#plc/validate/checks.ts'
import {
  ALL,
  constant,
  type DefaultContext,
  FX_FAMILY,
  INOVANCE,
  type InstructionRow,
  type InstructionRule,
  type ParamSpec,
  rule,
  type TypedForms,
} from './definition.ts'
import { operand, writtenWord } from './params.ts'
import type { Picture } from './picture.ts'

/**
 * It carries no data type of its own, so it suits rows without typed forms. The same object sits
 * in several rows, so changing it in place would change them all.
 */
export const RESULT = writtenWord('target', 'D')

/** The target of a new instruction: Siemens programs begin at the data type's first address. */
export const typedTarget = (dataType: DataType, { dialect, nextWordRef }: DefaultContext): Partial<LadderAction> =>
  dialect === 'siemens' ? { dataType, target: `${DATA_TYPES[dataType].defaultArea}0` } : { target: nextWordRef() }

/**
 * With ADD this gives ADD_I, ADD_DI and ADD_R. A row calls it once for its typed forms and once
 * for its target rule, so both accept the same types.
 */
const arithmeticTypes = (name: string): TypedForms => ({
  allowed: ['int', 'dint', 'real'],
  default: 'int',
  mnemonics: { int: `${name}_I`, dint: `${name}_DI`, real: `${name}_R` },
})

const operands = numeric('left', 'right')
const suggestedTarget = wordOperand('target', 'suggest')

/**
 * Each row reads as label, field, label, field. The second row stops after its left half because
 * the target has no partner.
 */
const OPERAND_ROWS: Picture['rows'] = [
  ['S1', 'left', 'S2', 'right'],
  ['D', 'target'],
]
/**
 * The order counts: these are the fields of the one-line form from left to right, operands before
 * the result.
 */
const OPERAND_INLINE: Picture['inline'] = ['left', 'right', 'target']

/**
 * The empty footers matter where a box already has texts: spread last, they replace them, as with
 * the ACC footer of INC and DEC.
 */
const siemensBox = (symbolKind: Picture['symbolKind']) => ({ footers: ['', ''], symbolKind }) as const

/** Four of them exist everywhere and know data types and a 32-bit form. */
const arithmetic = (
  name: string,
  description: string,
  source: InstructionRow['source'],
  options: Partial<InstructionRow> = {},
): InstructionRow => ({
  dialects: ALL,
  displayName: name,
  category: 'math',
  group: '算术运算',
  description,
  mnemonic: name,
  typed: arithmeticTypes(name),
  primary: 'target',
  params: [
    operand('left', 'S1', { dataType: 'own' }),
    operand('right', 'S2', { dataType: 'own' }),
    writtenWord('target', 'D', { dataType: 'own' }),
  ],
  // Siemens gets dataType int and the first address of that type's area, other dialects only the
  // next word reference. Without a dataType the row still resolves to int, because that is the
  // default of its typed forms.
  defaults: (context) => ({ left: constant(0), right: constant(0), ...typedTarget('int', context) }),
  // For a dialect other than Siemens the last spread is of false, which adds nothing, so the box
  // has neither footers nor a symbolKind.
  picture: (_, dialect) => ({
    rows: OPERAND_ROWS,
    inline: OPERAND_INLINE,
    doubleTitle: 'fx',
    ...(dialect === 'siemens' && siemensBox('siemensArithmetic')),
  }),
  rules: [rule(ALL, all(operands, checkedTarget(arithmeticTypes(name), 'suggest', 'left', 'right')))],
  source,
  ...options,
})
/** The FX product fills two words; so do quotient and remainder, each with its own. */
const wideResult = (more: Partial<ParamSpec>): Partial<InstructionRow> => ({
  params: [
    operand('left', 'S1', { dataType: 'own' }),
    operand('right', 'S2', { dataType: 'own' }),
    writtenWord('target', 'D', { dataType: 'own', ...more }),
  ],
})
/**
 * The explicit undefined is needed: spread over a row from arithmetic, it wipes out the typed
 * forms, and dataTypeOf then answers word. The parameters therefore drop the own data type, and
 * the rules are replaced so that they name the same dialects as the row.
 */
const inovanceOnly: Partial<InstructionRow> = {
  dialects: INOVANCE,
  typed: undefined,
  params: [operand('left', 'S1'), operand('right', 'S2'), RESULT],
  rules: [rule(INOVANCE, all(operands, suggestedTarget))],
}

const boxOnly: Partial<InstructionRow> = {
  ...inovanceOnly,
  notOffered: true,
  // Replaces the arithmetic picture entirely, so the box loses its one-line fields and its 32-bit
  // title along with the Siemens symbol.
  picture: () => ({ rows: OPERAND_ROWS }),
}

/**
 * The 32-bit name is passed in because it can't be had by putting a D in front: WAND pairs with
 * DAND, which gives the template {WAND|DAND}(...).
 */
const wordLogic = (name: string, description: string, doubleName: string): InstructionRow => ({
  dialects: FX_FAMILY,
  displayName: name,
  category: 'logic',
  group: '逻辑运算',
  description,
  mnemonic: name,
  fxDouble: true,
  primary: 'target',
  params: [operand('left', 'S1', { fxBitGroup: true }), operand('right', 'S2', { fxBitGroup: true }), RESULT],
  defaults: ({ nextWordRef }) => ({ left: constant(0), right: constant(0), target: nextWordRef() }),
  picture: () => ({
    rows: OPERAND_ROWS,
    inline: OPERAND_INLINE,
    inovanceStyle: true,
    doubleTitle: 'family',
    footers: ['IN', 'OUT'],
    footerColor: '#0f766e',
  }),
  rules: [rule(FX_FAMILY, all(operands, suggestedTarget))],
  source: { structuredText: `{${name}|${doubleName}}({power}, {left}, {right}, {target});` },
})

/**
 * The default options apply only when the caller passes none. NEG passes none and gets fxDouble;
 * ABS passes its own dialects and so has no fxDouble unless it asks for it.
 */
const unary = (
  name: string,
  group: string,
  description: string,
  structuredText: string,
  options: Partial<InstructionRow> = { fxDouble: true },
): InstructionRow => ({
  dialects: FX_FAMILY,
  displayName: name,
  category: 'math',
  group,
  description,
  mnemonic: name,
  primary: 'target',
  params: [operand('source', 'S'), RESULT],
  defaults: ({ nextWordRef }) => ({ source: constant(0), target: nextWordRef() }),
  picture: () => ({
    rows: [['S', 'source', 'D', 'target']],
    inline: ['source', 'target'],
    doubleTitle: 'fx',
    footers: ['VALUE', 'RESULT'],
  }),
  rules: [rule(options.dialects ?? FX_FAMILY, all(numeric('source'), suggestedTarget))],
  source: { structuredText },
  ...options,
})

/**
 * Here int ends in _W and dint in _DW, unlike the _I and _DI of the arithmetic forms, so the two
 * helpers can't stand in for each other.
 */
const stepTypes = (name: string): TypedForms => ({
  allowed: ['byte', 'int', 'dint'],
  default: 'int',
  mnemonics: { byte: `${name}_B`, int: `${name}_W`, dint: `${name}_DW` },
})

/**
 * The target is operand and result at once, hence the single parameter. The sign ends up both in
 * the statement and in the footer: a minus gives {target} - 1 and the caption -1.
 */
const step = (name: string, description: string, sign: '+' | '-'): InstructionRow => ({
  dialects: ALL,
  displayName: name,
  category: 'math',
  group: '算术运算',
  description,
  mnemonic: name,
  typed: stepTypes(name),
  fxDouble: true,
  primary: 'target',
  params: [writtenWord('target', 'D', { dataType: 'own' })],
  defaults: (context) => typedTarget('int', context),
  // The Siemens part has to come last, since it overwrites the footers set just above it.
  picture: (_, dialect) => ({
    rows: [['D', 'target']],
    inline: ['target'],
    doubleTitle: 'fx',
    footers: ['ACC', `${sign}1`],
    ...(dialect === 'siemens' && siemensBox('siemensMove')),
  }),
  rules: [rule(ALL, checkedTarget(stepTypes(name), 'suggest'))],
  source: { structuredText: `{target} := {target} ${sign} 1;`, statementList: `${name}{size} {target}` },
})

/** Dividing by zero is seen only where the divisor is a constant. */
const withDivisor = (rules: readonly InstructionRule[]) =>
  rules.map(({ dialects, validate }) => rule(dialects, all(validate, divisor)))

/**
 * Kept in a constant because the finished rules are wrapped once more below. The span differs by
 * dialect: 2 on fx, 1 on siemens and inovance-h.
 */
const divide = arithmetic('DIV', '除法运算', divideForms, wideResult({ span: { fx: 2, siemens: 1, 'inovance-h': 1 } }))
/**
 * The divisor check added below keeps the dialects of each rule, so the one for MOD still covers
 * Inovance only.
 */
const modulo = arithmetic('MOD', '取模运算', { structuredText: '{target} := {left} MOD {right};' }, inovanceOnly)

/**
 * The satisfies clause checks every row yet keeps the exact keys, so a misspelt key is a type
 * error for whoever reads MATH. DIV and MOD copy their finished row and swap only the rules.
 */
export const MATH = {
  bcd: unary('BCD', '数据转换', 'BCD转换', '{BCD|DBCD}({power}, {source}, {target});'),
  bin: unary('BIN', '数据转换', 'BIN转换', '{BIN|DBIN}({power}, {source}, {target});'),
  wand: wordLogic('WAND', '字逻辑与', 'DAND'),
  wor: wordLogic('WOR', '字逻辑或', 'DOR'),
  wxor: wordLogic('WXOR', '字逻辑异或', 'DXOR'),
  swap: {
    dialects: FX_FAMILY,
    displayName: 'SWAP',
    category: 'data',
    group: '数据处理',
    description: '高低字节互换',
    mnemonic: 'SWAP',
    fxDouble: true,
    primary: 'target',
    params: [RESULT],
    defaults: ({ nextWordRef }) => ({ target: nextWordRef() }),
    picture: () => ({
      rows: [['D', 'target']],
      inline: ['target'],
      inovanceStyle: true,
      doubleTitle: 'family',
      footers: ['BYTE', 'SWAP'],
      footerColor: '#0f766e',
    }),
    rules: [rule(FX_FAMILY, suggestedTarget)],
    source: { structuredText: '{SWAP|DSWAP}({power}, {target});' },
  },
  add: arithmetic('ADD', '加法运算', arithmeticForms('+'), { fxDouble: true }),
  sub: arithmetic('SUB', '减法运算', arithmeticForms('-'), { fxDouble: true }),
  mul: arithmetic('MUL', '乘法运算', multiplyForms, wideResult({ fxLong: true })),
  div: { ...divide, rules: withDivisor(divide.rules) },
  mod: { ...modulo, rules: withDivisor(modulo.rules) },
  inc: step('INC', '自增', '+'),
  dec: step('DEC', '自减', '-'),
  min: arithmetic('MIN', '取最小值', { structuredText: '{target} := MIN({left}, {right});' }, boxOnly),
  max: arithmetic('MAX', '取最大值', { structuredText: '{target} := MAX({left}, {right});' }, boxOnly),
  abs: unary('ABS', '算术运算', '取绝对值', '{target} := ABS({source});', { dialects: INOVANCE, notOffered: true }),
  neg: unary('NEG', '算术运算', '取反（求补）', '{target} := 0 - {source};'),
} satisfies Record<string, InstructionRow>
