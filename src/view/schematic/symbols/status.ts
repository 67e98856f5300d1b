/*
 * Turns a symbol and the state of its device into what the user sees: the name of a drawn state,
 * and a word with a colour. `statusOf` fetches the device state, settles motors, the rectifier
 * bridge, the configurable switch and unbound followers of a device by itself, and hands the
 * others to `shownState`, whose answer is the key into the record's `words`. Nothing here writes
 * to the symbol or the registry, so both can be asked at any time, also in mid-move.
 */
import { SYMBOLS } from '#catalogue/symbols/index.ts'
import type { SymbolRecord } from '#catalogue/symbols/record.ts'
import { isContactClosed, switchPosition } from '#view/schematic/circuit/contacts.ts'
import type { LoadResult } from '#view/schematic/circuit/load-result.ts'
import type { DeviceRegistry } from '#view/schematic/model/device-registry.ts'
import type { DeviceState } from '#view/schematic/model/device-state.ts'
import type { SwitchConfig } from '#view/schematic/model/scene-json.ts'
import {
  clampSwitchPosition,
  hasOffPosition,
  normalizeChangeOverSwitchConfig,
} from '#view/schematic/model/switch-config.ts'
import type { SchemaSymbol } from './symbol.ts'

type Shown = Pick<SchemaSymbol, 'symbolType' | 'deviceId' | 'loadResult'> & Partial<SchemaSymbol>

/** Which of its record's `states` a symbol is seen in. Hands are followed at once, contacts when they have moved. */
export function shownState(symbol: Shown, device: DeviceState | undefined): string {
  const { states = {}, contacts, positions, load }: SymbolRecord = SYMBOLS[symbol.symbolType]
  // The order of keys in the record matters: the first state is the fallback, and an empty string
  // stands in where there are no states.
  const [first = ''] = Object.keys(states)
  if (load) return loadState(symbol.loadResult, states) ?? first
  if ('tripped' in states) return device?.tripped ? 'tripped' : first
  if ('up' in states) return device?.manualState ? 'down' : 'up'
  // A switch with positions follows its device only if it has contacts and the device is known;
  // else its own stored position counts.
  if (positions && !(contacts && device)) return switchPosition(symbol)
  if (positions) return device?.manualState ? 'right' : 'left'
  if (!contacts || !('open' in states || 'off' in states)) return first
  const isClosed = isShownClosed(symbol, device)
  if ('open' in states) return isClosed ? 'closed' : 'open'
  return isClosed ? 'on' : 'off'
}

function loadState(result: LoadResult | null, states: object): string | undefined {
  if (!result) return undefined
  const { motorState, lit, energized } = result
  // A running motor comes before light, light before mere voltage. A state that the record does
  // not list is dropped, and the caller falls back to the first one.
  const state = motorState?.running ? motorState.state : lit ? 'on' : energized ? 'energized' : undefined
  return state !== undefined && state in states ? state : undefined
}

/** While a button is on its way none of its contacts conducts, but each is seen where the hand has put it. */
function isShownClosed({ symbolType, deviceId }: Shown, device: DeviceState | undefined): boolean {
  const { role, contacts } = SYMBOLS[symbolType]
  const [contact] = contacts!
  // A `deviceId` whose device is not found shows open, even for a delayed normally closed contact;
  // only one bound to nothing is closed.
  if (!device) return !deviceId && role === 'time_delay_nc'
  // For a contact on 'device.ncClosed' a pressed hand gives true !== true, so open; a lifted one
  // gives false !== true, so closed. Other contacts come out the other way round.
  if (device.transitionState === 'middle') return device.manualState !== (contact!.when === 'device.ncClosed')
  return isContactClosed(contact!, device)
}

/** What a symbol does now, in a word. */
export interface SymbolStatus {
  text: string
  colour: string
}

/** Readable on white also in small letters. */
const COLOURS = { idle: '#64748b', active: '#dc2626', missing: '#b45309', fault: '#dc2626' }

const status = (text: string, look: keyof typeof COLOURS = 'idle'): SymbolStatus => ({ text, colour: COLOURS[look] })

/**
 * Rest goes by the state's name, not by the hand: a stop button that nobody touches is 'closed'
 * and so has the active colour.
 */
const IDLE_STATES = ['open', 'off', 'up', 'state0']

export function statusOf(symbol: SchemaSymbol, devices: DeviceRegistry): SymbolStatus {
  const { symbolType, deviceId, loadResult } = symbol
  const { role, words, contacts, load }: SymbolRecord = SYMBOLS[symbolType]
  const device = devices.getState(deviceId)
  if (loadResult?.motorState) return motorStatus(loadResult)
  if (load === 'rectifier_bridge') return loadResult?.energized ? status('DC 输出', 'active') : status('')
  if (symbolType === 'configurable_change_over_switch')
    return status(`档位 ${positionNames(symbol)[positionOf(symbol)]}`, 'missing')
  const followsDevice = role.startsWith('time_delay') || contacts?.[0]?.when === 'device.switchClosed'
  if (!deviceId && followsDevice) return status('待绑定', 'missing')
  const state = shownState(symbol, device)
  // With neither coil nor hand at work `contactorStatus` is an empty string, which lets the
  // record's word through.
  const text = (role === 'main' && contactorStatus(device)) || words?.[state] || ''
  return status(text, IDLE_STATES.includes(state) ? 'idle' : 'active')
}

const contactorStatus = (device: DeviceState | undefined) =>
  [device?.coilEnergized && '吸合', device?.manualState && '手动按下'].filter(Boolean).join('·')

function motorStatus({ motorState, grounded, peFaultPowers }: LoadResult): SymbolStatus {
  const { text, running } = motorState!
  // A wrongly wired PE outranks a missing one, and both outrank the plain text. A missing PE
  // changes the colour only while the motor stands still.
  if (peFaultPowers?.length) return status(`${text} · PE接错(${peFaultPowers.join('/')})`, 'fault')
  if (!grounded) return status(`${text} · PE未接`, running ? 'idle' : 'missing')
  return status(text, running || text === '停机' ? 'idle' : 'fault')
}

const positionOf = ({ switchPosition, switchConfig }: Partial<SchemaSymbol>) =>
  clampSwitchPosition(switchPosition, normalizeChangeOverSwitchConfig(switchConfig))

/** From 0 if the switch can be turned off, else from 1. */
export function positionNames({ switchConfig }: { switchConfig?: SwitchConfig }): string[] {
  const config = normalizeChangeOverSwitchConfig(switchConfig)
  // Two positions are thus "0", "1" with an off position and "1", "2" without.
  const from = hasOffPosition(config) ? 0 : 1
  return Array.from({ length: config.positionCount }, (_, position) => String(position + from))
}
