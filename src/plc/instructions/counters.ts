import { dialectAddressProfile } from '#plc/dialects.ts'
import { FX_COUNTER } from '#plc/drawing/coils.ts'
import type { Drawer } from '#plc/drawing/parts.ts'
import { DOWN_COUNTER, UP_COUNTER, UP_DOWN_COUNTER } from '#plc/drawing/siemens-boxes.ts'
import { counterForms } from '#plc/export/statement-forms.ts'
import { omit, toPresetOperand } from '#plc/operands.ts'
import { INT32 } from '#plc/timers-counters.ts'
import type { EngineAction, LadderAction } from '#plc/types.ts'
import { fxCounter, siemensCounter, upDownCounter } from '#plc/validate/checks.ts'
import {
  ALL,
  type ByDialect,
  constant,
  type DefaultContext,
  FX_FAMILY,
  type InstructionAdapterContext,
  type InstructionRow,
  rule,
  SIEMENS,
} from './definition.ts'
import { wordValue } from './params.ts'
import type { Picture, PictureRow } from './picture.ts'

/** The highest counter that isn't a high-speed one. */
const LAST_FX_COUNTER = 234

/** Siemens counters get their inputs from branches of the rung, so the addresses that stood for them are dropped. */
const SIDE_INPUTS = ['reset', 'ld', 'cd', 'r']

function sideInputs(action: object, { dialect }: InstructionAdapterContext) {
  return dialect === 'siemens' ? omit(action, ...SIDE_INPUTS) : action
}

function toEngine(action: LadderAction, context: InstructionAdapterContext): EngineAction {
  const counter = action.counter || action.type === 'ctu' ? context.parseDeviceRef(action.counter) : undefined
  const engine = { ...sideInputs(action, context) } as EngineAction
  if (counter) engine.counter = counter
  if (engine.reset) engine.reset = context.parseDeviceRef(engine.reset)
  else delete engine.reset
  engine.preset = context.toNumeric(toPresetOperand(action.preset))
  return engine
}

function fromEngine(action: EngineAction, context: InstructionAdapterContext): LadderAction {
  const document = { ...sideInputs(action, context) } as LadderAction
  if (action.counter) document.counter = context.formatDeviceRef(action.counter)
  if (document.reset) document.reset = context.formatDeviceRef(action.reset!)
  else delete document.reset
  document.preset = context.fromNumeric(toPresetOperand(action.preset))
  return document
}

const COLOUR = '#0f766e'
const value: PictureRow = ['PV', 'preset', 'C', 'counter']

/** Siemens boxes show an input on each lane, the others only what they count. */
const SIEMENS_INPUTS: Record<string, PictureRow[]> = {
  ctu: [['CU'], ['R', 'reset'], value],
  ctd: [['CD', '', 'Q'], ['LD'], value],
  ctud: [['CU', '', 'QU'], ['CD', 'cd', 'QD'], ['R', 'r'], value],
}

function picture({ type }: LadderAction, dialect: string): Picture {
  const box = { shape: 'timerCounter', footerColor: COLOUR, accentColor: COLOUR } as const
  if (dialect !== 'siemens') {
    return { ...box, inovanceStyle: true, rows: [['CU', '', 'Q'], value], footers: ['COUNT', 'FULL'] }
  }
  const rows = SIEMENS_INPUTS[type]!
  return { ...box, rows, footers: ['COUNT', type === 'ctud' ? 'QU' : 'Q'], branchLaneCount: rows.length - 2 }
}

const counter = (
  type: string,
  dialects: InstructionRow['dialects'],
  description: string,
  mnemonic: ByDialect<string>,
  pins: string[],
  box: Drawer,
  rules: InstructionRow['rules'],
): InstructionRow => ({
  dialects,
  displayName: type.toUpperCase(),
  category: 'counter',
  group: '定时 / 计数',
  description,
  mnemonic,
  pins,
  primary: 'counter',
  params: [wordValue('preset', 'PV', INT32)],
  defaults: ({ dialect, nextRef }: DefaultContext) => ({
    counter: nextRef(dialectAddressProfile(dialect).counter, 0, dialect === 'fx' ? LAST_FX_COUNTER : undefined),
    preset: constant(3),
  }),
  optionalRefs: ['reset'],
  picture,
  drawing: { fx: FX_COUNTER, siemens: box },
  rules,
  source: counterForms(type.toUpperCase(), pins),
  toEngine,
  fromEngine,
})

export const COUNTERS = {
  ctu: counter('ctu', ALL, '增计数器', { fx: 'COUT', siemens: 'CTU', 'inovance-h': 'CTU' }, ['R'], UP_COUNTER, [
    rule(FX_FAMILY, fxCounter),
    rule(SIEMENS, siemensCounter),
  ]),
  ctd: counter('ctd', SIEMENS, '减计数器', 'CTD', ['LD'], DOWN_COUNTER, [rule(SIEMENS, siemensCounter)]),
  ctud: counter('ctud', SIEMENS, '加减双向计数器', 'CTUD', ['CD', 'R'], UP_DOWN_COUNTER, [
    rule(SIEMENS, upDownCounter),
  ]),
} satisfies Record<string, InstructionRow>
