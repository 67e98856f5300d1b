import type { PanelState } from './state.ts'
import { numberText, parameterByCode } from './values.ts'

export interface ScreenFrame {
  /** Lamps above the number. */
  indicators: readonly { label: string; isLit: boolean }[]
  text: string
  role: 'output' | 'fault' | 'parameter' | 'edit'
  message: string
}

/** What the keypad's screen shows; body and dialog draw the same. Without power it shows nothing. */
export function drawScreen(state: PanelState): ScreenFrame | null {
  const { powered, running, effectiveDirection, parameters, screenMessage: message } = state
  if (!powered) return null
  const indicators = [
    { label: 'RUN', isLit: running },
    { label: 'REMOTE', isLit: parameters['F0-02'] !== 0 },
    { label: 'FWD/REV', isLit: effectiveDirection === 'FWD' },
    { label: 'TUNE/TC', isLit: false },
  ]
  return { indicators, message, ...mainText(state) }
}

/** The fault that stands on the first screen. The menus stay open: what caused it may have to be set there. */
export const shownFault = ({ menu, faultCode }: PanelState) => (menu === 'OUTPUT' ? faultCode : '')

function mainText(state: PanelState): Pick<ScreenFrame, 'text' | 'role'> {
  const { menu, selectedGroup, selectedParameter, editingValue, parameters } = state
  const fault = shownFault(state)
  if (fault) return { text: fault, role: 'fault' }
  if (menu === 'OUTPUT') return { text: state.outputFrequency.toFixed(2), role: 'output' }
  if (menu === 'GROUP') return { text: selectedGroup, role: 'parameter' }
  if (menu === 'PARAMETERS') return { text: selectedParameter, role: 'parameter' }
  return { text: numberText(parameterByCode(selectedParameter)!, editingValue, parameters), role: 'edit' }
}
