// The checks of which the instruction catalogue composes its rules. Each looks at one thing of an engine action, adds
// its message and lets the next one go on.
import { byteAreaWidth, DATA_TYPES } from '#plc/data-types.ts'
import { coilTargetText, isCoilTargetAllowed, writableBitAreasOf } from '#plc/dialects.ts'
import type { TypedForms, ValidationContext } from '#plc/instructions/definition.ts'
import {
  counterBand,
  INT32,
  isFx32BitCounter,
  siemensTimerBand,
  siemensTimerBandText,
  TIMER_MAX_COUNT,
  timerMaxMs,
} from '#plc/timers-counters.ts'
import type { DataType, DeviceRef, EngineAction, EngineOperand } from '#plc/types.ts'
import { MESSAGES } from './messages.ts'

/**
 * A check returns nothing, so whoever calls it can't tell whether it failed. Later checks still
 * run on the same faulty action and must cope with missing or malformed fields.
 */
export type Check = (action: EngineAction, context: ValidationContext, errors: string[]) => void
type Key = keyof EngineAction

/** Stored programs hold anything; a field that isn't a record reads as an empty one. */
const recordAt = (action: EngineAction, key: Key) => {
  const value = action[key] as unknown
  // The cast promises nothing about the contents. A missing field gives an `area` of undefined,
  // which is in no list of areas, so the area checks below report it instead of throwing.
  return (typeof value === 'object' && value !== null ? value : {}) as Partial<DeviceRef> & {
    kind?: string
    value?: unknown
    ref?: DeviceRef
  }
}
/**
 * `refAt` and `operandAt` view the same record in two shapes. Read with `refAt`, an operand like
 * `{ kind: 'device', ref }` has no `area`, because that stands one level down in `ref`.
 */
const refAt = (action: EngineAction, key: Key) => recordAt(action, key) as DeviceRef
const operandAt = (action: EngineAction, key: Key) => recordAt(action, key) as EngineOperand

/** The highest index of an area, if it has one. */
export const boundOf = (bounds: ValidationContext['deviceBounds'], area: string): number | undefined =>
  Object.hasOwn(bounds, area) ? bounds[area] : undefined

/**
 * Both bounds are inclusive. Undefined, NaN, fractions and numeric texts like "5" all fail, so a
 * required number needs no separate test for being there.
 */
export const isWhole = (value: unknown, min: number, max = Number.POSITIVE_INFINITY): value is number =>
  Number.isInteger(value) && (value as number) >= min && (value as number) <= max
/**
 * A missing value isn't below the limit. Its absence is left to checks such as `hasPreset`, so one
 * empty field doesn't bring two messages.
 */
const below = (value: unknown, limit: number) => typeof value === 'number' && value < limit

/**
 * Runs the checks in the order given, on one shared `errors` array and without stopping at a
 * failure. That order is also the order of their messages.
 */
export const all =
  (...checks: Check[]): Check =>
  (action, context, errors) => {
    for (const check of checks) check(action, context, errors)
  }

// Addresses and operands

const device =
  (...keys: Key[]): Check =>
  (action, context) => {
    // `errors` isn't handed on here: what the validator finds has to come back through the
    // context. The path names the field, as in "….timer".
    for (const key of keys) context.validateDeviceRef(refAt(action, key), `${context.path}.${key}`)
  }
const ifPresent =
  (key: Key, check: Check): Check =>
  (action, context, errors) => {
    // Only undefined counts as absent. A stored null still reaches the check, where `recordAt`
    // turns it into an empty record.
    if (action[key] !== undefined) check(action, context, errors)
  }
export const numeric =
  (...keys: Key[]): Check =>
  (action, context) => {
    for (const key of keys) context.validateNumericOperand(operandAt(action, key), `${context.path}.${key}`)
  }
const areaIs =
  (key: Key, area: string): Check =>
  (action, { path }, errors) =>
    requireArea(refAt(action, key), [area], `${path}.${key}`, errors)
const requireArea = (ref: DeviceRef, areas: readonly string[], path: string, errors: string[]) => {
  if (!areas.includes(ref.area)) errors.push(MESSAGES.areaRequired.text({ path, areas: areas.join('/') }))
}
/**
 * `range` is merely the text shown in the message, while `min` and `max` decide, so the two must
 * be changed together. Without `max`, the default in `isWhole` leaves the upper end open.
 */
