import { type AnalogSignal, resolveAnalogSignal } from '#drives/analog-signal.ts'
import type { PanelState } from './state.ts'
import type { Values } from './values.ts'

const percent = (value: number) => Math.min(100, Math.max(0, value))

/** What reaches the analog input, in percent; 0 when its selector stands wrong or the signal leaves its range. */
export function analogPercent(signal: AnalogSignal | null, mode: PanelState['analogInputMode']): number {
  if (!signal?.valid || (signal.kind === 'voltage') !== (mode === 'U')) return 0
  return percent(signal.percent)
}

/** After the input's curve: two points join volts to percent. Backwards it never leads. */
export function analogCommand(input: number, values: Values): number {
  const { 'F4-13': from = 0, 'F4-15': to = 10, 'F4-14': low = 0, 'F4-16': high = 100 } = values
  const part = Math.min(1, Math.max(0, (input / 10 - from) / (Math.max(from + 0.01, to) - from)))
  return percent(low + (high - low) * part)
}

/** The drive's analog output; null while nothing is simulated behind the chosen quantity. */
export function analogOutput(state: PanelState): AnalogSignal | null {
  const { parameters: values, outputFrequency, referenceFrequency, outputCurrent } = state
  const { 'F0-10': most = 50, 'F1-03': rated = 1.5, 'F5-10': offset = 0, 'F5-11': gain = 1 } = values
  const share = (value: number, whole: number) => percent((value / whole) * 100)
  const quantities: Readonly<Record<number, number>> = {
    0: share(outputFrequency, most),
    1: share(referenceFrequency, most),
    2: share(outputCurrent, rated),
    7: analogCommand(state.analogInputs.AI, values),
    13: share(outputFrequency, most),
  }
  const quantity = quantities[values['F5-07'] ?? 0]
  if (!state.powered || quantity === undefined) return null
  return resolveAnalogSignal('0-10V', percent(quantity * gain + offset) / 10, { source: 'md200-ao' })
}

/** Whether an output set to this function is on. Also without power: then the undervoltage output is. */
export function isOutputOn(chosen: number | undefined, state: PanelState): boolean {
  const { powered, running, faultCode, outputFrequency, referenceFrequency, parameters: values } = state
  const { 'F0-10': most = 50, 'F0-12': high = 50, 'F0-14': low = 0 } = values
  const stands = outputFrequency <= 0.01
  switch (chosen) {
    case 1:
      return running
    case 2:
    case 38:
    case 41:
      return faultCode !== ''
    case 4:
      return running && Math.abs(outputFrequency - referenceFrequency) <= 0.025 * most
    case 5:
      return running && stands
    case 15:
      return powered && !faultCode
    case 17:
      return outputFrequency >= high
    case 18:
      return running && outputFrequency <= low
    case 19:
      return !powered
    case 23:
      return stands
    case 33:
      return running && state.effectiveDirection === 'REV'
    default:
      return false
  }
}
