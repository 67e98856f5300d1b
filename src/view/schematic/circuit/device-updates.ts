import { type DebugPhase, type DeviceState, deriveContacts, hasCoil } from '#view/schematic/model/device-state.ts'
import type { DeviceRecord } from '#view/schematic/model/scene-json.ts'

/** The delayed state that a timer has reached by its clock, by the device's id. */
export type TimerActions = ReadonlyMap<string, boolean>

/** A device while a solve runs. Its state is replaced, never written into. */
export interface SolvedDevice {
  record: DeviceRecord
  state: DeviceState & { delayedEnergized: boolean }
  /** Its phase was set by this solve and ends by itself. */
  held: boolean
}

/**
 * A contactor that drops out opens every contact for one pass before its normally closed ones close: so no circuit sees
 * both sides closed.
 */
function nextDebugPhase({ record, state, held }: SolvedDevice, energized: boolean): DebugPhase | null {
  if (record.deviceType !== 'contactor' && record.deviceType !== 'relay') return state.debugPhase
  if (energized !== state.coilEnergized) return energized || state.manualState ? null : 'coil_off_no_open'
  return held && state.debugPhase === 'coil_off_no_open' ? null : state.debugPhase
}

function nextDelayed({ record, state }: SolvedDevice, energized: boolean, action: boolean | undefined): boolean {
  if (action !== undefined) return action
  if (record.deviceType === 'timer' && !energized) return false
  if (record.deviceType === 'off_delay_timer' && energized) return true
  return state.delayedEnergized
}

/** Lets a device follow its coils for one pass. Says whether anything about it changed. */
export function updateDevice(device: SolvedDevice, isFed: boolean, action: boolean | undefined): boolean {
  const { record, state, held } = device
  const coilEnergized = hasCoil(record.deviceType) ? isFed : state.coilEnergized
  const delayedEnergized = nextDelayed(device, coilEnergized, action)
  const debugPhase = nextDebugPhase(device, coilEnergized)
  if (
    coilEnergized === state.coilEnergized &&
    delayedEnergized === state.delayedEnergized &&
    debugPhase === state.debugPhase
  )
    return false
  device.held = debugPhase !== null && (held || debugPhase !== state.debugPhase)
  device.state = withContacts(record, { ...state, coilEnergized, delayedEnergized, debugPhase })
  return true
}

export const withContacts = <State extends DeviceState>(record: DeviceRecord, state: State): State => ({
  ...state,
  derivedContacts: deriveContacts(record.deviceType, state),
})
