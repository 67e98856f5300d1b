import { decimalsOf, roundTo } from '#drives/numbers.ts'
import type { DriveParameter } from '#drives/panel-tables.ts'
import { PARAMETERS } from './parameters.ts'

/** Every setting by its parameter's code. Times are in s, whatever unit F0-19 shows them in. */
export type Values = Record<string, number>

const BY_CODE: ReadonlyMap<string, DriveParameter> = new Map(PARAMETERS.map((row) => [row.code, row]))

export const parameterByCode = (code: string) => BY_CODE.get(code)

export const groupParameters = (group: string): readonly DriveParameter[] =>
  PARAMETERS.filter((row) => row.group === group)

export const defaultValues = (): Values =>
  Object.fromEntries(PARAMETERS.map(({ code, defaultValue }) => [code, defaultValue]))

const clamp = (value: number, min: number, max: number) => Math.min(max, Math.max(min, value))

// ---- Ramp times ----------------------------------------------------------------------------------------------------

const TIMES: ReadonlySet<string> = new Set(['F0-17', 'F0-18', 'F8-01', 'F8-02', 'F8-03', 'F8-04'])
const LONGEST_TIME = 6500

/** In s, by the values of F0-19. */
const TIME_UNITS = [1, 0.1, 0.01]
const timeUnit = (values: Values) => TIME_UNITS[values['F0-19'] ?? 1] ?? 0.1

/** Another unit leaves the digits of the ramp times as they are and moves their point: 20.0 s become 200 s. */
export function rescaleTimes(before: Values, after: Values): Values {
  const unit = timeUnit(after)
  const factor = unit / timeUnit(before)
  if (factor === 1) return after
  const next = { ...after }
  for (const code of TIMES) next[code] = roundTo(clamp((after[code] ?? 0) * factor, 0, LONGEST_TIME), decimalsOf(unit))
  return next
}

// ---- Limits --------------------------------------------------------------------------------------------------------

/** No more than another parameter allows; that one comes first. */
const AT_MOST: readonly (readonly [code: string, limit: string])[] = [
  ['F0-12', 'F0-10'],
  ['F0-14', 'F0-12'],
  ...['F0-08', 'F1-04', 'F8-00', 'FA-08'].map((code) => [code, 'F0-10'] as const),
  ['F4-13', 'F4-15'],
  ['F4-28', 'F4-30'],
]

/** Brings every number within its limits, also within those that other parameters set. */
export function withinLimits(values: Values): Values {
  const next = { ...values }
  for (const { code, options, min = 0, max = 0, step = 1, defaultValue } of PARAMETERS) {
    if (options) continue
    const value = clamp(next[code] ?? defaultValue, min, max)
    next[code] = TIMES.has(code) ? value : roundTo(value, decimalsOf(step))
  }
  for (const [code, limit] of AT_MOST) next[code] = Math.min(next[code]!, next[limit]!)
  return next
}

/** Between the lower frequency and the lower one of the two upper limits. */
export const withinFrequencies = (
  { 'F0-10': most = 50, 'F0-12': high = 50, 'F0-14': low = 0 }: Values,
  hertz: number,
) => clamp(hertz, low, Math.min(most, high))

// ---- On the keypad -------------------------------------------------------------------------------------------------

const decimalsIn = ({ code, step = 1 }: DriveParameter, values: Values) =>
  decimalsOf(TIMES.has(code) ? timeUnit(values) : step)

/** The number as the keypad writes it, without its unit. */
export function numberText(row: DriveParameter, value: number, values: Values): string {
  const decimals = row.options ? 0 : decimalsIn(row, values)
  return roundTo(value, decimals).toFixed(decimals)
}

/** For people: what a choice means, or the number with its unit. */
export function valueText(row: DriveParameter, value: number, values: Values): string {
  const label = row.options?.find((option) => option.value === value)?.label
  return label ?? [numberText(row, value, values), row.unit].filter(Boolean).join(' ')
}

/** How much an arrow key may change a number; the shift key goes through these. */
export function editSteps(row: DriveParameter, values: Values): readonly number[] {
  const { code, options, min = 0, max = 0, step = 1 } = row
  if (options) return [1]
  const unit = timeUnit(values)
  const steps = TIMES.has(code)
    ? [1, 10, 100, 1000, 10_000].map((times) => roundTo(unit * times, decimalsOf(unit)))
    : [step, 1, 10, 100]
  return [...new Set(steps)].filter((each) => each <= Math.max(1, max - min))
}

/** One press of an arrow key while a value is edited. Choices go one at a time and end at their ends. */
export function stepValue(row: DriveParameter, value: number, change: number, values: Values): number {
  const { options, min = 0, max = 0 } = row
  if (!options) return roundTo(clamp(value + change, min, max), decimalsIn(row, values))
  const at = options.findIndex((option) => option.value === value)
  return options[clamp(Math.max(0, at) + Math.sign(change), 0, options.length - 1)]!.value
}