const wholeNumber =
  (key: 'length' | 'bits', range: string, min: number, max?: number): Check =>
  (action, { path }, errors) => {
    const message = key === 'length' ? MESSAGES.lengthRange : MESSAGES.bitsRange
    if (!isWhole(action[key], min, max)) errors.push(message.text({ path, range }))
  }

// Coils

const coilArea =
  (key: Key): Check =>
  (action, { path, profile }, errors) => {
    const op = String(action.op)
    if (isCoilTargetAllowed(profile, op, refAt(action, key).area)) return
    errors.push(MESSAGES.coilArea.text({ path: `${path}.${key}`, op, areas: coilTargetText(profile, op) }))
  }
export const coil = all(device('target'), coilArea('target'))
export const coilRange = all(device('start'), coilArea('start'), wholeNumber('length', '1..255', 1, 255))

const writable =
  (key: Key): Check =>
  (action, { path, profile }, errors) => {
    const areas = writableBitAreasOf(profile)
    if (areas.includes(refAt(action, key).area)) return
    errors.push(MESSAGES.notWritableBit.text({ path: `${path}.${key}`, areas: areas.join('/') }))
  }
export const writableBit = (key: Key) => all(device(key), writable(key))

// Timers

const timerArea: Check = (action, context, errors) => {
  device('timer')(action, context, errors)
  if (refAt(action, 'timer').area !== 'T') errors.push(MESSAGES.timerArea.text(context))
}
const presetRef = ifPresent('presetRef', device('presetRef'))
const presetMsLow: Check = (action, context, errors) => {
  if (below(action.presetMs, 1)) errors.push(MESSAGES.presetMsLow.text(context))
}
const presetLow: Check = (action, context, errors) => {
  if (below(action.preset, 1)) errors.push(MESSAGES.presetLow.text(context))
}
const timeBaseLow: Check = (action, context, errors) => {
  if (below(action.timeBaseMs, 1)) errors.push(MESSAGES.timeBaseLow.text(context))
}
const hasPreset =
  (...keys: Key[]): Check =>
  (action, context, errors) => {
    // One of the keys is enough. Whether the value given is any good is for the other checks to
    // say.
    if (keys.every((key) => action[key] === undefined)) errors.push(MESSAGES.noPreset.text(context))
  }
/**
 * At most one of the two messages comes: an undefined preset passes `presetMsLow` and is caught by
 * the second test, while 0 is caught by the first alone.
 */
const presetMs: Check = (action, context, errors) => {
  presetMsLow(action, context, errors)
  if (action.presetMs === undefined) errors.push(MESSAGES.noPresetMs.text(context))
}
export const onDelay = all(
  timerArea,
  presetRef,
  presetMsLow,
  presetLow,
  timeBaseLow,
  hasPreset('presetMs', 'preset', 'presetRef'),
)
/**
 * With a `presetRef` the preset stands in a device and `presetMs` holds the time base, so the
 * latter is demanded and tested only when there is no reference.
 */
export const retentiveOrOffDelay = all(timerArea, presetRef, (action, context, errors) => {
  if (action.presetRef === undefined) presetMs(action, context, errors)
})
export const pulseTimer = all(timerArea, presetMs)
/**
 * The reset address is mandatory here, whereas `fxCounter` checks one only if it is present.
 */
export const summingTimer = all(timerArea, device('reset'), presetMs)

const siemensTimerNumber: Check = (action, { path }, errors) => {
  if (siemensTimerBand(action.timer, action.type)) return
  errors.push(MESSAGES.timerNumber.text({ path, bands: siemensTimerBandText(action.type) }))
}
/** Siemens timers count whole time bases, which their number decides. */
const siemensTimerSteps: Check = ({ timer, type, presetMs: ms }, { path }, errors) => {
  // Without a band there is no base to measure by, and `siemensTimerNumber` has already reported
  // that. With a base of 10, a preset of 25 leaves a remainder of 5 and is refused. A preset can
  // be both too long and off the steps, and then gets both messages.
  const base = siemensTimerBand(timer, type)?.baseMs
  if (!base || typeof ms !== 'number') return
  if (ms > timerMaxMs(base)) errors.push(MESSAGES.presetMsHigh.text({ path, max: timerMaxMs(base), base }))
  if (ms % base !== 0) errors.push(MESSAGES.presetMsSteps.text({ path, base }))
}
/**
 * Unlike in `onDelay`, a `presetRef` alone doesn't count as a preset: `presetMs` must then still
 * be there as the time base.
 */
