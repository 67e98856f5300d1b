import type { Direction } from '#drives/direction.ts'
import { isRecord } from '#drives/stored.ts'
import { defaultValues, parameterByCode, type Values } from './catalogue.ts'
import { APPLICATION_MACROS, CONNECTION_MACROS } from './macros.ts'
import { PARAMETERS, type Value } from './parameters.ts'

/** In AUTO parameter P0700 says who commands; else the keypad does, in JOG at the jog frequency. */
export type OperationMode = 'AUTO' | 'MANUAL' | 'JOG'
export type EditOrigin = 'PARAMETERS' | 'PARAMETER_INDEX' | 'SETUP'
export type Menu = 'OUTPUT' | EditOrigin | 'EDIT' | 'DIGIT_EDIT' | 'FREQUENCY_SELECTION' | 'FAULT_CODE' | 'FAULT_RECORD'
export type FaultCode = 'F80' | 'F85'

/** Values at the moment of a fault. */
interface FaultSnapshot {
  frequencySetpoint: number
  outputVoltage: number
  outputCurrent: number
  dcBusVoltage: number
  statusWord: number
}

/** All that can be seen of the drive; body and dialog show the same. Frequencies in Hz. */
export interface PanelState {
  powered: boolean
  running: boolean
  jogActive: boolean
  operationMode: OperationMode
  /** What is asked for; the output follows once it has come to a standstill. */
  direction: Direction
  effectiveDirection: Direction
  referenceFrequency: number
  outputFrequency: number
  faultCode: FaultCode | ''
  /** The newest first, none twice. */
  faultHistory: readonly FaultCode[]
  faultSnapshot: FaultSnapshot
  menu: Menu
  /** Where leaving the fault screen leads. */
  faultReturnMenu: Menu
  faultRecordItem: string
  displayItem: string
  setupItem: string
  selectedParameter: string
  selectedApplicationMacro: string
  /** "AP" while an application macro is chosen, else a parameter's code; empty when nothing is edited. */
  editingParameter: string
  editingValue: Value
  editingOrigin: EditOrigin
  digitEditTarget: 'PARAMETER' | 'VALUE'
  digitEditText: string
  digitEditPosition: number
  /** Nothing runs before 50 or 60 Hz have been chosen at the first power-up. */
  frequencySelectionCompleted: boolean
  /** A word for the operator; only the dialog shows it. */
  message: string
  parameters: Values
}

export const DISPLAY_ITEMS: readonly string[] = ['r0024', 'r0025', 'r0027', 'r0026', 'r1078']
export const SETUP_ITEMS: readonly string[] = ['P0304', 'Cn', 'AP', 'P1080']
export const FAULT_RECORD_ITEMS: readonly string[] = ['r0954', 'r0955', 'r0956', 'r0957', 'r0958']

export const KEPT_FAULTS = 8
const FAULTS: readonly FaultCode[] = ['F80', 'F85']

/** The stored text if it is among these, else the first of them. */
const oneOf = <Item extends string>(value: unknown, items: readonly Item[]): Item =>
  items.find((item) => item === value) ?? items[0]!

/** What is unknown stays: a newer app may need it. */
function readValues(stored: unknown): Values {
  const values = defaultValues()
  for (const [code, value] of Object.entries(isRecord(stored) ? stored : {})) {
    const row = parameterByCode(code)
    if (!row) {
      if (typeof value === 'number' || typeof value === 'string') values[code] = value
    } else if (code === 'Cn') {
      if (typeof value === 'string' && CONNECTION_MACROS.has(value)) values[code] = value
    } else if (typeof value === 'number' && value >= row.min! && value <= row.max!) values[code] = value
  }
  return values
}

/** A drive as a work keeps it: its settings and where its keypad was left. It stands still and shows no message. */
export function readPanelState(stored: unknown): PanelState {
  const given = isRecord(stored) ? stored : {}
  const direction = oneOf(given.direction, ['FWD', 'REV'])
  const history: readonly unknown[] = Array.isArray(given.faultHistory) ? given.faultHistory : []
  const faults = [...new Set(history.flatMap((fault) => FAULTS.filter((known) => known === fault)))]
  const codes = PARAMETERS.map(({ code }) => code)
  return {
    powered: false,
    running: false,
    jogActive: false,
    operationMode: oneOf(given.operationMode, ['AUTO', 'MANUAL', 'JOG']),
    direction,
    effectiveDirection: direction,
    referenceFrequency: 0,
    outputFrequency: 0,
    faultCode: '',
    faultHistory: faults,
    faultSnapshot: { frequencySetpoint: 0, outputVoltage: 0, outputCurrent: 0, dcBusVoltage: 0, statusWord: 0 },
    menu: 'OUTPUT',
    faultReturnMenu: 'OUTPUT',
    faultRecordItem: 'r0954',
    displayItem: oneOf(given.displayItem, [...DISPLAY_ITEMS, ...codes]),
    setupItem: oneOf(given.setupItem, SETUP_ITEMS),
    selectedParameter: oneOf(given.selectedParameter, codes),
    selectedApplicationMacro: oneOf(given.selectedApplicationMacro, Object.keys(APPLICATION_MACROS)),
    editingParameter: '',
    editingValue: 0,
    editingOrigin: 'PARAMETERS',
    digitEditTarget: 'PARAMETER',
    digitEditText: '',
    digitEditPosition: 0,
    frequencySelectionCompleted: given.frequencySelectionCompleted === true,
    message: '',
    parameters: { ...readValues(given.parameters), 'r0947[0]': Number(faults[0]?.slice(1) ?? 0) },
  }
}

/** What a work keeps of a drive: of its values only those that differ from the usual ones. */
export function keptSettings(state: PanelState) {
  const { operationMode, direction, faultHistory, frequencySelectionCompleted } = state
  const { displayItem, setupItem, selectedParameter, selectedApplicationMacro } = state
  const parameters: Record<string, Value> = {}
  for (const [code, value] of Object.entries(state.parameters)) {
    const row = parameterByCode(code)
    if (!row?.readOnly && value !== row?.defaultValue) parameters[code] = value
  }
  return {
    parameters,
    operationMode,
    direction,
    frequencySelectionCompleted,
    faultHistory,
    displayItem,
    setupItem,
    selectedParameter,
    selectedApplicationMacro,
  }
}
