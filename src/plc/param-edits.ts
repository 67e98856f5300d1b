// Edits of an action's operands, addresses and numbers, each named by its field. What the instruction or the dialect
// can't take changes nothing: the document itself comes back.

import { updateActionById } from './action-edits.ts'
import { parseOperandAddress, readTypedAddress } from './address.ts'
import { DATA_TYPES, wholeRange } from './data-types.ts'
import { clampCounterNumber } from './dialect-queries.ts'
import { defaultWordArea } from './dialects.ts'
import {
  allowedDataTypes,
  dataTypeAt,
  effectiveDataType,
  findInstructionDefinition,
  findParam,
  hasFxDoubleForm,
  maxNibbles,
  type ParamSpec,
} from './instructions/index.ts'
import { clampInt, isBitGroup, nextInCycle, omit, readOperand, readTypedOperand } from './operands.ts'
import { withTypedPreset } from './preset-edits.ts'
import { withDataType, withTypeFor } from './siemens-types.ts'
import { effectiveTimeBase, isDelayTimer } from './timers-counters.ts'
import type { DataType, Dialect, LadderAction, PlcProgramDocument } from './types.ts'

type Key = keyof LadderAction
type Change = (action: LadderAction, dialect: Dialect) => LadderAction | undefined

/**
 * An edit refuses by returning undefined, and updateActionById then gets back the very action
 * object it handed in. A new edit should refuse in the same way rather than return an equal copy,
 * which would be another object.
 */
const change = (document: PlcProgramDocument, rungId: string, actionId: string, edit: Change) =>
  updateActionById(document, rungId, actionId, (action) => edit(action, document.dialect) ?? action)

/** Another number for a timer or counter; the number decides about the time base and the highest preset. */
function withNumber(action: LadderAction, key: 'timer' | 'counter', text: string, dialect: Dialect) {
  const ref = readTypedAddress(dialect, text)
  // The typed address must lie in the area that fits the field: a timer takes only T and a counter
  // only C, so another readable address is refused as well.
  if (!ref || parseOperandAddress(ref)?.area !== (key === 'timer' ? 'T' : 'C')) return undefined
  if (key === 'counter') {
    // The new counter goes into the action first, because withTypedPreset takes its range from the
    // action it is given. A constant preset is then clamped to what the new counter can count,
    // while a preset held in a device stays as it is.
    const counter = { ...action, counter: clampCounterNumber(dialect, ref) }
    const preset = readOperand<string>(action.preset ?? 0)
    return preset.kind === 'const' ? withTypedPreset(dialect, counter, preset.value) : counter
  }
  const timer = { ...action, timer: ref }
  // The time base stored so far isn't passed on, so the new number, the type and the dialect
  // settle it. The preset keeps its number and isn't converted to the new base.
  return isDelayTimer(action.type) ? { ...timer, timeBaseMs: effectiveTimeBase(ref, action.type, dialect) } : timer
}

/** What was typed for an address, an operand, the target of a move, or the number of a timer or counter. */
export const setActionAddress = (
  document: PlcProgramDocument,
  rungId: string,
  actionId: string,
  key: Key,
  text: string,
) =>
  change(document, rungId, actionId, (action, dialect) => {
    const definition = findInstructionDefinition(action.type)
    const param = findParam(action.type, key)
    if (!param) {
      // Fields that aren't parameters are accepted only if the definition lists them as addresses.
      // Timer and counter numbers branch off because other fields of the action depend on them.
      if (!definition?.otherAddresses.includes(key)) return undefined
      if (key === 'timer' || key === 'counter') return withNumber(action, key, text, dialect)
      const ref = readTypedAddress(dialect, text)
      return ref ? { ...action, [key]: ref } : undefined
    }
    if (param.kind === 'bitCount' || param.kind === 'preset') return undefined
    const was = readOperand<string>(action[key])
    const operand = readTypedOperand(text, was, { dialect, maxNibbles: maxNibbles(dialect, action, key) })
    // Only a numeric operand can hold a constant. Typing a number for a move's target or a plain
    // device field is refused.
    if (operand?.kind === 'const')
      return param.kind === 'numericOperand' ? withConstant(action, param, operand.value, dialect) : undefined
    if (!operand) return undefined
    // On Siemens the typed address can bring a change of data type with it. When withTypeFor
    // yields nothing, the `typed &&` below passes that on as a refusal.
    const typed = dialect === 'siemens' ? withTypeFor(action, param, operand.ref) : action
    // Two shapes are stored. A numeric operand keeps the whole operand object, whereas other
    // fields hold the bare address text, so D5 is an object as a source but just 'D5' as a move's
    // target. A bit group stays an object in both, since its size would be lost otherwise.
    const value = param.kind === 'numericOperand' || operand.kind === 'bitGroup' ? operand : operand.ref
    return typed && { ...typed, [key]: value }
  })

