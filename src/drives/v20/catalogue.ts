import { decimalsOf, roundTo } from '#drives/numbers.ts'
import { PARAMETERS, type Parameter, type Value } from './parameters.ts'

/** Every value of the drive by its parameter's code. */
export type Values = Readonly<Record<string, Value>>

const BY_CODE: ReadonlyMap<string, Parameter> = new Map(PARAMETERS.map((row) => [row.code, row]))

export const parameterByCode = (code: string) => BY_CODE.get(code)

export const defaultValues = (): Record<string, Value> =>
  Object.fromEntries(PARAMETERS.map(({ code, defaultValue }) => [code, defaultValue]))

export const numberIn = (values: Values, code: string) => Number(values[code] ?? BY_CODE.get(code)?.defaultValue)

/** Options, modes and functions are whole numbers. */
export const choiceIn = (values: Values, code: string) => Math.round(numberIn(values, code))

// ---- What the keypad lists -----------------------------------------------------------------------------------------

/** Elements of one parameter share it: P0756 of P0756[1]. */
export const baseOf = (code: string) => code.replace(/\[\d+\]$/, '')
export const indexOf = (code: string) => Number(/\[(\d+)\]$/.exec(code)?.[1] ?? 0)
export const isElement = (code: string) => code.endsWith(']')
/** 756 of P0756[1]. */
export const numberOf = (code: string) => Number(baseOf(code).slice(1))

const BY_NUMBER = PARAMETERS.filter(({ code }) => code !== 'Cn').sort(
  (a, b) => numberOf(a.code) - numberOf(b.code) || indexOf(a.code) - indexOf(b.code),
)

/** What the access level lets see, by number. */
export function visibleParameters(values: Values): readonly Parameter[] {
  const level = Math.max(1, numberIn(values, 'P0003'))
  return BY_NUMBER.filter(({ accessLevel }) => accessLevel <= level)
}

/** One row for each number: elements are chosen behind it. */
export const listedParameters = (values: Values): readonly Parameter[] =>
  visibleParameters(values).filter((row, at, rows) => at === 0 || baseOf(rows[at - 1]!.code) !== baseOf(row.code))

/** The one that the keypad stands on; another when the access level hides it. */
export function currentParameter(values: Values, selected: string): Parameter {
  const rows = visibleParameters(values)
  const base = baseOf(selected)
  return rows.find(({ code }) => code === selected) ?? rows.find(({ code }) => baseOf(code) === base) ?? rows[0]!
}

// ---- Values --------------------------------------------------------------------------------------------------------

export const formatValue = ({ decimals }: Parameter, value: Value) =>
  typeof value === 'number' && decimals > 0 ? value.toFixed(decimals) : String(value)

export function turn<Item>(items: readonly Item[], from: Item, by: number): Item {
  const at = Math.max(0, items.indexOf(from))
  return items[(at + by + items.length) % items.length]!
}

/** One press of an arrow key while a value is edited; ten steps at once while it is held long. */
export function stepValue(row: Parameter, value: Value, direction: 1 | -1, isFast: boolean): Value {
  const { options, step = 1, min = Number.NEGATIVE_INFINITY, max = Number.POSITIVE_INFINITY } = row
  if (options) {
    const values = options.map((option) => option.value)
    return turn(values, value, direction)
  }
  const stepped = Number(value) + direction * step * (isFast ? 10 : 1)
  return roundTo(Math.min(max, Math.max(min, stepped)), decimalsOf(step))
}

/** How far the simulated drive goes by a parameter. */
export type Effect = 'runtime' | 'panel' | 'parameter-only' | 'reserved'

const ONLY_ENTERED: ReadonlySet<string> = new Set(
  [
    'P0003 P0100 P0210 P0301 P0304 P0305 P0307 P0310 P0311 P0335 P0640',
    'P1047 P1048 P1210 P1211 P1300 P1900 r2110[0]',
  ].flatMap((codes) => codes.split(' ')),
)

export function effectOf(code: string): Effect {
  if (ONLY_ENTERED.has(code)) return 'parameter-only'
  if (code === 'P0810') return 'reserved'
  return code === 'P0010' || code === 'P3900' ? 'panel' : 'runtime'
}
