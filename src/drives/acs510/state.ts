import type { Direction } from '#drives/direction.ts'
import { isNumber, isRecord } from '#drives/stored.ts'
import { defaultValues, isOffered, parameterByCode, type Values } from './catalogue.ts'
import { GROUPS } from './groups.ts'

export type Menu = 'OUTPUT' | 'MAIN_MENU' | 'GROUPS' | 'PARAMETERS' | 'EDIT' | 'CHANGED' | 'FAULTS'

interface FaultRecord {
  code: string
  /** ms since the epoch. */
  timestamp: number
  frequency: number
  current: number
  torque: number
  direction: Direction
}

/** All that can be seen of the drive; body and dialog show the same. Frequencies in Hz, current in A, torque in %. */
export interface PanelState {
  powered: boolean
  booting: boolean
  running: boolean
  controlMode: 'REM' | 'LOC'
  /** What is asked for; the output follows once it has come to a standstill. */
  direction: Direction
  effectiveDirection: Direction
  referenceFrequency: number
  /** To which the reference returns after a constant speed; none where no such speed has taken its place. */
  ownFrequency: number | undefined
  outputFrequency: number
  current: number
  torque: number
  menu: Menu
  selectedGroup: number
  selectedParameter: string
  mainMenuIndex: number
  editDraftValue: number
  screenMessage: string
  parameters: Values
  faultCode: string
  alarmCode: string
  /** The newest first. */
  faultHistory: readonly FaultRecord[]
}

export const KEPT_FAULTS = 3

const finite = (value: unknown, usual: number) => (typeof value === 'number' && Number.isFinite(value) ? value : usual)
const directionOf = (value: unknown): Direction => (value === 'REV' ? 'REV' : 'FWD')

/** What is unknown stays: a newer app may need it. */
function readValues(stored: unknown): Values {
  const values = defaultValues()
  if (!isRecord(stored)) return values
  for (const [code, value] of Object.entries(stored))
    if (/^\d{4}$/.test(code) && typeof value === 'number' && Number.isFinite(value)) values[code] = value
  for (const code of Object.keys(values)) {
    const row = parameterByCode(code)
    if (row && !isOffered(row, values[code]!)) values[code] = row.defaultValue
  }
  return values
}

const readFaults = (stored: unknown): FaultRecord[] =>
  (Array.isArray(stored) ? stored : []).filter(isRecord).flatMap((fault) => {
    const { code, direction } = fault
    if (typeof code !== 'string' || !/^F\d{4}$/.test(code)) return []
    const number = (name: string) => finite(fault[name], 0)
    return {
      code,
      timestamp: number('timestamp'),
      frequency: number('frequency'),
      current: number('current'),
      torque: number('torque'),
      direction: directionOf(direction),
    }
  })

/** A drive as a work keeps it: its settings and where its keypad was left. Whether it is fed shows the first run. */
export function readPanelState(stored: unknown): PanelState {
  const given = isRecord(stored) ? stored : {}
  const direction = directionOf(given.direction)
  const selected = typeof given.selectedParameter === 'string' ? parameterByCode(given.selectedParameter) : undefined
  const group = GROUPS.find(({ code }) => code === selected?.group)
  return {
    powered: false,
    booting: false,
    running: false,
    controlMode: given.controlMode === 'LOC' ? 'LOC' : 'REM',
    direction,
    effectiveDirection: direction,
    referenceFrequency: Math.max(0, finite(given.referenceFrequency, 0)),
    ownFrequency: isNumber(given.ownFrequency) ? Math.max(0, given.ownFrequency) : undefined,
    outputFrequency: 0,
    current: 0,
    torque: 0,
    menu: 'OUTPUT',
    selectedGroup: group?.code ?? 99,
    selectedParameter: group && selected ? selected.code : '9902',
    mainMenuIndex: 0,
    editDraftValue: 1,
    screenMessage: '',
    parameters: readValues(given.parameters),
    faultCode: '',
    alarmCode: '',
    faultHistory: readFaults(given.faultHistory).slice(0, KEPT_FAULTS),
  }
}

/** Fields that earlier drives stored of a reversal under way. */
const GONE = ['directionTransition', 'directionZeroHoldRemainingSeconds']
const KNOWN: ReadonlySet<string> = new Set([...Object.keys(readPanelState(null)), ...GONE])

/** What a newer app has stored beside the fields of today. */
export const foreignFields = (stored: unknown) =>
  Object.fromEntries(Object.entries(isRecord(stored) ? stored : {}).filter(([field]) => !KNOWN.has(field)))

/** What a work keeps of a drive: of its values only those that differ from the usual ones. */
export function keptSettings(state: PanelState) {
  const { controlMode, direction, referenceFrequency, ownFrequency, selectedGroup, selectedParameter } = state
  const parameters: Values = {}
  for (const [code, value] of Object.entries(state.parameters)) {
    const row = parameterByCode(code)
    if (!row?.readOnly && value !== row?.defaultValue) parameters[code] = value
  }
  return {
    parameters,
    controlMode,
    direction,
    referenceFrequency,
    ownFrequency,
    selectedGroup,
    selectedParameter,
    faultHistory: state.faultHistory,
  }
}