/**
 * Presets go through withTypedPreset, which clamps them and drops presetMs; other constants are
 * stored without a range check.
 */
function withConstant(action: LadderAction, param: ParamSpec, value: number, dialect: Dialect): LadderAction {
  if (param.key === 'preset') return withTypedPreset(dialect, action, value)
  const isReal = dialect === 'siemens' && dataTypeAt(action, param.key) === 'real'
  // Fractions survive only in Siemens real operands. Elsewhere 2.7 becomes 2 and -2.7 becomes -2,
  // and `|| 0` turns NaN, or the negative zero left from -0.5, into plain 0.
  return { ...action, [param.key]: { kind: 'const', value: isReal ? value : Math.trunc(value) || 0 } }
}

export const setActionConstant = (
  document: PlcProgramDocument,
  rungId: string,
  actionId: string,
  key: Key,
  value: number,
) =>
  change(document, rungId, actionId, (action, dialect) => {
    const param = findParam(action.type, key)
    return param?.kind === 'numericOperand' ? withConstant(action, param, value, dialect) : undefined
  })

/** Constant, address and, where they may stand, a group of bits in turn. A move's target is no constant. */
export const cycleOperandKind = (document: PlcProgramDocument, rungId: string, actionId: string, key: Key) =>
  change(document, rungId, actionId, (action, dialect) => {
    const param = findParam(action.type, key)
    const was = readOperand<string>(action[key])
    const group = maxNibbles(dialect, action, key) > 0
    // The address that the cycle starts from has index 0 in an area that suits the operand's data
    // type on Siemens, or in the dialect's usual word area.
    const area =
      dialect === 'siemens' && param ? DATA_TYPES[dataTypeAt(action, param.key)].defaultArea : defaultWordArea(dialect)
    if (param?.kind === 'movTarget') {
      if (was.kind === 'bitGroup') return { ...action, [key]: `${area}0` }
      // A group in a target starts at Y0 because it is written, while one that is read starts at
      // X0 below. Where no group may stand, a target has nothing to change to.
      return group ? { ...action, [key]: { kind: 'bitGroup', ref: 'Y0', nibbleCount: 1 } } : undefined
    }
    if (param?.kind !== 'numericOperand') return undefined
    // The order is constant, device, group, constant; without groups a device goes straight back
    // to a constant. Earlier values aren't remembered: each turn starts from index 0 or from the
    // constant 0, which a preset then clamps to its range.
    if (was.kind === 'const') return { ...action, [key]: { kind: 'device', ref: `${area}0` } }
    return was.kind === 'device' && group
      ? { ...action, [key]: { kind: 'bitGroup', ref: 'X0', nibbleCount: 1 } }
      : withConstant(action, param, 0, dialect)
  })

export const adjustActionNibbles = (
  document: PlcProgramDocument,
  rungId: string,
  actionId: string,
  key: Key,
  step: number,
) =>
  change(document, rungId, actionId, (action, dialect) => {
    const group = action[key]
    if (!isBitGroup<string>(group)) return undefined
    // A missing count is taken as 1. With a maximum of 4, a count of 3 and a step of 2 give 4, and
    // a count of 1 stays 1 when stepped down. If maxNibbles gives 0, the limit is 4.
    const nibbleCount = clampInt((group.nibbleCount ?? 1) + step, 1, maxNibbles(dialect, action, key) || 4)
    return { ...action, [key]: { ...group, nibbleCount } }
  })

