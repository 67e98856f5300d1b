import type { RampTimes } from '#drives/ramp.ts'
import type { Values } from './catalogue.ts'
import { type Inputs, isSelected } from './inputs.ts'

/** The machine resonates inside these bands: the reference never rests there, and leaves them on the side it moves to. */
export function skipCritical(values: Values, frequency: number, rises: boolean): number {
  if (values['2501'] !== 1) return frequency
  let result = frequency
  for (const code of [2502, 2504, 2506]) {
    const [low, high] = [values[code] ?? 0, values[code + 1] ?? 0]
    if (high > low && result > low && result < high) result = rises ? high : low
  }
  return result
}

/** Ramp times lead from a standstill to the highest frequency. */
const rateOf = (values: Values, seconds: number) =>
  seconds > 0 ? Math.max(1, Math.abs(values['2008'] || 50)) / seconds : Number.POSITIVE_INFINITY

export const emergencyRamp = (values: Values): RampTimes => ({ rate: rateOf(values, values['2208'] ?? 30), shape: 0 })

/** An input may choose the second pair of times. */
export function rampTimes(values: Values, accelerates: boolean, inputs: Inputs): RampTimes {
  const isSecond = isSelected(Math.round(values['2201'] ?? 0), inputs)
  const first = isSecond ? 2205 : 2202
  const seconds = values[accelerates ? first : first + 1] ?? (isSecond ? 60 : 30)
  return { rate: rateOf(values, seconds), shape: Math.max(0, values[first + 2] ?? 0) }
}
