import type { DeviceState } from '#view/schematic/model/device-state.ts'
import { hasPowerConflict } from '#view/schematic/model/powers.ts'
import type { DeviceRecord } from '#view/schematic/model/scene-json.ts'
import { type Dirty, markSymbol } from './live-circuit.ts'
import { isSameResult, type LoadResults } from './load-result.ts'
import { setOf } from './power-sets.ts'
import { applyLoadResult, type LiveSheet } from './sheet.ts'
import type { PowerConflict, SolvedPin } from './simulate.ts'

/** What moves a sheet to a solved state. The result of a solve is one; steps of the debugger hold less. */
export interface RendererPatch {
  pins: readonly SolvedPin[]
  loadResults: LoadResults
  devices: readonly Pick<DeviceRecord, 'deviceId' | 'state'>[]
  powerConflicts: readonly PowerConflict[]
}

export interface AppliedPatch extends Dirty {
  deviceIds: Set<string>
}

/** Brings the sheet to what a solve found, touching only what differs. What the patch names and the sheet lacks is skipped. */
export function applyRendererPatch(sheet: LiveSheet, patch: RendererPatch): AppliedPatch {
  const applied: AppliedPatch = { symbolIds: new Set(), lineIds: new Set(), deviceIds: new Set() }
  const mark = (symbolId: string) => {
    const symbol = sheet.symbols.get(symbolId)
    if (symbol) markSymbol(symbol, applied)
  }

  const conflicts = new Set(patch.powerConflicts.map(({ pinId }) => pinId))
  for (const { id, originPower, powerSet } of patch.pins) {
    const pin = sheet.pinManager.get(id)
    if (!pin) continue
    const tolerated = hasPowerConflict(powerSet) && !conflicts.has(id)
    if (
      setOf(pin.powerSet) === setOf(powerSet) &&
      (pin.originPower ?? null) === originPower &&
      pin.allowPowerConflict === tolerated
    )
      continue
    pin.originPower = originPower ?? undefined
    pin.allowPowerConflict = tolerated
    pin.setPowerSet(powerSet)
    mark(pin.symbolId)
  }

  for (const [symbolId, result] of patch.loadResults) {
    const symbol = sheet.symbols.get(symbolId)
    if (!symbol || isSameResult(symbol.loadResult, result)) continue
    applyLoadResult(symbol, result)
    mark(symbolId)
  }

  for (const { deviceId, state } of patch.devices) {
    if (!applyDeviceState(sheet, deviceId, state)) continue
    applied.deviceIds.add(deviceId)
    for (const id of sheet.deviceRegistry.get(deviceId)!.members) mark(id)
  }
  return applied
}

/** Whether the device stood otherwise. */
function applyDeviceState({ deviceRegistry }: LiveSheet, deviceId: string, state: DeviceState): boolean {
  const model = deviceRegistry.getController(deviceId)
  if (!model || isSameState(model.state, state)) return false
  // Told first, so that an on-delay timer keeps its timed contacts while its coil drops.
  if (state.debugPhase === 'coil_off_delay_hold') model.setDebugPhase(state.debugPhase)
  model.setManualState(state.manualState)
  model.setCoilEnergized(state.coilEnergized)
  model.setTripped(state.tripped)
  model.setTransitionState(state.transitionState)
  model.setDebugPhase(state.debugPhase)
  if (state.delayedEnergized !== undefined) model.setTimerAction(state.delayedEnergized)
  return true
}

/** The timed output counts by its contacts. */
export const isSameState = (a: DeviceState, b: DeviceState) =>
  a.manualState === b.manualState &&
  a.coilEnergized === b.coilEnergized &&
  a.tripped === b.tripped &&
  a.transitionState === b.transitionState &&
  a.debugPhase === b.debugPhase &&
  Object.entries(a.derivedContacts).every(([flag, closed]) => b.derivedContacts[flag as 'noClosed'] === closed)
