import type { Direction } from '#drives/direction.ts'
import { isNumber, isRecord } from '#drives/stored.ts'
import { GROUPS } from './parameters.ts'
import { defaultValues, groupParameters, parameterByCode, type Values, withinLimits } from './values.ts'

export type Menu = 'OUTPUT' | 'GROUP' | 'PARAMETERS' | 'EDIT'

/** All of the drive that can be seen, and all that a work keeps of it. Frequencies in Hz, current in A. */
export interface PanelState {
  powered: boolean
  running: boolean
  /** Functions of the inputs that were on when somebody stopped the motor: each counts again once it has been off. */
  refusedStarts: readonly number[]
  /** The run command wouldn't start the motor even if nothing were refused. */
  standsAnyway: boolean
  faultCode: string
  /** The newest first, each code once. */
  faultHistory: readonly string[]
  referenceFrequency: number
  outputFrequency: number
  outputCurrent: number
  /** In percent of the signal's range. */
  analogInputs: { AI: number }
  /** Whether the input takes a voltage or a current. */
  analogInputMode: 'U' | 'I'
  /** What is asked for; the output follows once it has come to a standstill. */
  direction: Direction
  effectiveDirection: Direction
  /** Where it is on its way to the other direction. */
  directionTransition: 'steady' | 'decelerating' | 'zero-hold' | 'accelerating'
  directionZeroHoldRemainingSeconds: number
  menu: Menu
  selectedGroup: string
  selectedParameter: string
  editingValue: number
  /** Place of the step that the arrow keys make, among those that the parameter offers. */
  editingStep: number
  screenMessage: string
  parameters: Values
}

export const KEPT_FAULTS = 8

const isFault = (value: unknown): value is string => typeof value === 'string' && /^Err\d{2}$/.test(value)

/** A choice that isn't offered takes its default. The fault records aren't chosen: they hold types without a name. */
function readValues(stored: unknown): Values {
  const values = defaultValues()
  if (!isRecord(stored)) return values
  for (const [code, value] of Object.entries(stored)) {
    if (!/^F[0-9A-F]-\d{2}$/.test(code) || !isNumber(value)) continue
    const { options, readOnly } = parameterByCode(code) ?? {}
    if (!options || readOnly || options.some((option) => option.value === value)) values[code] = value
  }
  return withinLimits(values)
}

/**
 * A drive as a work keeps it: its settings and where its keypad was left. It stands still, whatever it did when the work was
 * saved, and the first run shows whether it is fed.
 */
export function readPanelState(stored: unknown): PanelState {
  const given = isRecord(stored) ? stored : {}
  const choice = <Choice extends string>(name: string, [first, ...others]: readonly [Choice, ...Choice[]]): Choice =>
    others.find((each) => each === given[name]) ?? first
  const parameters = readValues(given.parameters)
  const direction = choice('direction', ['FWD', 'REV'])
  const group = GROUPS.find(({ code }) => code === given.selectedGroup) ?? GROUPS[0]!
  const rows = groupParameters(group.code)
  const rowOf = (wanted: unknown) => rows.find(({ code }) => code === wanted)
  const selected = rowOf(given.selectedParameter) ?? rowOf('F0-02') ?? rows[0]!
  return {
    // What a newer app has added stays.
    ...given,
    powered: false,
    running: false,
    standsAnyway: false,
    refusedStarts: (Array.isArray(given.refusedStarts) ? given.refusedStarts : []).filter(isNumber),
    faultCode: '',
    faultHistory: (Array.isArray(given.faultHistory) ? given.faultHistory : []).filter(isFault).slice(0, KEPT_FAULTS),
    referenceFrequency: parameters['F0-08']!,
    outputFrequency: 0,
    outputCurrent: 0,
    analogInputs: { AI: 0 },
    analogInputMode: choice('analogInputMode', ['U', 'I']),
    direction,
    effectiveDirection: direction,
    directionTransition: 'steady',
    directionZeroHoldRemainingSeconds: 0,
    menu: choice('menu', ['OUTPUT', 'GROUP', 'PARAMETERS', 'EDIT']),
    selectedGroup: group.code,
    selectedParameter: selected.code,
    editingValue: isNumber(given.editingValue) ? given.editingValue : parameters[selected.code]!,
    editingStep: isNumber(given.editingStep) ? Math.max(0, Math.floor(given.editingStep)) : 0,
    screenMessage: '',
    parameters,
  }
}

const KNOWN: ReadonlySet<string> = new Set(Object.keys(readPanelState(null)))

/** What a work keeps of a drive: its settings, where its keypad was left, and what a newer app has added. */
export function keptSettings(state: PanelState) {
  const { parameters, analogInputMode, direction, refusedStarts, faultHistory } = state
  const { menu, selectedGroup, selectedParameter, editingValue, editingStep } = state
  return {
    ...Object.fromEntries(Object.entries(state).filter(([field]) => !KNOWN.has(field))),
    parameters,
    analogInputMode,
    direction,
    refusedStarts,
    faultHistory,
    menu,
    selectedGroup,
    selectedParameter,
    editingValue,
    editingStep,
  }
}
