/*
 * Builds the rows for step control and for pulse output. Step rows exist in every dialect but are
 * marked as not offered, and they share one box style while their mnemonics vary by dialect.
 * Default addresses for steps come from the marker area of the dialect's address profile. Pulse
 * output is split: PLSY drives an output device on the FX family, PLS selects a channel on
 * Siemens.
 */
import { dialectAddressProfile } from '#plc/dialects.ts'
import { stepEndForms, stepForms, stepInitForms } from '#plc/export/statement-forms.ts'
import { pulseChannel, pulseTrain, step, stepBoundary } from '#plc/validate/checks.ts'
import { ALL, type ByDialect, constant, FX_FAMILY, type InstructionRow, rule, SIEMENS } from './definition.ts'
import { countOf, wordValue, writtenBit } from './params.ts'

/**
 * The const assertion keeps shape as the literal step; widened to a plain string it would no
 * longer fit Picture.
 */
const STEP_BOX = { shape: 'step', accentColor: '#b45309' } as const

/**
 * Makes the rows that open and close a step sequence. Their one reference is listed as optional,
 * and the name serves as title and right footer alike.
 */
const boundary = (
  name: string,
  description: string,
  mnemonic: ByDialect<string>,
  source: InstructionRow['source'],
): InstructionRow => ({
  dialects: ALL,
  notOffered: true,
  displayName: name,
  category: 'step',
  group: '步进控制',
  description,
  mnemonic,
  primary: 'target',
  params: [writtenBit('target', 'S')],
  optionalRefs: ['target'],
  // The marker area is looked up on each call because it depends on the dialect.
  defaults: ({ dialect, nextRef }) => ({ target: nextRef(dialectAddressProfile(dialect).marker) }),
  picture: () => ({ ...STEP_BOX, rows: [['S', 'target']], footers: ['STEP', name] }),
  rules: [rule(ALL, stepBoundary)],
  source,
})

export const STEPS_PULSES = {
  step: {
    dialects: ALL,
    notOffered: true,
    displayName: 'STEP',
    category: 'step',
    group: '步进控制',
    description: '步进状态',
    mnemonic: { fx: 'STL', siemens: 'STEP', 'inovance-h': 'STEP' },
    primary: 'current',
    params: [writtenBit('current', 'CUR'), writtenBit('next', 'NXT'), countOf('priority', 'PRI', 0)],
    optionalRefs: ['current', 'next'],
    // The current step asks for its reference before the next one, and the order of the properties
    // decides that. Priority starts at 0, the lowest value its parameter allows.
    defaults: ({ dialect, nextRef }) => {
      const area = dialectAddressProfile(dialect).marker
      return { current: nextRef(area), next: nextRef(area), priority: 0 }
    },
    picture: (_, dialect) => ({
      ...STEP_BOX,
      rows: [
        ['CUR', 'current', 'NXT', 'next'],
        ['PRI', 'priority'],
      ],
      footers: ['STEP', dialect === 'siemens' ? 'NEXT' : 'TRANS'],
    }),
    rules: [rule(ALL, step)],
    source: stepForms,
  },
  stepInit: boundary('INIT', '步进初始化', { fx: 'IST', siemens: 'INIT', 'inovance-h': 'ISTEP' }, stepInitForms),
  stepEnd: boundary('END', '步进返回', { fx: 'RET', siemens: 'END', 'inovance-h': 'RSTEP' }, stepEndForms),
  plsy: {
    dialects: FX_FAMILY,
    displayName: 'PLSY',
    category: 'pulse',
    group: '脉冲输出',
    description: '高速脉冲输出',
    mnemonic: 'PLSY',
    fxDouble: true,
    primary: 'output',
    params: [wordValue('freq', 'S1'), wordValue('pulses', 'S2'), writtenBit('output', 'D')],
    // Only Y0 to Y2 are fast enough.
    defaults: ({ dialect, nextRef }) => ({
      freq: constant(1000),
      pulses: constant(100),
      output: nextRef(dialectAddressProfile(dialect).output, 0, 2),
    }),
    // The first row holds the two values that are read, the second the output that is written. The
    // one-line form keeps the same order, as does the exported call after its power argument.
    picture: () => ({
      rows: [
        ['S1', 'freq', 'S2', 'pulses'],
        ['D', 'output'],
      ],
      inline: ['freq', 'pulses', 'output'],
      doubleTitle: 'family',
      footers: ['PULSE', 'OUT'],
      accentColor: '#7e22ce',
    }),
    rules: [rule(FX_FAMILY, pulseTrain)],
    source: { structuredText: '{PLSY|DPLSY}({power}, {freq}, {pulses}, {output});' },
  },
  pls: {
    dialects: SIEMENS,
    displayName: 'PLS',
    category: 'pulse',
    group: '脉冲输出',
    description: '脉冲输出(PTO/PWM)',
    mnemonic: 'PLS',
    params: [countOf('channel', 'N', 0, 2)],
    // PLS works on a channel from 0 to 2 and not on a device, so the defaults need nothing from
    // the context and the row names no primary field.
    defaults: () => ({ channel: 0 }),
    // There are no one-line fields because those belong to the FX family, and this row is for
    // Siemens only.
    picture: () => ({ rows: [['N', 'channel']], symbolKind: 'siemensPulse' }),
    rules: [rule(SIEMENS, pulseChannel)],
    source: { statementList: 'PLS {channel=0}' },
  },
} satisfies Record<string, InstructionRow>
