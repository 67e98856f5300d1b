import type { Direction } from '#drives/direction.ts'
import { isNumber, isRecord } from '#drives/stored.ts'
import { defaultValues, GROUPS, numberOf, parameterByCode, type Values } from './catalogue.ts'

type Menu = 'OUTPUT' | 'GROUP' | 'PARAMETERS' | 'EDIT'

/** What MODE goes through: reference, output frequency, the user's own choice, current, direction. */
export const PAGES = ['F', 'H', 'U', 'A', 'FRD'] as const
type Page = (typeof PAGES)[number]

/** All that can be seen of the drive; body and dialog show the same. Frequencies in Hz, current in A. */
export interface PanelState {
  powered: boolean
  running: boolean
  jogActive: boolean
  /** What is asked for; the output follows once it has come to a standstill. */
  direction: Direction
  effectiveDirection: Direction
  /** How far a reversal has come. */
  directionTransition: 'steady' | 'decelerating' | 'accelerating'
  /** What keypad or UP and DOWN ask for. A PID controller's own output doesn't change it. */
  frequencyCommand: number
  referenceFrequency: number
  outputFrequency: number
  outputCurrent: number
  faultCode: string
  warningCode: string
  /** Codes, the newest first; each stands there once. */
  faultHistory: readonly string[]
  /** What its display can show besides, in percent, Hz and bits. */
  monitor: {
    AVI: number
    ACI: number
    pidFeedback: number
    pidSetpoint: number
    pidFrequency: number
    speedStep: number
  }
  /** The keypad's knob, 0 to 100. */
  keypadKnobPercent: number
  /** The last turn of the knob that the drive knows of; an older one never moves it back. */
  knobTurn: number
  displayPage: Page
  displayMessage: string
  menu: Menu
  selectedGroup: string
  selectedParameter: string
  editingValue: number | string
  parameters: Values
}

export const KEPT_FAULTS = 8

/** The faults that this drive trips, by the numbers under which its records hold them. */
export const FAULT_NUMBERS: Readonly<Record<string, number>> = { ACE: 48, EF: 49, EF1: 50 }

/** What is unknown stays: a newer app may need it. */
function readValues(stored: unknown): Values {
  const values = defaultValues()
  if (!isRecord(stored)) return values
  for (const [code, value] of Object.entries(stored)) {
    if (!/^\d{2}-\d{2}$/.test(code) || !isNumber(value)) continue
    const { options, min = value, max = value } = parameterByCode(code) ?? {}
    const isOffered = options ? options.some((option) => option.value === value) : value >= min && value <= max
    if (isOffered) values[code] = value
  }
  return values
}

/** A drive as a work keeps it: its settings and where its keypad was left. Whether it is fed shows the first run. */
export function readPanelState(stored: unknown): PanelState {
  const given = isRecord(stored) ? stored : {}
  const direction = given.direction === 'REV' ? 'REV' : 'FWD'
  const parameters = readValues(given.parameters)
  const selected = typeof given.selectedParameter === 'string' ? parameterByCode(given.selectedParameter) : undefined
  const faults = Array.isArray(given.faultHistory) ? given.faultHistory : []
  return {
    powered: false,
    running: false,
    jogActive: false,
    direction,
    effectiveDirection: direction,
    directionTransition: 'steady',
    frequencyCommand: numberOf(parameters, '00-24'),
    referenceFrequency: numberOf(parameters, '00-24'),
    outputFrequency: 0,
    outputCurrent: 0,
    faultCode: '',
    warningCode: '',
    faultHistory: [...new Set(faults.filter((code) => Object.keys(FAULT_NUMBERS).includes(code)))].slice(
      0,
      KEPT_FAULTS,
    ),
    monitor: { AVI: 0, ACI: 0, pidFeedback: 0, pidSetpoint: 0, pidFrequency: 0, speedStep: 0 },
    keypadKnobPercent: isNumber(given.keypadKnobPercent) ? Math.min(100, Math.max(0, given.keypadKnobPercent)) : 100,
    knobTurn: 0,
    displayPage: 'F',
    displayMessage: '',
    menu: 'OUTPUT',
    selectedGroup: selected?.group ?? GROUPS[0].code,
    selectedParameter: selected?.code ?? '00-20',
    editingValue: 0,
    parameters,
  }
}

/** What a work keeps of a drive: of its values only those that differ from the usual ones. */
export function keptSettings(state: PanelState) {
  const { direction, frequencyCommand, keypadKnobPercent, selectedParameter, faultHistory } = state
  const parameters: Values = {}
  for (const [code, value] of Object.entries(state.parameters)) {
    const row = parameterByCode(code)
    if (!row?.readOnly && value !== row?.defaultValue) parameters[code] = value
  }
  if (frequencyCommand !== 0) parameters['00-24'] = frequencyCommand
  return { parameters, direction, keypadKnobPercent, selectedParameter, faultHistory }
}

/** References that don't come from the keypad: 00-20. */
const OTHER_SOURCES: readonly (number | string | undefined)[] = [2, 3, 7]

/** What people have set, as text. Frequency and direction count only where the keypad gives them. */
export function setByHand(state: PanelState): string {
  const { parameters, direction, keypadKnobPercent } = keptSettings(state)
  const { '00-20': source, '00-21': commands, '00-24': frequency } = parameters
  const own = [OTHER_SOURCES.includes(source) ? 0 : frequency, commands ? '' : direction]
  return JSON.stringify([{ ...parameters, '00-24': undefined }, keypadKnobPercent, own])
}
