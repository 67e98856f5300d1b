export type AnalogRange = '0-10V' | '2-10V' | '0-20mA' | '4-20mA'

/** What one device tells another over an analog wire. */
export interface AnalogSignal {
  kind: 'voltage' | 'current'
  range: AnalogRange
  /** In the range's unit; may lie outside the range. */
  value: number
  unit: 'V' | 'mA'
  /** Place of the value in its range, 0 to 100. */
  percent: number
  /** Whether whoever reads it may go by it. */
  valid: boolean
  fault?: 'under-range' | 'over-range' | 'open-circuit' | 'wrong-mode'
  /** Names the device that sends it, for a person who looks for a fault. */
  source?: string
}

const RANGES: Readonly<Record<AnalogRange, { unit: 'V' | 'mA'; min: number; max: number }>> = {
  '0-10V': { unit: 'V', min: 0, max: 10 },
  '2-10V': { unit: 'V', min: 2, max: 10 },
  '0-20mA': { unit: 'mA', min: 0, max: 20 },
  '4-20mA': { unit: 'mA', min: 4, max: 20 },
}

export function resolveAnalogSignal(
  range: AnalogRange,
  value: number,
  given: Partial<Pick<AnalogSignal, 'valid' | 'fault' | 'source'>> = {},
): AnalogSignal {
  const { unit, min, max } = RANGES[range]
  const percent = Math.min(100, Math.max(0, ((value - min) / (max - min)) * 100))
  const outside = value < min ? 'under-range' : value > max ? 'over-range' : undefined
  const fault = given.fault ?? outside
  const kind = unit === 'V' ? 'voltage' : 'current'
  return { kind, range, value, unit, percent, valid: given.valid ?? !fault, fault, source: given.source }
}

/** The source is switched off. */
export const openCircuit = (range: AnalogRange, source: string) =>
  resolveAnalogSignal(range, 0, { valid: false, fault: 'open-circuit', source })
