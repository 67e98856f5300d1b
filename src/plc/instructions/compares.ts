import { dialectAddressProfile } from '#plc/dialects.ts'
import { all, numeric, resultBits } from '#plc/validate/checks.ts'
import { constant, FX_FAMILY, type InstructionRow, rule } from './definition.ts'
import { operand, writtenBit } from './params.ts'

/** Greater, equal and less (or below, inside and above) stand in three bits. */
const FLAGS = writtenBit('target', 'D', { span: 3 })
const IN_BITS = { fxBitGroup: true } as const

const compareBox = (text: string, xOffset: number) =>
  ({
    shape: 'compare',
    inovanceStyle: true,
    doubleTitle: 'fx',
    compareResult: { text, xOffset, fontSize: 9 },
  }) as const

export const COMPARES = {
  cmp: {
    dialects: FX_FAMILY,
    displayName: 'CMP',
    category: 'compare',
    group: '比较输出',
    description: '比较输出',
    mnemonic: 'CMP',
    typed: { allowed: ['byte', 'int', 'dint'], default: 'int' },
    fxDouble: true,
    primary: 'target',
    params: [
      operand('left', 'S1', { ...IN_BITS, dataType: 'own' }),
      operand('right', 'S2', { ...IN_BITS, dataType: 'own' }),
      FLAGS,
    ],
    defaults: ({ dialect, nextRef }) => ({
      left: constant(0),
      right: constant(0),
      op: 'eq',
      target: nextRef(dialectAddressProfile(dialect).marker),
    }),
    picture: (_, dialect) => ({
      ...compareBox('FLAG', dialect === 'fx' ? 8 : 10),
      rows: [
        ['S1', 'left', 'S2', 'right'],
        ['D', 'target'],
      ],
      ...(dialect === 'fx' && { inline: ['left', 'right', 'target'] }),
      footers: ['COMPARE', 'FLAG'],
      accentColor: '#2563eb',
    }),
    rules: [rule(FX_FAMILY, all(numeric('left', 'right'), resultBits('CMP')))],
    source: { structuredText: '{CMP|DCMP}({power}, {left}, {right}, {target});' },
  },
  between: {
    dialects: FX_FAMILY,
    displayName: 'ZCP',
    category: 'compare',
    group: '比较输出',
    description: '区间比较',
    mnemonic: { fx: 'ZCP', siemens: 'RANGE', 'inovance-h': 'ZCP' },
    fxDouble: true,
    primary: 'target',
    params: [operand('lower', 'L', IN_BITS), operand('upper', 'H', IN_BITS), operand('value', 'IN', IN_BITS), FLAGS],
    defaults: ({ dialect, nextRef }) => ({
      value: constant(0),
      lower: constant(0),
      upper: constant(0),
      target: nextRef(dialectAddressProfile(dialect).marker),
    }),
    picture: (_, dialect) => ({
      ...(dialect === 'fx' ? compareBox('IN ZONE', 10) : compareBox('ZONE', 8)),
      rows: [
        ['L', 'lower', 'H', 'upper'],
        ['IN', 'value', 'D', 'target'],
      ],
      ...(dialect === 'fx' && { inline: ['lower', 'upper', 'value', 'target'] }),
      footers: ['ZONE', 'FLAG'],
      accentColor: '#7c3aed',
    }),
    rules: [rule(FX_FAMILY, all(numeric('value', 'lower', 'upper'), resultBits('ZCP')))],
    source: { structuredText: '{ZCP|DZCP}({power}, {lower}, {upper}, {value}, {target});' },
  },
} satisfies Record<string, InstructionRow>
