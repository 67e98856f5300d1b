import { SYMBOLS } from '#catalogue/symbols/index.ts'
import type { DeviceType } from '#catalogue/symbols/record.ts'
import { readRotaryStep, switchPosition } from '#view/schematic/circuit/contacts.ts'
import type { DeviceRegistry } from '#view/schematic/model/device-registry.ts'
import { clampSwitchPosition, normalizeChangeOverSwitchConfig } from '#view/schematic/model/switch-config.ts'
import type { SchemaSymbol } from './symbol.ts'

/** What a finger on a switch needs of the sheet around it. */
export interface Workbench {
  readonly deviceRegistry: DeviceRegistry
  /** Runs the circuit while all contacts of the moving switch are open. Nothing, where each step is shown by itself. */
  runOpen(): void
}

/** By the record of its kind, unless a stored button with two terminals says otherwise. */
const handOf = ({ symbolType, interactionMode, pinIds }: SchemaSymbol) => {
  const { hand, role } = SYMBOLS[symbolType]
  return hand && role === 'switch' && pinIds.length === 2 ? (interactionMode ?? hand) : hand
}

/** Held down as long as the finger is. */
export const isMomentary = (symbol: SchemaSymbol): boolean => handOf(symbol) === 'momentary'
/** Switched over by each tap. */
export const isToggle = (symbol: SchemaSymbol): boolean => handOf(symbol) === 'toggle'

/** The machine moves it, not whoever works it: by a part that arrives, or by what it senses. */
export function isSensor({ symbolType }: SchemaSymbol): boolean {
  const { deviceType, senses } = SYMBOLS[symbolType]
  return deviceType === 'limit_switch' || senses === true
}

/** A push button. */
export const isButton = (symbol: SchemaSymbol): boolean =>
  symbol.deviceType === 'switch' && !isSensor(symbol) && isMomentary(symbol)

/** A finger goes down on a button, or is lifted from it. Says whether that moved anything. */
export const press = (symbol: SchemaSymbol, bench: Workbench) => isMomentary(symbol) && move(symbol, true, bench)
export const release = (symbol: SchemaSymbol, bench: Workbench) => isMomentary(symbol) && move(symbol, false, bench)

/** A tap on a switch. Says whether that moved anything. */
export function trigger(symbol: SchemaSymbol, bench: Workbench): boolean {
  if (!isToggle(symbol)) return false
  const { symbolType, deviceId } = symbol
  const model = bench.deviceRegistry.getController(deviceId)
  if (SYMBOLS[symbolType].role === 'fr_control') return model?.setTripped(!model.state.tripped) ?? false
  if (model) return move(symbol, !model.state.manualState, bench)
  if (!SYMBOLS[symbolType].positions && symbolType !== 'configurable_change_over_switch') return false
  turn(symbol, bench)
  return true
}

/** Buttons change over by way of a moment in which nothing conducts; breakers and contactors at once. */
const BREAK_FIRST: readonly DeviceType[] = ['switch', 'emergency_switch', 'limit_switch']

function move({ deviceId }: SchemaSymbol, manualState: boolean, bench: Workbench): boolean {
  const model = bench.deviceRegistry.getController(deviceId)
  if (!model || model.state.manualState === manualState) return false
  if (!BREAK_FIRST.includes(model.deviceType)) return model.setManualState(manualState)
  model.setTransitionState('middle')
  try {
    bench.runOpen()
  } finally {
    model.setTransitionState(null)
  }
  return model.setManualState(manualState)
}

/** A switch without a device goes on to its next position. */
function turn(symbol: SchemaSymbol, bench: Workbench) {
  const { symbolType } = symbol
  if (symbolType === 'configurable_change_over_switch') {
    const config = normalizeChangeOverSwitchConfig(symbol.switchConfig)
    symbol.switchTransitionState = 'middle'
    try {
      bench.runOpen()
    } finally {
      delete symbol.switchTransitionState
    }
    symbol.switchPosition = (clampSwitchPosition(symbol.switchPosition, config) + 1) % config.positionCount
    return
  }
  const positions = Object.keys(SYMBOLS[symbolType].positions!)
  if (positions.includes('middle')) {
    symbol.switchStep = (readRotaryStep(symbol) + 1) % 4
    symbol.switchState = ['left', 'middle', 'right', 'middle'][symbol.switchStep]
    return
  }
  const position = switchPosition(symbol)
  if (symbolType === 'change_over_switch_a') {
    // From the middle it goes to either side in turn.
    const side = symbol.nextNeutralSide === 'right' ? 'right' : 'left'
    symbol.switchState = position === 'state0' ? side : 'state0'
    if (position === 'state0') symbol.nextNeutralSide = side === 'left' ? 'right' : 'left'
    return
  }
  symbol.switchState = positions[(positions.indexOf(position) + 1) % positions.length]
}
