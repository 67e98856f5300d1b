import { type AnalogRange, type AnalogSignal, resolveAnalogSignal } from '#drives/analog-signal.ts'
import { numberOf, type Values } from './catalogue.ts'
import { INPUT } from './inputs.ts'

export type AnalogInput = 'AVI' | 'ACI'
export type AnalogInputs = Readonly<Record<AnalogInput, AnalogSignal | null>>

/** The parameters of each input. */
const SETTINGS = {
  AVI: { use: '03-00', bias: '03-03', biasMode: '03-07', gain: '03-11', filter: '03-15', select: INPUT.fromAvi },
  ACI: { use: '03-01', bias: '03-04', biasMode: '03-08', gain: '03-12', filter: '03-16', select: INPUT.fromAci },
} as const

const ACI_RANGES: readonly AnalogRange[] = ['4-20mA', '0-10V', '0-20mA']
const rangeOf = (values: Values, input: AnalogInput) =>
  (input === 'ACI' && ACI_RANGES[Math.round(numberOf(values, '03-29'))]) || '0-10V'

/** What 03-00 and 03-01 use an input for. */
export const USE = { frequency: 1, pidSetpoint: 4, pidFeedback: 5 } as const

export const inputFor = (values: Values, use: number): AnalogInput | undefined =>
  (['AVI', 'ACI'] as const).find((input) => Math.round(numberOf(values, SETTINGS[input].use)) === use)

/** The input that gives the frequency: one that a terminal selects, or that is set to it. AVI comes first. */
export const frequencyInput = (values: Values, active: ReadonlySet<number>): AnalogInput | undefined =>
  (['AVI', 'ACI'] as const).find(
    (input) =>
      active.has(SETTINGS[input].select) || Math.round(numberOf(values, SETTINGS[input].use)) === USE.frequency,
  )

/** A signal as the input reads it, by the range that it is set to. */
function readSignal(values: Values, input: AnalogInput, signal: AnalogSignal | null): AnalogSignal | null {
  if (!signal) return null
  const range = rangeOf(values, input)
  const read = resolveAnalogSignal(range, signal.value, { source: signal.source })
  if (read.kind !== signal.kind) return { ...signal, valid: false, fault: 'wrong-mode' }
  return signal.valid ? read : signal
}

/** Below 4 mA the wire must be broken. Other ranges can't tell. */
export function isLost(values: Values, signals: AnalogInputs): boolean {
  if (rangeOf(values, 'ACI') !== '4-20mA') return false
  const signal = readSignal(values, 'ACI', signals.ACI)
  return !signal?.valid && signal?.fault !== 'wrong-mode'
}

function withBias(level: number, bias: number, mode: number): number {
  switch (mode) {
    case 1:
      return Math.max(level, bias)
    case 2:
      return Math.min(level, bias)
    case 3:
      return Math.abs(level - bias)
    case 4:
      return level - bias
    default:
      return level + bias
  }
}

const SETTLED = 0.05

/** An input's level in percent, which follows its signal through a filter. */
export class AnalogLevel {
  private readonly input: AnalogInput
  private signal: AnalogSignal | null = null
  private level = 0
  private target = 0
  private lastAt = 0

  constructor(input: AnalogInput) {
    this.input = input
  }

  /** False while it still moves. A filter shorter than a step has no effect. */
  update(values: Values, signal: AnalogSignal | null, now: number, stepMs: number): boolean {
    const filterMs = 1000 * numberOf(values, SETTINGS[this.input].filter, 0.01)
    const rest = (this.level - this.target) * Math.exp((this.lastAt - now) / Math.max(1, filterMs))
    this.level = this.target + rest
    this.lastAt = now
    this.signal = readSignal(values, this.input, signal)
    this.target = this.signal?.valid ? this.signal.percent : 0
    if (filterMs <= stepMs || Math.abs(this.level - this.target) < SETTLED) this.level = this.target
    return this.level === this.target
  }

  /** After gain and bias, -100 to 100. Below 0 it asks for the other direction. */
  command(values: Values): number {
    if (!this.signal?.valid) return 0
    const { gain, bias, biasMode } = SETTINGS[this.input]
    const level = (this.level * numberOf(values, gain, 100)) / 100
    const result = withBias(level, numberOf(values, bias), Math.round(numberOf(values, biasMode)))
    return Math.min(100, Math.max(-100, result))
  }

  percent(values: Values): number {
    return Math.max(0, this.command(values))
  }
}
