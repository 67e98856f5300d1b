/**
 * What each application macro of the generic drive sets, by parameter. Values are texts, as drives have always stored
 * them.
 */
const MACROS = ['1', '2', '3', '4', '5', '6', '7', '15'] as const
export type Macro = (typeof MACROS)[number]

/** One value for each macro, in their order. */
const PRESETS: Readonly<Record<string, string>> = {
  1001: '2 4 9 2 2 1 1 1',
  1002: '0 0 0 0 7 6 6 6',
  1003: '3 3 3 3 3 1 1 1',
  1102: '0 0 0 0 3 2 3 3',
  1103: '1 1 1 12 1 1 1 1',
  1106: '2 2 2 2 2 19 19 19',
  1201: '9 10 9 5 0 9 0 0',
  1304: '0 0 0 0 0 0 0 0',
  1401: '1 1 1 1 1 1 2 2',
  1402: '2 2 2 2 2 2 3 31',
  1403: '3 3 3 3 3 3 31 31',
  1501: '103 103 103 103 103 103 103 103',
  1503: '50 50 50 50 50 50 52 52',
  1507: '104 104 104 104 104 104 130 130',
  1510: '0 0 0 0 0 0 4 4',
  1601: '0 0 6 6 4 5 2 2',
  2008: '50 50 50 50 50 50 52 52',
  2201: '5 0 5 0 0 0 0 0',
  3201: '103 103 103 103 103 103 103 103',
  3401: '103 103 103 103 103 103 103 103',
  4001: '2.5 2.5 2.5 2.5 2.5 2.5 2.5 2.5',
  4002: '3 3 3 3 3 3 3 3',
  4101: '2.5 2.5 2.5 2.5 2.5 2.5 2.5 2.5',
  4102: '3 3 3 3 3 3 3 3',
  8118: '0 0 0 0 0 0 0 0.1',
  8123: '0 0 0 0 0 0 1 2',
}

export const isMacro = (value: unknown): value is Macro => MACROS.includes(value as Macro)

/** The values that a macro sets, in the order of the parameters. */
export const presetsOf = (macro: Macro): [code: string, value: string][] =>
  Object.entries(PRESETS).map(([code, values]) => [code, values.split(' ')[MACROS.indexOf(macro)]!])

/** Parameter 1003: pumps turn forward only. */
export const isForwardOnly = (macro: Macro) => PRESETS['1003']!.split(' ')[MACROS.indexOf(macro)] === '1'

/** Parameter 2008, in Hz. */
export const maxFrequencyOf = (macro: Macro) => Number(PRESETS['2008']!.split(' ')[MACROS.indexOf(macro)])
