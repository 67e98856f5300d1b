import { isMacro, presetsOf } from '#drives/generic/macros.ts'
import type { Values } from './catalogue.ts'

/** What this drive's macros set beyond the plain drive's. */
const MORE = { 1101: 1, 1107: 0, 1108: 100 }

/** What a macro doesn't name keeps its value. */
export function applyMacro(values: Values, macro: number): Values {
  const name = String(macro)
  if (!isMacro(name)) return { ...values, 9902: macro }
  const presets = Object.fromEntries(presetsOf(name).map(([code, value]) => [code, Number(value)]))
  // The alternate macro runs without an enabling input here.
  const enable: Values = name === '3' ? { 1601: 0 } : {}
  return { ...values, ...presets, ...MORE, ...enable, 9902: macro }
}
