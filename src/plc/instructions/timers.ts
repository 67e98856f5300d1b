/*
 * Declares five timer instructions and converts the delay timers among them between the edited
 * form and the form the engine runs. The types ton, tonr and tof come from one factory and keep
 * their preset as a count of time base units. delayToEngine multiplies that count into
 * milliseconds, and delayFromEngine goes back the same way with a base computed from the same
 * timer, type and dialect. The types tpr and tacr hold milliseconds from the start and name no
 * conversion. In the defaults the timer must be chosen first, because the time base follows from
 * it.
 */
import { FX_TIMER } from '#plc/drawing/coils.ts'
import { SIEMENS_TIMER } from '#plc/drawing/siemens-boxes.ts'
import { delayForms, offDelayForms, pulseTimerForms, summingTimerForms } from '#plc/export/statement-forms.ts'
import { omit } from '#plc/operands.ts'
import { allActions } from '#plc/rungs.ts'
import {
  effectiveTimeBase,
  isDelayTimer,
  siemensTimerBand,
  siemensTimerBands,
  timerNumber,
  timerPresetOperand,
} from '#plc/timers-counters.ts'
import type { EngineAction, LadderAction, PlcProgramDocument } from '#plc/types.ts'
import { onDelay, pulseTimer, retentiveOrOffDelay, siemensTimer, summingTimer } from '#plc/validate/checks.ts'
import {
  ALL,
  type ByDialect,
  type DefaultContext,
  FX_FAMILY,
  INOVANCE,
  type InstructionAdapterContext,
  type InstructionRow,
  type InstructionRule,
  type ParamSpec,
  rule,
  SIEMENS,
  SIEMENS_INOVANCE,
} from './definition.ts'
import { readBit, wordValue } from './params.ts'
import type { PictureRow } from './picture.ts'

/**
 * Milliseconds. The delay timers round this to whole units of their time base, while tpr and tacr
 * store it unchanged.
 */
const DEFAULT_PRESET_MS = 500

/** The first number of the type's bands that no timer of the program has; Siemens numbers decide about the time base. */
function nextSiemensTimer(document: PlcProgramDocument, type: string): string {
  // Numbers are collected without regard to the type asked for, so a number held by one kind of
  // delay timer is skipped for the others too.
  const used = new Set(
    document.rungs
      .flatMap(allActions)
      .filter((action) => isDelayTimer(action.type))
      .map((action) => timerNumber(action.timer)),
  )
  const bands = siemensTimerBands(type)?.bands ?? []
  for (const { first, last } of bands) {
    for (let number = first; number <= last; number++) if (!used.has(number)) return `T${number}`
  }
  // Reached when the bands hold no unused number, where the first number is repeated, or when the
  // type has no bands, which gives T0.
  return `T${bands[0]?.first ?? 0}`
}

/**
 * A Siemens program keeps to nextRef only if siemensTimerBand finds a band for the kept timer and
 * this type; otherwise the number is searched within the bands.
 */
function delayDefaults(type: string, { dialect, document, kept, nextRef }: DefaultContext): Partial<LadderAction> {
  const isSiemens = dialect === 'siemens'
  const timer = isSiemens && !siemensTimerBand(kept, type) ? nextSiemensTimer(document, type) : nextRef('T')
  const timeBaseMs = effectiveTimeBase(timer, type, dialect)
  // A base of 10 ms gives 50 units and a base of 100 ms gives 5. The lower limit of 1 keeps a very
  // coarse base from rounding the preset down to zero.
  const value = Math.max(1, Math.round(DEFAULT_PRESET_MS / timeBaseMs))
  return { timer, preset: { kind: 'const', value }, timeBaseMs }
}

function delayToEngine(action: LadderAction, context: InstructionAdapterContext): EngineAction {
  const { dialect, parseDeviceRef } = context
  const base = effectiveTimeBase(action.timer, action.type, dialect, action.timeBaseMs)
  const preset = timerPresetOperand(action, base)
  // Both preset fields are dropped here because the branches below write the engine's own versions
  // of them.
  const engine = { ...omit(action, 'preset', 'presetRef'), timer: parseDeviceRef(action.timer) } as EngineAction
  // Other timers keep whatever timeBaseMs the spread above has copied.
  if (action.type === 'ton' && dialect !== 'siemens') engine.timeBaseMs = base
  if (preset.kind === 'device') {
    engine.presetRef = parseDeviceRef(preset.ref)
    // The count stands in a device and is not known here, so presetMs carries the length of a
    // single unit.
    engine.presetMs = Math.max(1, base)
  } else {
    // A constant 5 on a base of 10 ms becomes 50 ms. An operand without a constant counts as one
    // unit, and a zero is raised to 1 ms.
    engine.presetMs = Math.max(1, ((preset.kind === 'const' ? preset.value : undefined) ?? 1) * base)
  }
  return engine
}

