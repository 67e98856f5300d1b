import type { DeviceState } from '#view/schematic/model/device-state.ts'
import { hasPowerConflict } from '#view/schematic/model/powers.ts'
import type { DeviceRecord } from '#view/schematic/model/scene-json.ts'
import { type Dirty, markSymbol } from './live-circuit.ts'
import { setOf } from './power-sets.ts'
import { applyLoadResult, type LiveSheet, type LiveSymbol } from './sheet.ts'
import { isSameResult, type LoadResults, type PowerConflict, type SolvedPin } from './simulate.ts'
import type { TimerEffect } from './timer-effects.ts'

/** What moves a sheet to a solved state. The result of a solve is one; steps of the debugger hold less. */
export interface RendererPatch {
  pins: readonly SolvedPin[]
  loadResults: LoadResults
  devices: readonly Pick<DeviceRecord, 'deviceId' | 'state'>[]
  powerConflicts: readonly PowerConflict[]
  timerEffects: readonly TimerEffect[]
}

export interface AppliedPatch extends Dirty {
  deviceIds: Set<string>
  changed: boolean
}

/** Brings the sheet to what a solve found, touching only what differs. What the patch names and the sheet lacks is skipped. */
export function applyRendererPatch(sheet: LiveSheet, patch: RendererPatch): AppliedPatch {
  const applied = { symbolIds: new Set<string>(), lineIds: new Set<string>(), deviceIds: new Set<string>() }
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

  let changed = applied.symbolIds.size > 0
  for (const [symbolId, result] of patch.loadResults) {
    const symbol = sheet.symbols.get(symbolId)
    if (!symbol) continue
    const differs = !isSameResult(symbol.loadResult, result)
    changed ||= differs
    if (differs) applyLoadResult(symbol, result)
    // The countdown of a timer coil looks at every run.
    if (differs || symbol.handleRuntimeTimerEffect) mark(symbolId)
  }

  const previous = new Map<string, DeviceState>()
  for (const { deviceId, state } of patch.devices) {
    const before = applyDeviceState(sheet, deviceId, state)
    if (!before) continue
    previous.set(deviceId, before)
    applied.deviceIds.add(deviceId)
    for (const symbol of membersOf(sheet, deviceId)) {
      mark(symbol.id)
      if (patch.timerEffects.length === 0)
        symbol.handleRuntimeDeviceStatePatch?.(before, sheet.deviceRegistry.getState(deviceId)!)
    }
  }

  for (const effect of patch.timerEffects) {
    const state = sheet.deviceRegistry.getState(effect.deviceId)
    if (!state) continue
    const members = membersOf(sheet, effect.deviceId)
    const handled = members.filter((symbol) =>
      symbol.handleRuntimeTimerEffect?.(effect, previous.get(effect.deviceId) ?? state, state),
    )
    if (handled.length > 0 || effect.requiresDeferredRun) for (const { id } of members) mark(id)
  }

  return { ...applied, changed: changed || applied.deviceIds.size > 0 }
}

const membersOf = ({ deviceRegistry, symbols }: LiveSheet, deviceId: string): LiveSymbol[] =>
  (deviceRegistry.get(deviceId)?.members ?? []).flatMap((id) => symbols.get(id) ?? [])

/** The state from before, when it differed. */
function applyDeviceState({ deviceRegistry }: LiveSheet, deviceId: string, state: DeviceState): DeviceState | null {
  const model = deviceRegistry.getController(deviceId)
  if (!model || isSameState(model.state, state)) return null
  const before = structuredClone(model.state)
  // Told first, so that an on-delay timer keeps its timed contacts while its coil drops.
  if (state.debugPhase === 'coil_off_delay_hold') model.setDebugPhase(state.debugPhase)
  model.setManualState(state.manualState)
  model.setCoilEnergized(state.coilEnergized)
  model.setTripped(state.tripped)
  model.setTransitionState(state.transitionState)
  model.setDebugPhase(state.debugPhase)
  if (state.delayedEnergized !== undefined) model.setTimerAction(state.delayedEnergized)
  return before
}

/** The timed output counts by its contacts. */
export const isSameState = (a: DeviceState, b: DeviceState) =>
  a.manualState === b.manualState &&
  a.coilEnergized === b.coilEnergized &&
  a.tripped === b.tripped &&
  a.transitionState === b.transitionState &&
  a.debugPhase === b.debugPhase &&
  Object.entries(a.derivedContacts).every(([flag, closed]) => b.derivedContacts[flag as 'noClosed'] === closed)