export const siemensTimer = all(
  timerArea,
  presetRef,
  siemensTimerNumber,
  presetMsLow,
  presetLow,
  (action, context, errors) => {
    // This reaches bare numbers only. An operand record or a missing preset becomes NaN, and NaN
    // is never greater than the limit.
    if (Number(action.preset) > TIMER_MAX_COUNT) errors.push(MESSAGES.presetHigh.text(context))
  },
  timeBaseLow,
  hasPreset('presetMs', 'preset'),
  siemensTimerSteps,
)

// Counters

const counterArea: Check = (action, context, errors) => {
  device('counter')(action, context, errors)
  if (refAt(action, 'counter').area !== 'C') errors.push(MESSAGES.counterArea.text(context))
}
/** A preset that stands in a device can only be checked for its address. */
function checkPreset(
  action: EngineAction,
  context: ValidationContext,
  errors: string[],
  range: { min: number; max: number },
  message: { text: (values: { path: string }) => string },
) {
  // A bare number reads as an empty record here, so its `kind` is undefined and it goes on to the
  // range test.
  const operand = recordAt(action, 'preset')
  if (operand.kind === 'device') return context.validateDeviceRef(operand.ref, `${context.path}.preset`)
  // A missing preset counts as 0. That fails a range starting at 1, but passes the one of
  // `upDownCounter`, which includes 0.
  const value = typeof action.preset === 'number' ? action.preset : Number(operand.value ?? 0)
  // The negated form matters: every comparison with NaN is false, so a value that isn't a number
  // gets the message. Written as `value < min || value > max`, the test would let it through.
  if (!(value >= range.min && value <= range.max)) errors.push(message.text(context))
}
export const fxCounter = all(counterArea, ifPresent('reset', device('reset')), (action, context, errors) => {
  // A counter outside the standard band, or none at all, gets this one message and its preset
  // isn't looked at. Otherwise the width of the counter picks the range: `INT32` or 1 to 32767.
  if (counterBand(action.counter)?.kind !== 'standard') errors.push(MESSAGES.highSpeedCounter.text(context))
  else if (isFx32BitCounter(action.counter)) checkPreset(action, context, errors, INT32, MESSAGES.preset32)
  else checkPreset(action, context, errors, { min: 1, max: 32767 }, MESSAGES.preset16)
})
/**
 * Two passes, each open at one end, let the message say which side was missed. A preset of 40000
 * passes the first and fails the second with `presetHigh`; 0 does the reverse.
 */
export const siemensCounter = all(counterArea, (action, context, errors) => {
  checkPreset(action, context, errors, { min: 1, max: Number.POSITIVE_INFINITY }, MESSAGES.presetLow)
  checkPreset(action, context, errors, { min: Number.NEGATIVE_INFINITY, max: 32767 }, MESSAGES.presetHigh)
})
export const upDownCounter = all(counterArea, (action, context, errors) =>
  checkPreset(action, context, errors, { min: -32768, max: 32767 }, MESSAGES.presetUpDown),
)

// Words. A suggestion makes the program invalid too; only the wording differs.

type Severity = 'required' | 'suggest'

/** The FX family computes in D. */
export const wordOperand =
  (key: Key, severity: Severity): Check =>
  (action, context, errors) => {
    // The address and the area are looked at separately, so a well-formed address outside D still
    // gets the area message.
    device(key)(action, context, errors)
    if (refAt(action, key).area === 'D') return
    const message = severity === 'required' ? MESSAGES.areaRequired : MESSAGES.areaSuggested
    errors.push(message.text({ path: `${context.path}.${key}`, areas: 'D' }))
  }

function checkWidth(
  ref: DeviceRef,
  width: number,
  path: string,
  { deviceBounds }: ValidationContext,
  errors: string[],
) {
  const bound = boundOf(deviceBounds, ref.area)
  // The value takes `width` units from `index` on. With a width of 4, index 98 reaches to 101, so
  // it's refused in an area that ends at 99, although 98 itself lies inside. Areas without a byte
  // width or a bound are passed over.
  const last = ref.index + width - 1
  if (byteAreaWidth(ref.area) && bound !== undefined && last > bound) {
    errors.push(MESSAGES.beyondArea.text({ path, area: ref.area, index: ref.index, last }))
  }
}

