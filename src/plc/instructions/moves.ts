/*
 * Builds the rows that copy, invert, fill, exchange and convert values. Rows for the FX family
 * draw their box through one helper and export Structured Text calls, while Siemens-only rows
 * export statement lists, often a move followed by an instruction that works on the target. MOV
 * serves both sides and switches by dialect inside its defaults and picture. Block instructions
 * tie the length of their operands to the count field through span, so the field name there must
 * match the count parameter. The word forms defined here are also used by the shift instructions.
 */
import type { DataType } from '#plc/types.ts'
import {
  all,
  blockMove,
  conversion as converted,
  fillMove,
  move,
  siemensBlockMove,
  wordOperand,
} from '#plc/validate/checks.ts'
import {
  ALL,
  constant,
  FX_FAMILY,
  type InstructionRow,
  type ParamSpec,
  rule,
  SIEMENS,
  type TypedForms,
} from './definition.ts'
import { operand, readWord, wordValue, writtenWord } from './params.ts'
import type { Picture } from './picture.ts'

/** byte, word and double word, the way most Siemens mnemonics end. */
export const wordForms = (name: string): TypedForms => ({
  allowed: ['byte', 'word', 'dword'],
  default: 'word',
  mnemonics: { byte: `${name}_B`, word: `${name}_W`, dword: `${name}_DW` },
})

/**
 * A function because the label varies between D and OUT. Its kind is movTarget, not the deviceRef
 * that writtenWord gives. Rows with typed forms spread the result and add the own data type; CML
 * takes it as it is.
 */
const moveTarget = (label: string): ParamSpec => ({
  key: 'target',
  label,
  kind: 'movTarget',
  areaKind: 'word',
  role: 'write',
})

/** The BCD conversions of the target work in place. */
const inPlace = (name: string) => ['MOVW {source}, {target}', `${name} {target}`]

const MOVE_COLOUR = '#a16207'
/** Boxes of the FX family, with the fields of their one-line form. */
const fxMove = (
  rows: Picture['rows'],
  inline: Picture['inline'],
  more: Partial<Picture> = { doubleTitle: 'family' },
): Picture => ({ rows, inline, inovanceStyle: true, footers: ['SRC', 'DST'], footerColor: MOVE_COLOUR, ...more })

/**
 * Ignores both of its arguments, which works because the rows that use it directly exist for
 * Siemens alone.
 */
const siemensMove: InstructionRow['picture'] = () => ({
  rows: [['IN', 'source', 'OUT', 'target']],
  footers: ['', ''],
  symbolKind: 'siemensMove',
})

/**
 * The two types go to the parameters and to the rule alike, so they can't drift apart. The target
 * argument is only the default address and has to suit the second type: VD0 for dint, VW0 for int.
 * Without a statement list the export is one line, such as ITD {source}, {target}; the BCD pair
 * passes two lines instead, since its instruction names a single operand.
 */
const conversion = (
  name: string,
  description: string,
  from: DataType,
  to: DataType,
  target: string,
  statementList: string | string[] = `${name} {source}, {target}`,
) =>
  ({
    dialects: SIEMENS,
    displayName: name,
    category: 'convert',
    group: '转换',
    description,
    mnemonic: name,
    primary: 'target',
    params: [operand('source', 'IN', { dataType: from }), writtenWord('target', 'OUT', { dataType: to })],
    // The address is fixed, not taken from the context, so every new conversion of one kind starts
    // at the same target.
    defaults: () => ({ source: constant(0), target }),
    picture: siemensMove,
    rules: [rule(SIEMENS, converted(from, to))],
    source: { statementList },
  }) satisfies InstructionRow

/**
 * Not interchangeable with wordForms: the default is byte, and the double word form ends in _D,
 * not _DW.
 */
const BLOCK_FORMS: TypedForms = {
  allowed: ['byte', 'word', 'dword'],
  default: 'byte',
  mnemonics: { byte: 'BLKMOV_B', word: 'BLKMOV_W', dword: 'BLKMOV_D' },
}