/** The 32-bit form of an FX instruction. */
export const setFxDouble = (document: PlcProgramDocument, rungId: string, actionId: string, double: boolean) =>
  change(document, rungId, actionId, (action, dialect) => {
    // A missing fxDouble counts as false, so asking for the form that is already in effect is
    // refused.
    if (dialect !== 'fx' || !hasFxDoubleForm(action.type) || double === (action.fxDouble === true)) return undefined
    if (double) return { ...action, fxDouble: true }
    // Sixteen bits take four groups, and no larger constants than these.
    const { min, max } = wholeRange(2)
    // Every field is walked, not just the declared parameters, so a constant preset is narrowed
    // too. A group of 6 shrinks to 4 and one of 2 stays; fields that are neither groups nor
    // constants pass through unchanged.
    const fitting = Object.entries(action).map(([key, value]) => {
      if (isBitGroup(value)) return [key, { ...value, nibbleCount: Math.min(4, value.nibbleCount) }]
      return [key, value?.kind === 'const' ? { ...value, value: clampInt(value.value, min, max) } : value]
    })
    return omit(Object.fromEntries(fitting), 'fxDouble')
  })

/**
 * The comparison uses the type in effect, so picking the one that the action already works with
 * changes nothing.
 */
export const setDataType = (document: PlcProgramDocument, rungId: string, actionId: string, dataType: DataType) =>
  change(document, rungId, actionId, (action, dialect) =>
    dialect === 'siemens' && effectiveDataType(action) !== dataType ? withDataType(action, dataType) : undefined,
  )

/**
 * An instruction without a choice of types is refused first, so nextInCycle doesn't get an empty
 * list.
 */
export const cycleDataType = (document: PlcProgramDocument, rungId: string, actionId: string) =>
  change(document, rungId, actionId, (action, dialect) =>
    dialect === 'siemens' && allowedDataTypes(action.type).length
      ? withDataType(action, nextInCycle(allowedDataTypes(action.type), effectiveDataType(action)))
      : undefined,
  )

/** No more can be shifted at once than there is. */
const WITHIN_LENGTH: readonly Key[] = ['shiftWords', 'shiftCount']

function withCount(action: LadderAction, key: Key, value: number): LadderAction | undefined {
  const param = findParam(action.type, key)
  if (param?.kind !== 'bitCount' && param?.kind !== 'preset') return undefined
  const { min = Number.NEGATIVE_INFINITY, max = Number.POSITIVE_INFINITY } = param
  // The value is clamped to the parameter's own limits first, and a limit that isn't declared
  // leaves that side open.
  const changed = { ...action, [key]: clampInt(value, min, max) }
  const length = changed.length ?? Number.POSITIVE_INFINITY
  // The check runs on the changed action, so it works both ways: with a length of 16, a shift of
  // 20 becomes 16, and cutting the length to 4 pulls a shift of 8 down to 4. Missing fields give
  // NaN, which isn't greater than the length, so they aren't added.
  const tooLong = WITHIN_LENGTH.filter((field) => Number(changed[field]) > length)
  return { ...changed, ...Object.fromEntries(tooLong.map((field) => [field, length])) }
}

/** A length, a count, a priority or a channel, kept within its limits. */
export const setActionNumber = (
  document: PlcProgramDocument,
  rungId: string,
  actionId: string,
  key: Key,
  value: number,
) => change(document, rungId, actionId, (action) => withCount(action, key, value))

/**
 * A field without a value starts from the parameter's minimum, or from 0 if it has none: with a
 * minimum of 1, a step of 1 gives 2. withCount then applies the limits.
 */
export const stepActionNumber = (
  document: PlcProgramDocument,
  rungId: string,
  actionId: string,
  key: Key,
  step: number,
) =>
  change(document, rungId, actionId, (action) =>
    withCount(action, key, Number(action[key] ?? findParam(action.type, key)?.min ?? 0) + step),
  )
