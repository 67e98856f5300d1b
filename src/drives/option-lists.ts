import type { ParameterOption } from './panel-tables.ts'

/**
 * The choices of parameters as their tables write them: codes, their values with labels in the order of editing
 * ("0 未选择; 1 DI1"), and English labels where there are some.
 */
export type OptionList = readonly [codes: string, labels: string, english?: string]

const read = (list: string): [value: number, label: string][] =>
  list.split('; ').map((entry) => {
    const [value = ''] = entry.split(' ', 1)
    return [Number(value), entry.slice(value.length + 1)]
  })

/** By the parameter's code. */
export const readOptionLists = (lists: readonly OptionList[]): ReadonlyMap<string, readonly ParameterOption[]> =>
  new Map(
    lists.flatMap(([codes, labels, english]) => {
      const translated = new Map(english ? read(english) : [])
      const options = read(labels).map(([value, label]) => ({ value, label, labelEn: translated.get(value) }))
      return codes.split(' ').map((code) => [code, options] as const)
    }),
  )
