// The parameters that most instructions have.
import type { ParamSpec } from './definition.ts'

type MakeParam = (key: ParamSpec['key'], label: string, more?: Partial<ParamSpec>) => ParamSpec

/** A value to read: a constant, or whatever stands in a device. */
export const operand: MakeParam = (key, label, more) => ({
  key,
  label,
  kind: 'numericOperand',
  areaKind: 'all',
  role: 'read',
  ...more,
})
/** The same, but bits can't hold it. */
export const wordValue: MakeParam = (key, label, more) => operand(key, label, { areaKind: 'word', ...more })

const device =
  (areaKind: 'bit' | 'word', role: 'read' | 'write'): MakeParam =>
  (key, label, more) => ({ key, label, kind: 'deviceRef', areaKind, role, ...more })
export const readBit = device('bit', 'read')
export const writtenBit = device('bit', 'write')
export const readWord = device('word', 'read')
export const writtenWord = device('word', 'write')

export const countOf = (key: ParamSpec['key'], label: string, min: number, max?: number): ParamSpec => ({
  key,
  label,
  kind: 'bitCount',
  min,
  max,
})
