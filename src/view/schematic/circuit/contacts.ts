import { SYMBOLS, type SymbolType } from '#catalogue/symbols/index.ts'
import type { Contact, ContactFlag, PinPair, SymbolRecord } from '#catalogue/symbols/record.ts'
import type { DeviceState } from '#view/schematic/model/device-state.ts'
import type { SwitchFields } from '#view/schematic/model/scene-json.ts'
import { configurableSwitchClosedPairs } from '#view/schematic/model/switch-config.ts'

interface Conducting extends SwitchFields {
  symbolType: SymbolType
  deviceId?: string
}

/** 0 left, 2 right; 1 and 3 are the middle on the way there and back. */
export function readRotaryStep({ switchStep, switchState }: SwitchFields): number {
  if (Number.isInteger(switchStep) && switchStep! >= 0 && switchStep! <= 3) return switchStep!
  if (switchState === 'middle') return 1
  return switchState === 'right' || switchState === true ? 2 : 0
}

const STEPS = ['left', 'middle', 'right', 'middle']

/** In which of its record's positions a switch stands that keeps its own. */
export function switchPosition(symbol: Conducting): string {
  const names = Object.keys(SYMBOLS[symbol.symbolType].positions ?? {})
  const { switchState } = symbol
  if (names.includes('middle')) return STEPS[readRotaryStep(symbol)]!
  // Older scenes say true for the second of two positions.
  if (switchState === true && names.length === 2) return names[1]!
  return names.includes(switchState as string) ? (switchState as string) : (names[0] ?? '')
}

const joined = (pairs: readonly PinPair[]): Contact[] => pairs.map(([from, to]) => ({ from, to }))

/** What a symbol can conduct while its switch stands as it does; flags of its device decide about the rest. */
export function contactsOf(symbol: Conducting): readonly Contact[] {
  const { contacts, positions, turning }: SymbolRecord = SYMBOLS[symbol.symbolType]
  if (turning && symbol.switchTransitionState === 'middle') return joined(turning)
  if (symbol.symbolType === 'configurable_change_over_switch') return joined(configurableSwitchClosedPairs(symbol))
  if (contacts && (!positions || symbol.deviceId)) return contacts
  return positions ? joined(positions[switchPosition(symbol)]!) : []
}

/** A contact that follows a device stays open while its symbol is bound to none. */
export const isContactClosed = ({ when }: Contact, device: Pick<DeviceState, 'derivedContacts'> | undefined) =>
  !when || (device?.derivedContacts[when.slice('device.'.length) as ContactFlag] ?? false)

/** It takes some of the voltage, or holds one direction back: what it joins is no single conductor. */
export const isBarrier = ({ direction, resists }: Contact) => direction !== undefined || resists === true
