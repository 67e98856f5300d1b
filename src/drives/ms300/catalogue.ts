import { roundTo } from '#drives/numbers.ts'
import { PARAMETERS, type Parameter } from './parameters.ts'

/** Every value of the drive by its parameter's code. */
export type Values = Record<string, number | string>

/** In the order in which the keypad goes through them. */
export const GROUPS = [
  { code: '00', name: '00 使用者参数', nameEn: '00 User parameters' },
  { code: '01', name: '01 基本参数', nameEn: '01 Basic parameters' },
  { code: '02', name: '02 数字输入/输出参数', nameEn: '02 Digital I/O' },
  { code: '03', name: '03 模拟输入/输出参数', nameEn: '03 Analog I/O' },
  { code: '04', name: '04 多段速参数', nameEn: '04 Multi-step speed' },
  { code: '05', name: '05 电机参数', nameEn: '05 Motor parameters' },
  { code: '06', name: '06 保护参数', nameEn: '06 Protection' },
  { code: '08', name: '08 高功能 PID 参数', nameEn: '08 PID' },
] as const

const BY_CODE: ReadonlyMap<string, Parameter> = new Map(PARAMETERS.map((row) => [row.code, row]))

export const parameterByCode = (code: string) => BY_CODE.get(code)

export const groupParameters = (group: string): readonly Parameter[] => PARAMETERS.filter((row) => row.group === group)

export const defaultValues = (): Values =>
  Object.fromEntries(PARAMETERS.map(({ code, defaultValue }) => [code, defaultValue]))

/** A value as a number; some parameters of the motor hold words. */
export function numberOf(values: Values, code: string, missing = 0): number {
  const value = values[code]
  return typeof value === 'number' ? value : missing
}

/** What the output keeps to, in Hz. */
export const frequencyLimits = (values: Values) => ({
  lowest: Math.max(0, numberOf(values, '01-11')),
  highest: Math.min(numberOf(values, '01-00', 50), numberOf(values, '01-10', 599)),
})

/** As the display shows it: a choice by its number, not its label. */
export function valueText({ options, decimals }: Parameter, value: number | string): string {
  if (typeof value === 'string' || options?.some((option) => option.value === value)) return String(value)
  const places = decimals ?? (Number.isInteger(value) ? 0 : 2)
  return roundTo(value, places).toFixed(places)
}

/** One press of an arrow key while a value is edited. Both ends hold. */
export function stepValue(row: Parameter, value: number | string, direction: 1 | -1, factor: number): number {
  const { options, step = 1, min = Number.NEGATIVE_INFINITY, max = Number.POSITIVE_INFINITY, decimals = 3 } = row
  if (options) {
    const at = options.findIndex((option) => option.value === value)
    const next = Math.min(options.length - 1, Math.max(0, Math.max(0, at) + direction))
    return options[next]!.value
  }
  const from = typeof value === 'number' ? value : (row.min ?? 0)
  return roundTo(Math.min(max, Math.max(min, from + step * direction * factor)), decimals)
}
