/*
 * Builds the rows that shift or rotate words, blocks of words and bit registers. One factory
 * covers each shape of operands: source to target, a single word in place, a block of words, and a
 * bit register fed from an input. Limits on the bit count are given to the parameter and to the
 * rule together. The captions derive the direction from the instruction's name, so a new name for
 * a left shift must also be added to that pattern. Targets and word forms come from the math and
 * move rows, which keeps the data types alike.
 */
import { dialectAddressProfile } from '#plc/dialects.ts'
import { shiftRegisterForms } from '#plc/export/statement-forms.ts'
import {
  all,
  typedTarget as checkedTarget,
  numeric,
  shiftBits,
  shiftRegister,
  wordBlockShift,
  wordOperand,
} from '#plc/validate/checks.ts'
import {
  ALL,
  type ByDialect,
  constant,
  FX,
  FX_FAMILY,
  type InstructionRow,
  rule,
  SIEMENS,
  SIEMENS_INOVANCE,
} from './definition.ts'
import { RESULT, typedTarget } from './math.ts'
import { wordForms } from './moves.ts'
import { countOf, operand, readBit, readWord, writtenBit, writtenWord } from './params.ts'

/** The caption that tells the direction: all shifts to the left have an L in their name. */
const direction = (type: string) => (/^(shl|s?rol|sft|sfl|wsfl)$/i.test(type) ? 'LEFT' : 'RIGHT')

/**
 * Three names play different parts: type gives the title and the caption, mnemonic may vary by
 * dialect, and typedName makes the sized forms. SROL, for example, is displayed as SROL but has
 * the mnemonic ROL and the word form ROL_W.
 */
const wordShift = (
  type: string,
  dialects: InstructionRow['dialects'],
  description: string,
  mnemonic: ByDialect<string>,
  typedName: string,
  source: InstructionRow['source'],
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
    operand('source', 'S', { dataType: 'own' }),
    countOf('bits', 'N', 0, 31),
    writtenWord('target', 'D', { dataType: 'own' }),
  ],
  // The type word is also the default of wordForms, so Siemens, which stores it, and the other
  // dialects, which don't, resolve to the same type.
  defaults: (context) => ({ source: constant(0), bits: 1, ...typedTarget('word', context) }),
  // Siemens gets a symbol and no caption. Elsewhere shl gives SHIFT and LEFT, while shr misses the
  // pattern and falls through to RIGHT.
  picture: (_, dialect) => ({
    rows: [
      ['S', 'source', 'N', 'bits'],
      ['D', 'target'],
    ],
    inline: ['source', 'bits', 'target'],
    ...(dialect === 'siemens'
      ? { footers: ['', ''], symbolKind: 'siemensShift' }
      : { footers: ['SHIFT', direction(type)] }),
  }),
  rules: [
    rule(dialects, all(numeric('source'), checkedTarget(wordForms(typedName), 'required', 'source'), shiftBits(31))),
  ],
  source,
})

/**
 * The word is shifted where it stands, so the target is the only device. fxDouble does double
 * duty: besides marking a 32-bit form it selects the ROTATE caption, so passing it for a plain
 * shift would mislabel the box. maxBits bounds both the parameter and the rule.
 */
const inPlace = (
  name: string,
  description: string,
  maxBits: 16 | 31,
  structuredText: string,
  fxDouble?: true,
): InstructionRow => ({
  dialects: FX,
  displayName: name,
  category: 'shift',
  group: '移位',
  description,
  mnemonic: name,
  fxDouble,
  primary: 'target',
  params: [RESULT, countOf('bits', 'N', 0, maxBits)],
  defaults: ({ nextWordRef }) => ({ target: nextWordRef(), bits: 1 }),
  picture: () => ({
    rows: [['D', 'target', 'N', 'bits']],
    inline: ['target', 'bits'],
    ...(fxDouble
      ? { doubleTitle: 'family', footers: ['ROTATE', direction(name)] }
      : { footers: ['SHIFT', direction(name)], footerColor: '#0f766e' }),
  }),
  rules: [rule(FX, all(wordOperand('target', 'required'), shiftBits(maxBits)))],
  source: { structuredText },
})

/**
 * Each span names another field: the source is as long as shiftWords, the target as long as
 * length. Renaming either count means changing the spans, the picture and the template too.
 */
const blockShift = (name: string, description: string): InstructionRow => ({
  dialects: FX,
  displayName: name,
  category: 'shift',
  group: '移位',
  description,
  mnemonic: name,
  primary: 'target',
  params: [
    readWord('source', 'S', { span: 'shiftWords' }),
    writtenWord('target', 'D', { span: 'length' }),
    countOf('length', 'n1', 1, 512),
    countOf('shiftWords', 'n2', 1, 512),
  ],
  // With these values one source word goes with a target block of four words.
  defaults: ({ nextWordRef }) => ({ source: nextWordRef(), target: nextWordRef(), length: 4, shiftWords: 1 }),
  picture: () => ({
    rows: [
      ['S', 'source', 'D', 'target'],
      ['n1', 'length', 'n2', 'shiftWords'],
    ],
    inline: ['source', 'target', 'length', 'shiftWords'],
    footers: ['WORD', direction(name)],
    footerColor: '#0f766e',
  }),
  rules: [rule(FX, wordBlockShift)],
  source: { structuredText: `${name}({power}, {source}, {length}, {shiftWords}, {target});` },
})

