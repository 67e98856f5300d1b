/*
 * Keeps the state of one device and its contacts in step. State setters pass a patch to one
 * private method, which writes it and derives the contacts anew, so readers of `state` don't meet
 * old contacts. The two timer classes override the coil setter to decide when the timed output
 * moves, and `createDeviceModel` picks the class by device type.
 */
import type { DeviceType } from '#catalogue/symbols/record.ts'
import { type DebugPhase, type DeviceState, deriveContacts, fillDeviceStateDefaults, isTimer } from './device-state.ts'
import type { DeviceRecord } from './scene-json.ts'
import { bindingKeyOf, isDeviceType, normalizeTag } from './tags.ts'

/** One real device, which a sheet may show as several symbols. Every setter says whether it changed something. */
export class SchemaDeviceModel {
  readonly device: DeviceRecord

  constructor(record: DeviceRecord) {
    // A plain device doesn't keep the `delayedEnergized` key, so its state has no timed output to
    // carry along.
    const { delayedEnergized, ...state } = fillDeviceStateDefaults(record.state)
    this.device = {
      ...record,
      members: Array.isArray(record.members) ? [...record.members] : [],
      state: isTimer(record.deviceType) ? { ...state, delayedEnergized } : state,
    }
    this.syncIdentity(record.tagName || record.displayTag)
    this.recomputeDerivedContacts()
  }

  get data(): Readonly<DeviceRecord> {
    return this.device
  }
  get deviceId() {
    return this.device.deviceId
  }
  get deviceType(): DeviceType {
    return this.device.deviceType
  }
  get tagName() {
    return this.device.tagName
  }
  get bindingKey() {
    return this.device.bindingKey
  }
  get state(): Readonly<DeviceState> {
    return this.device.state
  }
  get members(): readonly string[] {
    return this.device.members
  }

  /** Without the phase in which a step may hold it. */
  export(): DeviceRecord {
    const copy = structuredClone(this.device)
    const state: Partial<DeviceState> = copy.state
    // Must run before the phase is deleted. A contactor with its coil on, held at `coil_on_only`,
    // has `noClosed` false here but is exported with true.
    if (state.debugPhase) state.derivedContacts = deriveContacts(copy.deviceType, { ...copy.state, debugPhase: null })
    if (!state.transitionState) delete state.transitionState
    delete state.debugPhase
    return copy
  }

  bindSymbol(symbolId: string) {
    if (!this.device.members.includes(symbolId)) this.device.members.push(symbolId)
  }

  /** How many symbols are left. */
  unbindSymbol(symbolId: string): number {
    this.device.members = this.device.members.filter((id) => id !== symbolId)
    return this.device.members.length
  }

  setManualState(manualState: boolean) {
    const { state } = this.device
    // Leaving the middle position counts as a change even when `manualState` stays the same. A
    // repeated call without a change leaves the debug phase in place.
    const changed = state.manualState !== manualState || state.transitionState !== null
    return this.#change({ manualState, transitionState: null, ...(changed && { debugPhase: null }) }, changed)
  }

  setCoilEnergized(coilEnergized: boolean) {
    const changed = this.device.state.coilEnergized !== coilEnergized
    return this.#change({ coilEnergized, ...(changed && { debugPhase: null }) }, changed)
  }

  setTripped(tripped: boolean) {
    return this.#change({ tripped }, this.device.state.tripped !== tripped)
  }

  setTransitionState(transitionState: 'middle' | null) {
    return this.#change({ transitionState }, this.device.state.transitionState !== transitionState)
  }

  setDebugPhase(debugPhase: DebugPhase | null) {
    return this.#change({ debugPhase }, this.device.state.debugPhase !== debugPhase)
  }

  /** Switches the timed output of a timer; other devices have none. */
  setTimerAction(_delayedEnergized: boolean): boolean {
    return false
  }

  protected setDelayed(delayedEnergized: boolean) {
    return this.#change({ delayedEnergized }, this.device.state.delayedEnergized !== delayedEnergized)
  }

  /**
   * A registry files the model under its key, so unregister it before a new tag is set and
   * register it afterwards.
   */
  syncIdentity(tag: string | undefined) {
    this.device.tagName = this.device.displayTag = normalizeTag(tag)
    this.device.bindingKey = bindingKeyOf(this.device.deviceType, tag)
  }

  recomputeDerivedContacts() {
    this.device.state.derivedContacts = deriveContacts(this.device.deviceType, this.device.state)
  }

  /**
   * Callers work out `changed` in the arguments, before the patch overwrites the old value.
   * `derivedContacts` becomes a new object, so a reference taken earlier goes stale.
   */
  #change(patch: Partial<DeviceState>, changed: boolean) {
    Object.assign(this.device.state, patch)
    this.recomputeDerivedContacts()
    return changed
  }
}

/** Its timed contacts fall with the coil and rise by `setTimerAction`, when the coil's symbol has counted down. */
class TimerDeviceModel extends SchemaDeviceModel {
  override setTimerAction(delayedEnergized: boolean) {
    return this.setDelayed(delayedEnergized)
  }

  override setCoilEnergized(energized: boolean) {
    // The phase has to be read before the super call, which clears it when the coil changes. Under
    // the hold the timed output stays on although the coil is off.
    if (!energized && this.state.debugPhase !== 'coil_off_delay_hold') this.setDelayed(false)
    return super.setCoilEnergized(energized)
  }
}

/** Its timed contacts rise with the coil and fall by `setTimerAction`. */
class OffDelayTimerDeviceModel extends TimerDeviceModel {
  override setCoilEnergized(energized: boolean) {
    if (energized) this.setDelayed(true)
    // Goes past the timer class, whose override would drop the timed output together with the
    // coil.
    return SchemaDeviceModel.prototype.setCoilEnergized.call(this, energized)
  }
}

export function createDeviceModel(record: DeviceRecord): SchemaDeviceModel {
  // The clone keeps the model's changes out of the caller's record.
  const copy = structuredClone(record)
  if (!isDeviceType(copy.deviceType)) throw new Error(`不支持的设备类型: ${copy.deviceType}`)
  if (copy.deviceType === 'timer') return new TimerDeviceModel(copy)
  if (copy.deviceType === 'off_delay_timer') return new OffDelayTimerDeviceModel(copy)
  return new SchemaDeviceModel(copy)
}