/**
 * Shared by BMOV and FMOV. BLKMOV lays out its own rows because its labels and their places
 * differ.
 */
const BLOCK_ROWS: Picture['rows'] = [
  ['S', 'source', 'D', 'target'],
  ['n', 'count'],
]
/**
 * The one-line form ends with the count, whereas the Structured Text calls of BMOV and FMOV put
 * the count before the target. A change to one order must not be carried over to the other.
 */
const BLOCK_INLINE: Picture['inline'] = ['source', 'target', 'count']

export const MOVES = {
  mov: {
    dialects: ALL,
    displayName: 'MOV',
    category: 'move',
    group: '数据传送',
    description: '数据传送',
    mnemonic: 'MOV',
    typed: wordForms('MOV'),
    fxDouble: true,
    primary: 'target',
    params: [operand('source', 'S', { fxBitGroup: true, dataType: 'own' }), { ...moveTarget('D'), dataType: 'own' }],
    // Only Siemens stores a data type. Elsewhere it is left out, and dataTypeOf falls back to
    // word, the default of these forms.
    defaults: ({ dialect, nextWordRef }) => ({
      ...(dialect === 'siemens' && { dataType: 'word' }),
      source: constant(0),
      target: nextWordRef(),
    }),
    // The FX box comes first and the Siemens part overwrites its SRC and DST footers; swapped,
    // those captions would show on Siemens too.
    picture: (_, dialect) => ({
      ...fxMove([['S', 'source', 'D', 'target']], ['source', 'target']),
      ...(dialect === 'siemens' && { footers: ['', ''], symbolKind: 'siemensMove' }),
    }),
    rules: [rule(ALL, move(wordForms('MOV')))],
    source: { structuredText: '{target} := {source};', statementList: 'MOV{size} {source}, {target}' },
  },
  cml: {
    dialects: FX_FAMILY,
    displayName: 'CML',
    category: 'move',
    group: '数据传送',
    description: '反转传送',
    mnemonic: 'CML',
    fxDouble: true,
    primary: 'target',
    params: [operand('source', 'S', { fxBitGroup: true }), moveTarget('D')],
    // CML has no typed forms, so no data type is set and dataTypeOf answers word. Its rule still
    // needs a set of forms and borrows those of MOV.
    defaults: ({ nextWordRef }) => ({ source: constant(0), target: nextWordRef() }),
    picture: () => fxMove([['S', 'source', 'D', 'target']], ['source', 'target']),
    rules: [rule(FX_FAMILY, move(wordForms('MOV')))],
    source: { structuredText: '{CML|DCML}({power}, {source}, {target});' },
  },
  inv: {
    dialects: SIEMENS,
    displayName: 'INV',
    category: 'logic',
    group: '逻辑运算',
    description: '取反',
    mnemonic: 'INV',
    typed: wordForms('INV'),
    primary: 'target',
    params: [operand('source', 'IN', { dataType: 'own' }), { ...moveTarget('OUT'), dataType: 'own' }],
    // The data type is set without asking for the dialect because the row is for Siemens only. The
    // exported list first moves the source to the target and then inverts the target, so INV
    // itself gets one operand.
    defaults: ({ nextWordRef }) => ({ dataType: 'word', source: constant(0), target: nextWordRef() }),
    picture: siemensMove,
    rules: [rule(SIEMENS, move(wordForms('INV')))],
    source: { statementList: ['MOV{size} {source}, {target}', 'INV{size} {target}'] },
  },
  itd: conversion('ITD', '整数转双整数', 'int', 'dint', 'VD0'),
  dti: conversion('DTI', '双整数转整数', 'dint', 'int', 'VW0'),
  bcdi: conversion('BCDI', 'BCD转整数', 'int', 'int', 'VW0', inPlace('BCDI')),
  ibcd: conversion('IBCD', '整数转BCD', 'int', 'int', 'VW0', inPlace('IBCD')),
  round: conversion('ROUND', '实数四舍五入取整', 'real', 'dint', 'VD0'),
  trunc: conversion('TRUNC', '实数截断取整', 'real', 'dint', 'VD0'),
  blkmov: {
    dialects: SIEMENS,
    displayName: 'BLKMOV',
    category: 'move',
    group: '数据传送',
    description: '块传送',
    mnemonic: 'BLKMOV',
    typed: BLOCK_FORMS,
    primary: 'target',
    params: [
      readWord('source', 'IN', { dataType: 'own', span: 'count' }),
      writtenWord('target', 'OUT', { dataType: 'own', span: 'count' }),
      wordValue('count', 'N'),
    ],
    // The addresses fit the byte default. Starting at VB0, a block can grow to 100 bytes, VB0 to
    // VB99, before it runs into the target at VB100.
    defaults: () => ({ dataType: 'byte', source: 'VB0', target: 'VB100', count: constant(1) }),
    // Three fields need a second row, so this box can't reuse siemensMove and takes the symbol
    // that the word shifts use.
    picture: () => ({
      rows: [
        ['IN', 'source', 'N', 'count'],
        ['OUT', 'target'],
      ],
      footers: ['', ''],
      symbolKind: 'siemensShift',
    }),
    rules: [rule(SIEMENS, siemensBlockMove(BLOCK_FORMS))],
    source: { statementList: 'BM{size} {source}, {target}, {count}' },
  },
  bmov: {
    dialects: FX_FAMILY,
    displayName: 'BMOV',
    category: 'move',
    group: '数据传送',
    description: '成批传送',
    mnemonic: 'BMOV',
    primary: 'target',
    params: [
      readWord('source', 'S', { span: 'count' }),
      writtenWord('target', 'D', { span: 'count' }),
      wordValue('count', 'n'),
    ],
    // The source starts as a device and not as the constant 0, since readWord makes it a device
    // reference.
    defaults: ({ nextWordRef }) => ({ source: nextWordRef(), target: nextWordRef(), count: constant(1) }),
    // The empty object is deliberate: leaving the argument out would bring in the default 32-bit
    // title, and BMOV has no fxDouble.
    picture: () => fxMove(BLOCK_ROWS, BLOCK_INLINE, {}),
    rules: [rule(FX_FAMILY, blockMove)],
    source: { structuredText: 'BMOV({power}, {source}, {count}, {target});' },
  },
  fmov: {
    dialects: FX_FAMILY,
    displayName: 'FMOV',
    category: 'move',
    group: '数据传送',
    description: '多点传送',
    mnemonic: 'FMOV',
    fxDouble: true,
    primary: 'target',
    params: [operand('source', 'S'), writtenWord('target', 'D', { span: 'count' }), wordValue('count', 'n')],
    // Only the target has a span. With a count of 5 it covers five places, while the source
    // remains a single value.
    defaults: ({ nextWordRef }) => ({ source: constant(0), target: nextWordRef(), count: constant(1) }),
    picture: () => fxMove(BLOCK_ROWS, BLOCK_INLINE),
    rules: [rule(FX_FAMILY, fillMove)],
    source: { structuredText: '{FMOV|DFMOV}({power}, {source}, {count}, {target});' },
  },
  xch: {
    dialects: FX_FAMILY,
    displayName: 'XCH',
    category: 'move',
    group: '数据传送',
    description: '交换',
    mnemonic: 'XCH',
    fxDouble: true,
    primary: 'first',
    params: [writtenWord('first', 'D1'), writtenWord('second', 'D2')],
    // Both operands are written, so there is no source or target here, and first serves as the
    // primary field.
    defaults: ({ nextWordRef }) => ({ first: nextWordRef(), second: nextWordRef() }),
    // The last argument replaces the helper's default as a whole, which is why the 32-bit title is
    // repeated beside the new footers.
    picture: () =>
      fxMove([['D1', 'first', 'D2', 'second']], ['first', 'second'], { doubleTitle: 'family', footers: ['EXCH', ''] }),
    rules: [rule(FX_FAMILY, all(wordOperand('first', 'suggest'), wordOperand('second', 'suggest')))],
    source: { structuredText: '{XCH|DXCH}({power}, {first}, {second});' },
  },
} satisfies Record<string, InstructionRow>
