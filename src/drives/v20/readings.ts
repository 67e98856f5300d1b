import { numberIn } from './catalogue.ts'
import type { PanelState } from './state.ts'

/** Supply and motor of the simulated unit: 3 AC 400 V, 0.75 kW. */
const NOMINAL = { voltage: 400, current: 1.86 }

export const highestFrequency = (state: PanelState) => Math.max(1, numberIn(state.parameters, 'P1082'))

/** What the drive measures besides its frequency, in V and A. */
export function readings(state: PanelState) {
  const part = Math.min(1, state.outputFrequency / highestFrequency(state))
  return {
    outputVoltage: NOMINAL.voltage * part,
    outputCurrent: NOMINAL.current * part,
    dcBusVoltage: NOMINAL.voltage * Math.SQRT2,
  }
}
