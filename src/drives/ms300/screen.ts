import { frequencyLimits, numberOf, parameterByCode, valueText } from './catalogue.ts'
import type { Parameter } from './parameters.ts'
import { PAGES, type PanelState } from './state.ts'

const DC_BUS_VOLTS = 560

/** The parameter that the keypad stands on. */
export const parameterOf = ({ selectedParameter }: PanelState): Parameter => parameterByCode(selectedParameter)!

/** Its value, or what an edit has made of it so far. */
export const shownValue = (state: PanelState): number | string =>
  state.menu === 'EDIT'
    ? state.editingValue
    : (state.parameters[state.selectedParameter] ?? parameterOf(state).defaultValue)

const estimates = ({ powered, running, outputFrequency, parameters }: PanelState) => {
  const volts = numberOf(parameters, '01-02', 440)
  const share = outputFrequency / Math.max(1, frequencyLimits(parameters).highest)
  return {
    busVoltage: powered ? DC_BUS_VOLTS : 0,
    outputVoltage: powered && running ? Math.min(volts, volts * share) : 0,
    motorSpeed:
      (outputFrequency * numberOf(parameters, '05-03', 1410)) / Math.max(1, numberOf(parameters, '01-01', 50)),
  }
}

const twoDigits = (value: number) => String(value).padStart(2, '0')

/** What page U shows is the user's choice: parameter 00-04. */
function chosenSignal(state: PanelState): string {
  const { monitor, parameters } = state
  const { busVoltage, outputVoltage, motorSpeed } = estimates(state)
  switch (Math.round(numberOf(parameters, '00-04', 3))) {
    case 0:
      return `A${state.outputCurrent.toFixed(1)}`
    case 2:
      return `H${state.outputFrequency.toFixed(2)}`
    case 3:
      return `v${busVoltage}`
    case 4:
      return `E${outputVoltage.toFixed(0)}`
    case 7:
      return `r${motorSpeed.toFixed(0)}`
    case 10:
      return `b${monitor.pidFeedback.toFixed(1)}`
    case 11:
      return `1.${monitor.AVI.toFixed(1)}`
    case 12:
      return `2.${monitor.ACI.toFixed(1)}`
    case 16:
      return `i${twoDigits(numberOf(parameters, '02-50'))}`
    case 17:
      return `o${twoDigits(numberOf(parameters, '02-51'))}`
    case 18:
      return `S${twoDigits(monitor.speedStep)}`
    case 42:
      return `h.${monitor.pidSetpoint.toFixed(1)}`
    case 44:
      return `b${monitor.pidFrequency.toFixed(2)}`
    case 63:
      return `E.${numberOf(parameters, '06-17')}`
    case 64:
      return 'n.0'
    default:
      return `U${state.referenceFrequency.toFixed(2)}`
  }
}

/** A page of the monitor, its letter first. */
export function monitorText(state: PanelState): string {
  switch (state.displayPage) {
    case 'H':
      return `H${state.outputFrequency.toFixed(2)}`
    case 'U':
      return chosenSignal(state)
    case 'A':
      return `A${state.outputCurrent.toFixed(1)}`
    case 'FRD':
      return state.direction === 'FWD' ? 'Frd' : 'rEv'
    default:
      return `F${state.referenceFrequency.toFixed(2)}`
  }
}

/** The fault or warning that covers the first page. The menus stay open: its cause may have to be set right there. */
export const shownAlert = ({ menu, displayPage, faultCode, warningCode }: PanelState) =>
  menu === 'OUTPUT' && displayPage === PAGES[0] ? faultCode || warningCode : ''

/** What the display says now; nothing without power. A message covers all else. */
export function displayText(state: PanelState): string {
  const { powered, displayMessage, menu } = state
  if (!powered) return ''
  const words = displayMessage || shownAlert(state)
  if (words) return words
  if (menu === 'OUTPUT') return monitorText(state)
  if (menu === 'GROUP') return state.selectedGroup
  return menu === 'EDIT' ? valueText(parameterOf(state), state.editingValue) : state.selectedParameter.replace('-', '')
}

/** Words take more room than the digits that the display is made for. */
export const isInWords = (text: string) => text.length > 7 || /[^ -~]/.test(text)

/** A reversal makes both lamps of the direction blink. */
export type Lamp = 'off' | 'on' | 'blinking'

export function lamps({ powered, running, effectiveDirection, directionTransition }: PanelState) {
  const lit = (on: boolean): Lamp => (powered && on ? 'on' : 'off')
  const turned = (direction: string) =>
    powered && directionTransition !== 'steady' ? 'blinking' : lit(effectiveDirection === direction)
  return { run: lit(running), stop: lit(!running), forward: turned('FWD'), reverse: turned('REV') }
}