function checkTypedOperand(
  operand: EngineOperand,
  dataType: DataType,
  path: string,
  context: ValidationContext,
  errors: string[],
) {
  // Constants and bit groups have no single device whose area or width could be compared with the
  // data type.
  if (operand.kind !== 'device' || !operand.ref) return
  const { sources, width } = DATA_TYPES[dataType]
  const { ref } = operand
  // Timers and counters are counted by number, not by byte, so they leave before the width check.
  // Whether the data type can read them at all is in its `sources`.
  if (ref.area === 'T' || ref.area === 'C') {
    if (!sources.includes(ref.area)) errors.push(MESSAGES.noTimerValue.text({ path, dataType }))
    return
  }
  if (!byteAreaWidth(ref.area)) return
  requireArea(ref, sources, `${path}.ref`, errors)
  checkWidth(ref, width, `${path}.ref`, context, errors)
}

/** In Siemens the data type decides about the areas of the target and of the named operands. */
export const typedTarget =
  (typed: TypedForms, severity: Severity, ...operands: Key[]): Check =>
  (action, context, errors) => {
    // Outside Siemens the data type and the named operands play no part: the target has to be in
    // D, and that is all.
    if (context.dialect !== 'siemens') return wordOperand('target', severity)(action, context, errors)
    const { path } = context
    // A missing or disallowed type falls back to the default, so that the areas and widths can
    // still be checked. Only a type that was given and then replaced is reported below; a missing
    // one is fine.
    const dataType = typed.allowed.find((allowed) => allowed === action.dataType) ?? typed.default
    if (action.dataType !== undefined && dataType !== action.dataType) {
      errors.push(MESSAGES.dataType.text({ path, types: typed.allowed.join('/') }))
    }
    device('target')(action, context, errors)
    const { targets, width } = DATA_TYPES[dataType]
    const target = refAt(action, 'target')
    if (!targets.includes(target.area)) {
      const message = severity === 'required' ? MESSAGES.areaRequired : MESSAGES.typedAreaSuggested
      errors.push(message.text({ path: `${path}.target`, areas: targets.join('/') }))
    }
    checkWidth(target, width, `${path}.target`, context, errors)
    for (const key of operands) checkTypedOperand(operandAt(action, key), dataType, `${path}.${key}`, context, errors)
  }

/** A move into a group of bits exists in FX only. */
export const move = (typed: TypedForms) =>
  all(numeric('source'), (action, context, errors) => {
    // A bit group carries its address in `ref`, so it has no `area` of its own and would fail as a
    // typed target. It goes to the operand validator instead.
    if (recordAt(action, 'target').kind !== 'bitGroup') {
      const severity = context.dialect === 'siemens' ? 'required' : 'suggest'
      typedTarget(typed, severity, 'source')(action, context, errors)
    } else if (context.dialect === 'fx') numeric('target')(action, context, errors)
    else errors.push(MESSAGES.noBitGroupTarget.text(context))
  })

/**
 * A constant source has no area and is done after `numeric`. A device must suit the type converted
 * from, the target the type converted to.
 */
export const conversion = (from: DataType, to: DataType) =>
  all(numeric('source'), device('target'), (action, { path }, errors) => {
    const source = operandAt(action, 'source')
    if (source.kind === 'device') requireArea(source.ref, DATA_TYPES[from].sources, `${path}.source`, errors)
    requireArea(refAt(action, 'target'), DATA_TYPES[to].targets, `${path}.target`, errors)
  })

const moveCount =
  (max: number): Check =>
  (action, context, errors) => {
    // Only a constant can be held against the limit beforehand. Any other count, a missing one
    // included, is checked as an operand.
    const count = recordAt(action, 'count')
    if (count.kind !== 'const') numeric('count')(action, context, errors)
    else if (!isWhole(count.value, 1, max)) errors.push(MESSAGES.moveCount.text({ path: context.path, max }))
  }
export const blockMove = all(wordOperand('source', 'suggest'), wordOperand('target', 'suggest'), moveCount(512))
export const fillMove = all(numeric('source'), wordOperand('target', 'suggest'), moveCount(512))
/**
 * `source` is a bare address here, hence `refAt`, where `fillMove` takes an operand. The count
 * ends at 255 instead of 512.
 */
