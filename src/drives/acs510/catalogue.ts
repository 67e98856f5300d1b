import { decimalsOf, roundTo } from '#drives/numbers.ts'
import type { DriveParameter } from '#drives/panel-tables.ts'
import { unitText } from './options.ts'
import { PARAMETERS } from './parameters.ts'

/** Every value of the drive by its parameter's code. */
export type Values = Record<string, number>

const BY_CODE: ReadonlyMap<string, DriveParameter> = new Map(PARAMETERS.map((row) => [row.code, row]))

export const parameterByCode = (code: string) => BY_CODE.get(code)

export const defaultValues = (): Values =>
  Object.fromEntries(PARAMETERS.map(({ code, defaultValue }) => [code, defaultValue]))

/** As a keypad lists a group. */
export const groupParameters = (group: number): readonly DriveParameter[] =>
  PARAMETERS.filter((row) => row.group === group).sort((a, b) => Number(a.code) - Number(b.code))

export const changedParameters = (values: Values) =>
  PARAMETERS.filter(({ code, readOnly, defaultValue }) => !readOnly && values[code] !== defaultValue)

/** A monitored signal's code from the number that selects it: 103 gives "0103". */
const signalCode = (selected: number) => String(Math.round(selected)).padStart(4, '0')

/** The kind of motor temperature sensor decides what its limits mean. */
function sensorLimits(row: DriveParameter, sensor: number): DriveParameter {
  if (sensor >= 1 && sensor <= 3) return { ...row, unit: '°C', min: -10, max: 200, step: 1 }
  if (sensor === 4) return { ...row, unit: 'ohm', min: 0, max: 5000, step: 1 }
  if (sensor !== 5 && sensor !== 6) return row
  const options = [
    { value: 0, label: 'INACTIVE' },
    { value: 1, label: 'ACTIVE' },
  ]
  return { ...row, min: 0, max: 1, step: 1, options }
}

/** A parameter as it is now: some take their unit and limits from what another one selects. */
export function effectiveParameter(row: DriveParameter, values: Values): DriveParameter {
  const sensor = Math.round(values['3501'] || 0)
  if (row.code === '0145')
    return { ...row, unit: sensor === 4 ? 'ohm' : sensor === 5 || sensor === 6 ? undefined : '°C' }
  if (row.code === '3503' || row.code === '3504') return sensorLimits(row, sensor)
  if (!row.dynamicSource) return row
  const { unit, min, max, step = 0.1 } = parameterByCode(signalCode(values[row.dynamicSource] || 0)) ?? {}
  return { ...row, unit, min, max, step }
}

export const parameterName = ({ name, nameEn }: DriveParameter, english: boolean) => (english && nameEn) || name

export function valueText(row: DriveParameter, value = row.defaultValue, english = false): string {
  const option = row.options?.find((each) => each.value === value)
  if (option) return (english && option.labelEn) || option.label
  return row.unit ? `${value} ${row.unit}` : String(value)
}

/** One press of an arrow key while a value is edited. */
export function stepValue(row: DriveParameter, value: number, direction: 1 | -1, factor = 1): number {
  const { options, step = 1, min = Number.NEGATIVE_INFINITY, max = Number.POSITIVE_INFINITY } = row
  if (options) {
    const at = Math.max(
      0,
      options.findIndex((each) => each.value === value),
    )
    return options[(at + direction + options.length) % options.length]!.value
  }
  return roundTo(Math.min(max, Math.max(min, value + step * direction * factor)), decimalsOf(step))
}

/** Whether the drive can work with a stored value: one of the options, or a number within the limits. */
export const isOffered = ({ options, min, max }: DriveParameter, value: number) =>
  options
    ? options.some((each) => each.value === value)
    : (min === undefined || value >= min) && (max === undefined || value <= max)

const ONE_DECIMAL: ReadonlySet<string | undefined> = new Set(['Hz', 'A', '%', 'kW', 'V', '°C'])
const fixed = (value: number, decimals: number) => roundTo(value, decimals).toFixed(decimals)
const scale = (value: number, low: number, high: number, from: number, to: number) =>
  high === low ? value : from + ((value - low) / (high - low)) * (to - from)

function bar(value: number, low: number, high: number): string {
  const part = high === low ? 0 : Math.min(1, Math.max(0, (value - low) / (high - low)))
  const full = Math.round(part * 5)
  return `[${'#'.repeat(full)}${'-'.repeat(5 - full)}]`
}

const [FORMAT_BAR, FORMAT_DIRECT] = [8, 9]

/** What one of the three lines of the keypad's first screen shows. */
export function displaySignal(values: Values, line: 0 | 1 | 2): string {
  const first = 3401 + 7 * line
  const setting = (at: number, missing = 0) => values[first + at] ?? missing
  const selected = Math.round(setting(0, 100))
  if (selected === 100) return ''
  const signal = parameterByCode(signalCode(selected))
  if (!signal) return 'n.a.'
  const row = effectiveParameter(signal, values)
  const value = values[row.code] ?? row.defaultValue
  const format = Math.round(setting(3, FORMAT_DIRECT))
  if (format === FORMAT_BAR) return bar(value, setting(1), setting(2))
  if (format === FORMAT_DIRECT) {
    if (row.options) return valueText(row, value)
    return [fixed(value, ONE_DECIMAL.has(row.unit) ? 1 : 0), row.unit].filter(Boolean).join(' ')
  }
  const scaled = scale(value, setting(1), setting(2), setting(5), setting(6))
  const shown = format < 4 ? fixed(scaled, format) : fixed(Math.max(0, scaled), format - 4)
  return [shown, unitText(Math.round(setting(4)))].filter(Boolean).join(' ')
}