/**
 * Neither count has an upper limit in its parameter, only a minimum of 1. The primary field is
 * start, the first bit of the register.
 */
const bitShift = (
  type: string,
  dialects: InstructionRow['dialects'],
  description: string,
  mnemonic: ByDialect<string>,
  source: InstructionRow['source'],
): InstructionRow => ({
  dialects,
  displayName: type.toUpperCase(),
  category: 'shift',
  group: '移位',
  description,
  mnemonic,
  primary: 'start',
  params: [
    writtenBit('start', 'ST', { span: 'length' }),
    readBit('input', 'IN', { span: 'shiftCount' }),
    countOf('length', 'N1', 1),
    countOf('shiftCount', 'N2', 1),
  ],
  defaults: ({ dialect, nextRef }) => {
    const { marker } = dialectAddressProfile(dialect)
    // The input first: the register grows upward from its start and must not reach it.
    const input = nextRef(marker)
    // Siemens leaves shiftCount out, and its box below has no field for it; the others begin by
    // shifting one bit.
    return { start: nextRef(marker), input, length: 4, ...(dialect !== 'siemens' && { shiftCount: 1 }) }
  },
  // The direction pattern is anchored at both ends: sft matches and gives LEFT, but sftr doesn't
  // and gives RIGHT. Without the end anchor both would read LEFT.
  picture: (_, dialect) =>
    dialect === 'siemens'
      ? {
          rows: [
            ['DATA', 'input'],
            ['S_BIT', 'start'],
            ['N', 'length'],
          ],
          footers: ['', ''],
          symbolKind: 'siemensShrb',
        }
      : {
          rows: [
            ['ST', 'start', 'IN', 'input'],
            ['N1', 'length', 'N2', 'shiftCount'],
          ],
          inline: ['input', 'start', 'length', 'shiftCount'],
          footers: ['SHIFT', direction(type)],
        },
  rules: [rule(dialects, shiftRegister)],
  source,
})

/** Siemens shifts and rotates in place, the Structured Text functions give the result. */
const shiftForms = (statement: string, call?: string): InstructionRow['source'] => ({
  structuredText: call && `{target:U} := ${call}({source:U}, {bits});`,
  statementList: ['MOV{size} {source}, {target}', `${statement}{size} {target}, {bits}`],
})
/**
 * The target appears on both sides because the function returns the rotated value and changes
 * nothing by itself.
 */
const rotation = (call: string) => `{target:U} := ${call}({target:U}, {bits});`
/**
 * Written as a call with the power flow as its first argument, so the target is passed in and
 * nothing is assigned.
 */
const carryShift = (call: string) => `${call}({power}, {bits}, {target});`

/**
 * The fx entry is needed even though the row isn't offered for that dialect: mnemonicOf falls back
 * to it when it doesn't know the dialect.
 */
const SHIFT_LEFT = { fx: 'SFTL', siemens: 'SHL', 'inovance-h': 'SFTL' }
const SHIFT_RIGHT = { fx: 'SFTR', siemens: 'SHR', 'inovance-h': 'SFTR' }
/**
 * Differs from SHIFT_LEFT only for Siemens. On the other dialects a word shift and a bit register
 * share the mnemonic SFTL, so the mnemonic alone doesn't tell them apart.
 */
const SHIFT_REGISTER = { fx: 'SFTL', siemens: 'SHRB', 'inovance-h': 'SFTL' }

/**
 * SROL and SROR pass no function name to shiftForms, so their structuredText is undefined and only
 * the statement list remains, which is enough for rows that exist on Siemens alone. SHL yields
 * both: a call of SHL, and a move followed by SL{size}.
 */
export const SHIFTS = {
  shl: wordShift('shl', SIEMENS_INOVANCE, '位左移', SHIFT_LEFT, 'SHL', shiftForms('SL', 'SHL')),
  shr: wordShift('shr', SIEMENS_INOVANCE, '位右移', SHIFT_RIGHT, 'SHR', shiftForms('SR', 'SHR')),
  srol: wordShift('srol', SIEMENS, '循环左移', 'ROL', 'ROL', shiftForms('RL')),
  sror: wordShift('sror', SIEMENS, '循环右移', 'ROR', 'ROR', shiftForms('RR')),
  rol: inPlace('ROL', '循环左移', 31, rotation('ROL'), true),
  ror: inPlace('ROR', '循环右移', 31, rotation('ROR'), true),
  sfl: inPlace('SFL', '16位左移(带进位)', 16, carryShift('SFL')),
  sfr: inPlace('SFR', '16位右移(带进位)', 16, carryShift('SFR')),
  wsfl: blockShift('WSFL', '字左移'),
  wsfr: blockShift('WSFR', '字右移'),
  sft: bitShift('sft', ALL, '位左移寄存器', SHIFT_REGISTER, shiftRegisterForms('SFTL')),
  sftr: bitShift('sftr', FX_FAMILY, '位右移寄存器', 'SFTR', shiftRegisterForms('SFTR')),
} satisfies Record<string, InstructionRow>