export const siemensBlockMove = (typed: TypedForms) =>
  all(
    device('source', 'target'),
    (action, { path }, errors) => {
      const dataType = typed.allowed.find((allowed) => allowed === action.dataType) ?? typed.default
      requireArea(refAt(action, 'source'), DATA_TYPES[dataType].sources, `${path}.source`, errors)
      requireArea(refAt(action, 'target'), DATA_TYPES[dataType].targets, `${path}.target`, errors)
    },
    moveCount(255),
  )

export const divisor: Check = (action, context, errors) => {
  // A divisor in a device has no known value until the program runs, so only a constant zero can
  // be refused.
  const right = recordAt(action, 'right')
  if (right.kind === 'const' && right.value === 0) errors.push(MESSAGES.divideByZero.text(context))
}

// Comparisons: their result stands in three bits.

export const resultBits = (mnemonic: 'CMP' | 'ZCP') =>
  all(writableBit('target'), (action, { path, dialect, deviceBounds }, errors) => {
    const { area, index } = refAt(action, 'target')
    const bound = boundOf(deviceBounds, area)
    // The result fills the target and the two bits after it. If M ended at 100, M98 would pass, as
    // 98 + 2 is 100, and M99 would fail, as it needs M101.
    if (dialect !== 'fx' || bound === undefined || index + 2 <= bound) return
    const values = { path, mnemonic, first: `${area}${index}`, last: `${area}${index + 2}` }
    errors.push(MESSAGES.resultBits.text(values))
  })

// Shifts

export const shiftBits = (max: 16 | 31) => wholeNumber('bits', `0..${max}`, 0, max)

/**
 * For bits that are only read: any bit area of the context will do. `shiftRegister` uses it for
 * its input, while its start must be writable.
 */
const anyBit =
  (key: Key): Check =>
  (action, context, errors) => {
    device(key)(action, context, errors)
    if (context.bitAreas.has(refAt(action, key).area)) return
    errors.push(MESSAGES.notBit.text({ path: `${context.path}.${key}`, areas: [...context.bitAreas].join('/') }))
  }
export const shiftRegister = all(
  writableBit('start'),
  anyBit('input'),
  wholeNumber('length', '>= 1', 1),
  ({ shiftCount = 1, length }, { path }, errors) => {
    // A missing shift count means 1. It is compared with the length only if that is a whole
    // number, since `wholeNumber` has reported anything else. With a length of 8, a shift of 8
    // passes and 9 doesn't.
    if (!isWhole(shiftCount, 1)) errors.push(MESSAGES.shiftCount.text({ path }))
    else if (isWhole(length, Number.NEGATIVE_INFINITY) && shiftCount > length) {
      errors.push(MESSAGES.shiftCountHigh.text({ path, length }))
    }
  },
)
export const wordBlockShift = all(
  wordOperand('source', 'required'),
  wordOperand('target', 'required'),
  ({ length, shiftWords }, { path }, errors) => {
    if (!isWhole(length, 1, 512)) errors.push(MESSAGES.blockLength.text({ path }))
    // The block's own length is the upper limit: 4 words can shift by 1 to 4. A missing length
    // becomes NaN, which no number satisfies, so both messages come.
    if (!isWhole(shiftWords, 1, Number(length))) errors.push(MESSAGES.shiftWords.text({ path }))
  },
)

// Steps and pulses

export const step = all(
  device('current', 'next'),
  areaIs('current', 'M'),
  areaIs('next', 'M'),
  (action, { path }, errors) => {
    // Comparing the indexes is enough, because both addresses have to be in M anyway.
    if (refAt(action, 'current').index === refAt(action, 'next').index) errors.push(MESSAGES.sameStep.text({ path }))
    if (action.priority !== undefined && !isWhole(action.priority, 0)) errors.push(MESSAGES.priority.text({ path }))
  },
)
export const stepBoundary = all(device('target'), areaIs('target', 'M'))

export const pulseTrain = all(
  numeric('freq', 'pulses'),
  device('output'),
  areaIs('output', 'Y'),
  (action, context, errors) => {
    // Outputs 0 to 2 pass. A missing output has no index and isn't greater than 2, so it is left
    // to the address and area checks above.
    if (refAt(action, 'output').index > 2) errors.push(MESSAGES.pulseOutput.text(context))
  },
)
/**
 * The channel is mandatory: undefined isn't a whole number from 0 to 2 and gets the message too.
 */
export const pulseChannel: Check = (action, context, errors) => {
  if (!isWhole(action.channel, 0, 2)) errors.push(MESSAGES.pulseChannel.text(context))
}
