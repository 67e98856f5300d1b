// Siemens data types: their width and the areas that hold them.
import type { DataType } from './types.ts'

interface DataTypeRow {
  label: string
  /** In bytes. */
  width: 1 | 2 | 4
  defaultArea: string
  targets: readonly string[]
  sources: readonly string[]
}

const BYTE = {
  width: 1,
  defaultArea: 'VB',
  targets: ['VB', 'QB', 'MB', 'SB', 'SMB'],
  sources: ['VB', 'IB', 'QB', 'MB', 'SMB', 'SB'],
} as const
const WORD = {
  width: 2,
  defaultArea: 'VW',
  targets: ['VW', 'QW', 'MW', 'SW', 'SMW'],
  sources: ['VW', 'IW', 'QW', 'MW', 'SMW', 'SW', 'T', 'C'],
} as const
const DWORD = {
  width: 4,
  defaultArea: 'VD',
  targets: ['VD', 'QD', 'MD', 'SD', 'SMD'],
  sources: ['VD', 'ID', 'QD', 'MD', 'SMD', 'SD'],
} as const

export const DATA_TYPES: Readonly<Record<DataType, DataTypeRow>> = {
  byte: { label: '字节', ...BYTE },
  word: { label: '字', ...WORD },
  dword: { label: '双字', ...DWORD },
  int: { label: '整数', ...WORD },
  dint: { label: '双整数', ...DWORD },
  real: { label: '实数', ...DWORD },
}

/** The whole numbers that so many bytes hold; a single one has no sign. */
export const wholeRange = (width: 1 | 2 | 4) => {
  const half = 2 ** (8 * width - 1)
  return width === 1 ? { min: 0, max: 2 * half - 1 } : { min: -half, max: half - 1 }
}

const BYTE_ADDRESSED = /^(?:SM|[VIQMS])([BWD])$/
const WIDTHS: Readonly<Record<string, number>> = { B: 1, W: 2, D: 4 }
/** How many bytes an address of the area covers; nothing for bits, timers and counters. */
export function byteAreaWidth(area: string): number | undefined {
  const letter = BYTE_ADDRESSED.exec(area)?.[1]
  return letter ? WIDTHS[letter] : undefined
}
