import { baseOf, choiceIn, currentParameter, formatValue, indexOf, parameterByCode } from './catalogue.ts'
import type { Value } from './parameters.ts'
import { readings } from './readings.ts'
import type { PanelState } from './state.ts'

/** What the drive's own display shows. */
export interface Display {
  main: string
  unit: string
  /** Of what is shown. */
  code: string
  /** Which character of `main` is edited. */
  digitCursor?: number
}

const REGIONS = ['50', '60HP', '60']
const DC_BUS = (volts: number) => `dC${Math.round(volts)}`

/** The parameter that is edited or chosen; none while an application macro is. */
export const shownParameter = ({ editingParameter, parameters, selectedParameter }: PanelState) =>
  editingParameter ? parameterByCode(editingParameter) : currentParameter(parameters, selectedParameter)

export function readDisplay(state: PanelState): Display {
  if (!state.powered) return { main: '', unit: '', code: '' }
  switch (state.menu) {
    case 'OUTPUT':
      return output(state)
    case 'FAULT_CODE':
      return { main: state.faultCode, unit: '', code: 'FAULT' }
    case 'FAULT_RECORD':
      return faultRecord(state)
    case 'FREQUENCY_SELECTION':
      return { main: REGIONS[choiceIn(state.parameters, 'P0100')]!, unit: 'Hz', code: 'P0100' }
    case 'SETUP': {
      const { setupItem: code, parameters, selectedApplicationMacro } = state
      const main = code === 'Cn' ? `-${parameters.Cn}` : code === 'AP' ? `-${selectedApplicationMacro}` : code
      return { main, unit: '', code }
    }
    case 'DIGIT_EDIT': {
      const { digitEditTarget, digitEditText, digitEditPosition, editingParameter, selectedParameter } = state
      const letter = digitEditTarget === 'PARAMETER' ? 'P' : ''
      const digitCursor = digitEditPosition + letter.length
      return { main: letter + digitEditText, unit: '', code: editingParameter || selectedParameter, digitCursor }
    }
  }
  const row = shownParameter(state)
  if (!row) return { main: String(state.editingValue), unit: '', code: state.editingParameter }
  const { code, unit = '' } = row
  if (state.menu === 'PARAMETERS') return { main: baseOf(code), unit: '', code: baseOf(code) }
  if (state.menu === 'PARAMETER_INDEX') return { main: `in${String(indexOf(code)).padStart(3, '0')}`, unit: '', code }
  return { main: formatValue(row, state.editingValue), unit, code }
}

function output(state: PanelState): Display {
  const { displayItem: code, parameters } = state
  const { outputVoltage, outputCurrent, dcBusVoltage } = readings(state)
  const row = parameterByCode(code)
  const value: Value | undefined = row && parameters[code]
  if (row && value !== undefined) return { main: formatValue(row, value), unit: row.unit ?? '', code }
  if (code === 'r0025') return { main: String(Math.round(outputVoltage)), unit: 'V', code }
  if (code === 'r0027') return { main: outputCurrent.toFixed(2), unit: 'A', code }
  if (code === 'r0026') return { main: DC_BUS(dcBusVoltage), unit: '', code }
  const frequency = code === 'r1078' ? state.referenceFrequency : state.outputFrequency
  return { main: frequency.toFixed(2), unit: 'Hz', code }
}

function faultRecord({ faultRecordItem: code, faultSnapshot: snapshot }: PanelState): Display {
  if (code === 'r0955') return { main: String(snapshot.statusWord).padStart(3, '0'), unit: '', code }
  if (code === 'r0956') return { main: DC_BUS(snapshot.dcBusVoltage), unit: '', code }
  if (code === 'r0957') return { main: snapshot.outputCurrent.toFixed(2), unit: 'A', code }
  if (code === 'r0958') return { main: String(Math.round(snapshot.outputVoltage)), unit: 'V', code }
  return { main: snapshot.frequencySetpoint.toFixed(2), unit: 'Hz', code }
}

/** The small signs above the value: fault, running, reversed, and by hand or jogging. */
export function symbolsOf({ faultCode, running, effectiveDirection, operationMode }: PanelState): string {
  const mode = { AUTO: '', MANUAL: 'H', JOG: 'H*' }[operationMode]
  return [faultCode && '×', running && '●', effectiveDirection === 'REV' && '↶', mode].filter(Boolean).join(' ')
}
