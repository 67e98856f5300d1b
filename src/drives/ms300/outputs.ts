/*
 * Works out what the drive's terminals send from the panel state, without keeping or changing
 * anything. analogOutput turns the quantity chosen in 03-20 into a percentage, applies the gain
 * and converts it to the signal type. isOutputOn tests the condition chosen for relay or
 * transistor and turns it round where 02-18 says so.
 */
import { type AnalogSignal, resolveAnalogSignal } from '#drives/analog-signal.ts'
import { frequencyLimits, numberOf, type Values } from './catalogue.ts'
import type { PanelState } from './state.ts'

/** The parameters that choose what relay and transistor tell, and their bits in 02-18, which turns them round. */
const INVERTED_BY = { '02-13': 0, '02-39': 3 } as const

const within100 = (percent: number) => Math.min(100, Math.max(0, percent))

export function percentOfHighest(values: Values, frequency: number): number {
  const { highest } = frequencyLimits(values)
  // A highest frequency of 0 would divide by zero, so it gives 0. At 50 Hz highest, 25 Hz is 50
  // percent.
  return highest > 0 ? within100((frequency / highest) * 100) : 0
}

/** What the drive sends out at AFM; null while nothing is simulated behind the chosen quantity. */
export function analogOutput(state: PanelState): AnalogSignal | null {
  const { powered, parameters: values, referenceFrequency, outputFrequency, monitor } = state
  if (!powered) return null
  const shown: Readonly<Record<number, number>> = {
    0: percentOfHighest(values, outputFrequency),
    1: percentOfHighest(values, referenceFrequency),
    9: monitor.AVI,
    10: monitor.ACI,
    23: numberOf(values, '03-32', 100),
  }
  const percent = shown[Math.round(numberOf(values, '03-20'))]
  if (percent === undefined) return null
  // The gain is a percentage and a negative one counts as 0. Half the range with a gain of 200
  // gives 100, and more gain changes nothing further.
  const level = within100((percent * Math.max(0, numberOf(values, '03-21', 100))) / 100)
  const source = 'ms300-afm'
  const type = Math.round(numberOf(values, '03-31'))
  // A level of 100 ends at 20 mA in both current types, 100 / 5 and 4 + 100 * 0.16, and at 10 V
  // otherwise.
  if (type === 1) return resolveAnalogSignal('0-20mA', level / 5, { source })
  if (type === 2) return resolveAnalogSignal('4-20mA', 4 + level * 0.16, { source })
  return resolveAnalogSignal('0-10V', level / 10, { source })
}

export function isOutputOn(state: PanelState, output: keyof typeof INVERTED_BY): boolean {
  const { parameters: values } = state
  // Picks one bit by division: 8 in 02-18 turns 02-39 round, since 8 / 8 is odd, and leaves 02-13,
  // since 8 / 1 is even.
  const isInverted = Math.floor(numberOf(values, '02-18') / 2 ** INVERTED_BY[output]) % 2 === 1
  return isTrue(state, Math.round(numberOf(values, output))) !== isInverted
}

function isTrue(state: PanelState, condition: number): boolean {
  const { powered, running, faultCode, direction, effectiveDirection } = state
  const { outputFrequency: output, referenceFrequency: reference } = state
  const turns = running && output > 0 && !faultCode
  if (!powered) return false
  switch (condition) {
    case 1:
      return turns
    case 2:
      // Close is enough: 49.9 Hz counts as having reached 50 Hz.
      return turns && Math.abs(output - reference) < 0.2
    case 5:
      return reference <= 0
    case 9:
      return !faultCode
    case 11:
      return faultCode !== ''
    case 25:
      return direction === 'FWD'
    case 26:
      return direction === 'REV'
    case 75:
      return turns && effectiveDirection === 'FWD'
    case 76:
      return turns && effectiveDirection === 'REV'
    default:
      return false
  }
}
