// What editor and keypad ask about a dialect. A dialect that isn't known counts as "fx".
import { DATA_TYPES } from './data-types.ts'
import { dialectProfile } from './dialects.ts'
import { getPinInputNames, instructionDefinitions } from './instructions/index.ts'
import { counterNumber, INT32, isFx32BitCounter, TIMER_MAX_COUNT } from './timers-counters.ts'
import type { DataType, LadderAction } from './types.ts'

export interface DialectContext {
  dialect: string
  profile: ReturnType<typeof dialectProfile>
  bitAreas: readonly string[]
  wordAreas: readonly string[]
  supportedActions: readonly string[]
  /** Siemens: the input pins of each type that branches may feed. */
  pinInputWhitelist: Readonly<Record<string, readonly string[]>>
}

export function dialectContext(dialect: string): DialectContext {
  const profile = dialectProfile(dialect)
  const boxes = [...instructionDefinitions.keys()].filter((type) => getPinInputNames(type).length)
  return {
    dialect: profile.dialect,
    profile,
    bitAreas: profile.bitAreas,
    wordAreas: profile.wordAreas,
    supportedActions: profile.supportedActions,
    pinInputWhitelist:
      profile.dialect === 'siemens' ? Object.fromEntries(boxes.map((type) => [type, getPinInputNames(type)])) : {},
  }
}

export const allAreas = (dialect: string) => {
  const { wordAreas, bitAreas } = dialectProfile(dialect)
  return [...new Set([...wordAreas, ...bitAreas])]
}

const dataTypeWidth = (dataType: DataType) => DATA_TYPES[dataType].width

/** FX programs may use C0 to C234; the rest are high-speed counters. */
export function clampCounterNumber(dialect: string, text: string): string {
  const number = dialect === 'fx' ? counterNumber(text) : undefined
  return number === undefined ? text : `C${Math.min(234, number)}`
}

/** What a timer or counter may count to, in its own steps. */
export function presetRange(dialect: string, { type, counter }: Pick<LadderAction, 'type' | 'counter'>) {
  if (dialect !== 'siemens' && isFx32BitCounter(counter)) return INT32
  return { min: type === 'ctud' ? -32768 : 1, max: TIMER_MAX_COUNT }
}

/** The area that holds the data type at the same place: VB for VW and byte. Empty when the list has none. */
export function areaForDataType(areas: readonly string[], area: string, dataType: DataType): string {
  if (areas.includes(area)) return area
  const prefix = area.startsWith('SM') ? 'SM' : area.charAt(0)
  const candidate = prefix + { 1: 'B', 2: 'W', 4: 'D' }[dataTypeWidth(dataType)]
  return areas.includes(candidate) ? candidate : ''
}

/** What the property editor calls the side inputs of a Siemens counter. */
const COUNTER_INPUT_LABELS = new Map([
  ['ctu', '复位 R'],
  ['ctd', '装载 LD'],
  ['ctud', 'CD / R'],
])
export const siemensPinInputLabel = (type: string) =>
  COUNTER_INPUT_LABELS.get(type) ?? getPinInputNames(type).join(' / ')
