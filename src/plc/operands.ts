import type { BitGroupOf, LadderOperand, OperandOf } from './types.ts'

/** Stored programs hold the bit group of a move's target also without its `kind`. */
export const isBitGroup = <Ref>(value: unknown): value is BitGroupOf<Ref> =>
  typeof value === 'object' && value !== null && 'nibbleCount' in value

/** An operand as it should be: stored programs also write a constant as a bare number. */
export function toPresetOperand<Ref>(value: OperandOf<Ref> | number | undefined): OperandOf<Ref> {
  return typeof value === 'object' && value !== null ? value : { kind: 'const', value: Math.trunc(value ?? 0) }
}

/** What stands where an operand belongs: stored programs also hold bare numbers and address texts. */
export function readOperand<Ref>(value: unknown): OperandOf<Ref> {
  if (typeof value === 'number') return { kind: 'const', value }
  const operand = typeof value === 'object' && value !== null ? value : { kind: 'device', ref: value }
  return operand as OperandOf<Ref>
}

const wholeNumber = (value: unknown) => Math.trunc(Number(value)) || 0

export const clampInt = (value: number | undefined, min: number, max: number) =>
  Math.min(max, Math.max(min, wholeNumber(value)))

export const formatConstOperand = (value: unknown, dialect: string) =>
  `${dialect === 'fx' || dialect === 'inovance-h' ? 'K' : ''}${wholeNumber(value)}`

const nibblesOf = (nibbleCount: unknown) => Math.max(1, wholeNumber(nibbleCount))
export const bitGroupSize = ({ nibbleCount }: BitGroupOf<unknown>) => 4 * nibblesOf(nibbleCount)

export const formatBitGroupOperand = (nibbleCount: unknown, address: string) =>
  `K${nibblesOf(nibbleCount)}${address.trim().toUpperCase()}`

/** The operand with its address as it is stored. */
export function formatOperand(operand: LadderOperand | number | undefined, dialect: string): string {
  const value = toPresetOperand(operand)
  if (value.kind === 'device') return value.ref
  if (value.kind === 'bitGroup') return formatBitGroupOperand(value.nibbleCount, value.ref)
  return formatConstOperand(value.value, dialect)
}

export function omit<T extends object>(record: T, ...keys: string[]): T {
  return Object.fromEntries(Object.entries(record).filter(([key]) => !keys.includes(key))) as T
}
