/*
 * Builds the table of read-only signals from the panel state, the inputs and the process
 * controller. Speed, voltage and power aren't measured but derived from the output frequency as a
 * share of the rated one. The function changes nothing and returns only its own codes, so the
 * caller has to join them with the settings.
 */
import { type AnalogInputs, type AnalogModes, rawPercent } from './analog.ts'
import type { Values } from './catalogue.ts'
import type { Inputs } from './inputs.ts'
import type { ProcessControl } from './process-control.ts'
import type { PanelState } from './state.ts'

interface Measured {
  modes: AnalogModes
  process: ProcessControl
  motorTemperature: number
  /** How long ago the last fault was, as far as the drive knows. */
  faultSeconds: number
}

/** Groups 01 and 04: what the drive measures, and its last faults. */
export function readings(
  { parameters: values, outputFrequency, effectiveDirection, current, torque, powered, faultHistory }: PanelState,
  inputs: Inputs,
  signals: AnalogInputs,
  { modes, process, motorTemperature, faultSeconds }: Measured,
): Values {
  const nominal = Math.max(1, values['9907'] || 50)
  const share = outputFrequency / nominal
  // At 25 Hz of 50 and a rated speed of 1440 this gives 720.
  const speed = Math.round(share * (values['9908'] || 1440))
  // The first input is the lowest bit: with the first and third on, the sum is 5.
  const bits = (from: number) => [0, 1, 2].reduce((sum, at) => sum + (inputs[from + at] ? 2 ** at : 0), 0)
  // A lost signal reads 0 here, while the controller treats it as missing.
  const raw = (input: 1 | 2) => rawPercent(signals, modes, input) ?? 0
  // The history must have its newest fault first.
  const [last, ...earlier] = faultHistory
  const numberOf = (code = '') => Number(code.slice(1))
  return {
    '0101': effectiveDirection === 'REV' ? -speed : speed,
    '0102': speed,
    '0103': outputFrequency,
    '0104': current,
    '0105': torque,
    '0106': (values['9909'] || 4) * share,
    '0107': powered ? 540 : 0,
    '0109': (values['9905'] || 400) * share,
    '0118': bits(0),
    '0119': bits(3),
    '0120': raw(1),
    '0121': raw(2),
    '0128': process.setpoint,
    '0130': process.feedback,
    '0132': process.output,
    '0145': motorTemperature,
    '0401': numberOf(last?.code),
    '0402': Math.floor(faultSeconds / 86_400),
    '0403': Math.floor(faultSeconds),
    '0404': last ? Math.round((last.frequency / nominal) * (values['9908'] || 1440)) : 0,
    '0405': last?.frequency ?? 0,
    '0406': last ? values['9905'] || 400 : 0,
    '0407': last?.current ?? 0,
    '0412': numberOf(earlier[0]?.code),
    '0413': numberOf(earlier[1]?.code),
  }
}
