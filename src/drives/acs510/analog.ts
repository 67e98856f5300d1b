import type { AnalogSignal } from '#drives/analog-signal.ts'
import type { Values } from './catalogue.ts'

/** Both inputs: from a voltage or a current source. */
export type AnalogModes = readonly ['U' | 'I', 'U' | 'I']
export type AnalogInputs = readonly (AnalogSignal | null)[]

const limit = (value: number) => Math.min(100, Math.max(0, value))

/** The signal at an input, in percent; null when there is none or its selector stands wrong. */
export function rawPercent(signals: AnalogInputs, modes: AnalogModes, input: 1 | 2): number | null {
  const signal = signals[input - 1]
  if (!signal?.valid || (signal.kind === 'voltage') !== (modes[input - 1] === 'U')) return null
  return limit(signal.percent)
}

export function inputVolts(signals: AnalogInputs, modes: AnalogModes, input: 1 | 2): number | null {
  const percent = rawPercent(signals, modes, input)
  const signal = signals[input - 1]
  if (percent === null || !signal) return null
  return Math.min(10, Math.max(0, signal.kind === 'voltage' ? signal.value : percent / 10))
}

/** Where a value lies between two limits, in percent. */
export function spread(value: number, low: number, high: number): number {
  if (high <= low) return value >= high ? 100 : 0
  return limit(((value - low) / (high - low)) * 100)
}

/** After the input's own limits. */
export function scaledPercent(values: Values, raw: number | null, input: 1 | 2): number | null {
  const first = input === 1 ? 1301 : 1304
  return raw === null ? null : spread(raw, values[first] ?? 0, values[first + 1] ?? 100)
}

/** The two current outputs, in mA. They follow their signals through a filter. */
export class AnalogOutputs {
  readonly current = [0, 0]
  private lastAt = 0

  /** False while an output still moves. */
  update(values: Values, powered: boolean, now: number): boolean {
    const seconds = Math.max(0.001, (now - this.lastAt) / 1000)
    this.lastAt = now
    let settled = true
    for (const [at, first] of [1501, 1507].entries()) {
      const target = powered ? targetOf(values, first) : 0
      const filter = Math.max(0, values[first + 5] ?? 0)
      const next = this.current[at]! + (target - this.current[at]!) * (filter === 0 ? 1 : seconds / (filter + seconds))
      this.current[at] = Math.abs(target - next) < 0.01 ? target : next
      settled &&= this.current[at] === target
    }
    return settled
  }
}

/** Currents that feed a motor's temperature sensor, by what an output is set to. */
export const EXCITATION: Readonly<Record<number, number>> = { 99: 1.6, 100: 9.1 }

function targetOf(values: Values, first: number): number {
  const content = Math.round(values[first] ?? 0)
  const excitation = EXCITATION[content]
  if (excitation !== undefined) return excitation
  const [low = 0, high = 0, from = 0, to = 0] = [1, 2, 3, 4].map((at) => values[first + at])
  const value = values[String(content).padStart(4, '0')] ?? 0
  return high <= low ? from : from + (spread(value, low, high) / 100) * (to - from)
}
