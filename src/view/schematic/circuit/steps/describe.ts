import { SYMBOLS, type SymbolType } from '#catalogue/symbols/index.ts'
import type { ContactCondition } from '#catalogue/symbols/record.ts'
import { SWITCHES } from '#catalogue/symbols/switches.ts'
import { switchPosition } from '#view/schematic/circuit/contacts.ts'
import type { LoadResult } from '#view/schematic/circuit/load-result.ts'
import { isBreaker } from '#view/schematic/model/device-state.ts'
import type { DeviceRecord, SymbolJson } from '#view/schematic/model/scene-json.ts'
import {
  clampSwitchPosition,
  hasOffPosition,
  normalizeChangeOverSwitchConfig,
} from '#view/schematic/model/switch-config.ts'

/** What stepping has to know about a device: it follows from the symbols that stand for it. */
export interface DeviceStepping {
  /** The field of its state that a hand changes; a contactor's main contacts can be pushed in. None if only a coil moves it. */
  input: 'manualState' | 'tripped' | undefined
  hasCoil: boolean
  isValve: boolean
  /** Its contacts, by how they follow the device. */
  contacts: ReadonlySet<ContactCondition>
  /** On its way from one side to the other it touches neither. */
  breaksFirst: boolean
}

export function describeDeviceStepping({ deviceType }: DeviceRecord, symbols: readonly SymbolJson[]): DeviceStepping {
  const records = symbols.map(({ symbolType }) => SYMBOLS[symbolType])
  const roles = new Set(records.map(({ role }) => role))
  const contacts = new Set(records.flatMap((record) => (record.contacts ?? []).flatMap(({ when }) => when ?? [])))
  // A changeover switch steps as a symbol, which can say to which side it went.
  const isSwitch = roles.has('switch') && deviceType !== 'spdt_switch'
  return {
    input: roles.has('fr_control') ? 'tripped' : isSwitch || roles.has('main') ? 'manualState' : undefined,
    hasCoil: roles.has('coil'),
    isValve: deviceType === 'solenoid_valve',
    contacts,
    breaksFirst: isSwitch && contacts.has('device.noClosed') && contacts.has('device.ncClosed'),
  }
}

/** A switch with a position of its own that touches nothing on its way to the next. */
export const isChangeOver = ({ symbolType }: SymbolJson) =>
  Object.hasOwn(SWITCHES, symbolType) && SYMBOLS[symbolType].turning !== undefined

/** Names the position of a switch that has one; none for every other symbol. */
export function positionOf(symbol: SymbolJson, device: DeviceRecord | undefined): string | undefined {
  if (symbol.symbolType === 'configurable_change_over_switch') return configuredPosition(symbol)
  const { positions, contacts } = SYMBOLS[symbol.symbolType]
  if (!positions) return undefined
  if (contacts && device) return device.state.manualState ? 'right' : 'left'
  return switchPosition(symbol)
}

/** As it is written above the drawn switch. */
function configuredPosition({ switchConfig, switchPosition: position }: SymbolJson): string {
  const config = normalizeChangeOverSwitchConfig(switchConfig)
  return String(clampSwitchPosition(position, config) + (hasOffPosition(config) ? 0 : 1))
}

const POSITION_WORDS: Record<string, string> = {
  on: '合上',
  off: '断开',
  left: '左位',
  middle: '中位',
  right: '右位',
  cross: '交叉位',
  straight: '直通位',
  state0: '0位',
  state1: '1位',
  state2: '2位',
  state3: '3位',
}

export function formatSwitchPositionLabel(symbolType: SymbolType, position: string): string {
  if (symbolType === 'configurable_change_over_switch') return `档位 ${position}`
  const { guard, positions } = SYMBOLS[symbolType]
  if (guard) return position === 'on' ? '合闸' : '分闸'
  if (position === 'middle' && positions?.middle?.length === 0) return '空档'
  return POSITION_WORDS[position] ?? position
}

export function formatInputStepLabel({ deviceType, state }: DeviceRecord): string {
  if (deviceType === 'overload') return state.tripped ? '过载动作' : '复位'
  if (isBreaker(deviceType)) return state.manualState ? '合闸' : '分闸'
  return state.manualState ? '按下' : '复位'
}

export const deviceLabel = ({ tagName, deviceId }: DeviceRecord) => tagName || deviceId || '设备'
export const symbolLabel = ({ tagName, displayTag, id }: SymbolJson) => tagName || displayTag || id || '负载'

/** What a load shows that is worth a step; none for loads that show nothing. */
export function activityOf(symbolType: SymbolType, result: LoadResult | undefined): string | undefined {
  const { load } = SYMBOLS[symbolType]
  if (result?.motorState) {
    const { state, text, running } = result.motorState
    return `${state}:${text}:${running}`
  }
  return load === 'lamp' || load === 'indicator' ? String(result?.lit ?? false) : undefined
}

export function formatLoadStepLabel(symbolType: SymbolType, { motorState, lit }: LoadResult): string {
  if (motorState) return motorState.text
  if (SYMBOLS[symbolType].load === 'indicator') return lit ? (symbolType === 'alarm' ? '报警' : '响铃') : '停止'
  return lit ? '点亮' : '熄灭'
}