function delayFromEngine(action: EngineAction, context: InstructionAdapterContext): LadderAction {
  const { presetRef } = action
  const base = effectiveTimeBase(action.timer, action.type, context.dialect, action.timeBaseMs)
  // The device must win over presetMs, which holds only one unit in that case and says nothing
  // about the count.
  const preset = presetRef
    ? ({ kind: 'device', ref: context.formatDeviceRef(presetRef) } as const)
    : context.fromNumeric(timerPresetOperand(action, base))
  // Removing the engine's preset fields leaves `preset` as the one place where the edited action
  // states its time.
  const rest = omit(action, 'presetMs', 'presetRef')
  return { ...rest, timer: context.formatDeviceRef(action.timer!), preset } as LadderAction
}

const COLOUR = '#0f766e'

/**
 * The first argument names the field that holds the time, and the box text depends on it: presetMs
 * is printed directly, preset goes through the time base. Further rows follow below the two common
 * ones.
 */
const timerBox = (preset: 'preset' | 'presetMs', ...more: PictureRow[]): InstructionRow['picture'] => {
  const rows: PictureRow[] = [['IN', '', 'Q'], ['PT', preset, 'T', 'timer'], ...more]
  return (_, dialect) => ({
    shape: 'timerCounter',
    inovanceStyle: true,
    rows,
    footers: ['TIME', dialect === 'siemens' ? 'Q' : 'DONE'],
    footerColor: COLOUR,
    accentColor: COLOUR,
  })
}

/**
 * Builds the row for a timer whose preset counts time base units. The given check covers the FX
 * family, and siemensTimer is added for Siemens whichever type is built.
 */
const delay = (
  type: string,
  dialects: InstructionRow['dialects'],
  description: string,
  mnemonic: ByDialect<string>,
  fxRule: InstructionRule['validate'],
  source: InstructionRow['source'],
): InstructionRow => ({
  dialects,
  displayName: type.toUpperCase(),
  category: 'timer',
  group: '定时 / 计数',
  description,
  mnemonic,
  primary: 'timer',
  params: [wordValue('preset', 'PT')],
  defaults: (context) => delayDefaults(type, context),
  picture: timerBox('preset'),
  drawing: { fx: FX_TIMER, siemens: SIEMENS_TIMER },
  rules: [rule(FX_FAMILY, fxRule), rule(SIEMENS, siemensTimer)],
  source,
  toEngine: delayToEngine,
  fromEngine: delayFromEngine,
})

const PRESET_MS: ParamSpec = { key: 'presetMs', label: 'PT', kind: 'preset', min: 1 }

export const TIMERS = {
  ton: delay('ton', ALL, '通电延时定时器', 'TON', onDelay, delayForms('TON')),
  tonr: delay('tonr', SIEMENS_INOVANCE, '保持型定时器', 'TONR', retentiveOrOffDelay, delayForms('TONR')),
  tof: delay(
    'tof',
    SIEMENS_INOVANCE,
    '断开延时定时器',
    { fx: 'TOF', siemens: 'TOF', 'inovance-h': 'TOFR' },
    retentiveOrOffDelay,
    offDelayForms,
  ),
  tpr: {
    dialects: INOVANCE,
    notOffered: true,
    displayName: 'TPR',
    category: 'timer',
    group: '定时 / 计数',
    description: '脉冲定时器',
    mnemonic: 'TPR',
    primary: 'timer',
    params: [PRESET_MS],
    defaults: ({ nextRef }) => ({ timer: nextRef('T'), presetMs: DEFAULT_PRESET_MS }),
    picture: timerBox('presetMs'),
    rules: [rule(FX_FAMILY, pulseTimer)],
    source: pulseTimerForms,
  },
  tacr: {
    dialects: INOVANCE,
    notOffered: true,
    displayName: 'TACR',
    category: 'timer',
    group: '定时 / 计数',
    description: '时间累加定时器',
    mnemonic: 'TACR',
    primary: 'timer',
    params: [PRESET_MS, readBit('reset', 'R')],
    // The reset bit starts at a fixed M0, without a search for an unused one.
    defaults: ({ nextRef }) => ({ timer: nextRef('T'), presetMs: DEFAULT_PRESET_MS, reset: 'M0' }),
    picture: timerBox('presetMs', ['R', 'reset']),
    rules: [rule(FX_FAMILY, summingTimer)],
    source: summingTimerForms,
  },
} satisfies Record<string, InstructionRow>
