import type { ContactFlag, DeviceType } from '#catalogue/symbols/record.ts'

export type DerivedContacts = Record<ContactFlag, boolean>

/** A moment of a change-over at which step debugging holds a device. */
export type DebugPhase =
  | 'coil_on_only'
  | 'coil_on_nc_open'
  | 'coil_on_no_close'
  | 'coil_off_no_open'
  | 'coil_off_delay_hold'
  | 'delay_on_nc_open'
  | 'delay_on_no_close'
  | 'delay_off_no_open'
  | 'timer_elapsed'

/** What all symbols of a device share. */
export interface DeviceState {
  /** Worked by hand: pressed, switched on, or turned to the right. */
  manualState: boolean
  coilEnergized: boolean
  /** The overload relay has tripped. */
  tripped: boolean
  /** "middle" while a switch is on its way and touches neither side. */
  transitionState: 'middle' | null
  debugPhase: DebugPhase | null
  /** The timed output of a timer; other devices have none. */
  delayedEnergized?: boolean
  /** Follows from all the others. */
  derivedContacts: DerivedContacts
}

const restingContacts = (): DerivedContacts => ({
  switchClosed: false,
  mainClosed: false,
  noClosed: false,
  ncClosed: true,
  frNoClosed: false,
  frNcClosed: true,
  timeDelayNoClosed: false,
  timeDelayNcClosed: true,
})

export const createDefaultDeviceState = (): DeviceState => ({
  manualState: false,
  coilEnergized: false,
  tripped: false,
  transitionState: null,
  debugPhase: null,
  derivedContacts: restingContacts(),
})

const PHASES: readonly unknown[] = [
  'coil_on_only',
  'coil_on_nc_open',
  'coil_on_no_close',
  'coil_off_no_open',
  'coil_off_delay_hold',
  'delay_on_nc_open',
  'delay_on_no_close',
  'delay_off_no_open',
  'timer_elapsed',
] satisfies DebugPhase[]

/** A stored state with everything in place. */
export function fillDeviceStateDefaults(
  stored: Partial<DeviceState> | undefined | null,
): DeviceState & { delayedEnergized: boolean } {
  const contacts = { ...restingContacts(), ...stored?.derivedContacts }
  return {
    manualState: Boolean(stored?.manualState),
    coilEnergized: Boolean(stored?.coilEnergized),
    tripped: Boolean(stored?.tripped),
    transitionState: stored?.transitionState === 'middle' ? 'middle' : null,
    debugPhase: PHASES.includes(stored?.debugPhase) ? (stored!.debugPhase as DebugPhase) : null,
    delayedEnergized: Boolean(stored?.delayedEnergized ?? contacts.timeDelayNoClosed),
    derivedContacts: contacts,
  }
}

/** Contacts that a phase holds, whatever the coil says. */
const COIL_PHASES: { [Phase in DebugPhase]?: Partial<DerivedContacts> } = {
  coil_on_only: { mainClosed: false, noClosed: false, ncClosed: true },
  coil_on_nc_open: { mainClosed: false, noClosed: false, ncClosed: false },
  coil_on_no_close: { mainClosed: false, noClosed: true, ncClosed: false },
  coil_off_no_open: { mainClosed: false, noClosed: false, ncClosed: false },
}
const DELAY_PHASES: { [Phase in DebugPhase]?: Partial<DerivedContacts> } = {
  delay_on_nc_open: { timeDelayNoClosed: false, timeDelayNcClosed: false },
  delay_on_no_close: { timeDelayNoClosed: true, timeDelayNcClosed: false },
  delay_off_no_open: { timeDelayNoClosed: false, timeDelayNcClosed: false },
}

/** Which contacts of a device are closed. */
export function deriveContacts(deviceType: DeviceType, state: Omit<DeviceState, 'derivedContacts'>): DerivedContacts {
  const contacts = restingContacts()
  const { manualState, transitionState, debugPhase } = state
  const between = transitionState === 'middle'
  switch (deviceType) {
    case 'switch':
    case 'spdt_switch':
    case 'emergency_switch':
    case 'limit_switch':
      contacts.switchClosed = contacts.noClosed = !between && manualState
      contacts.ncClosed = !between && !manualState
      return contacts
    case 'circuit_breaker':
    case 'isolation_switch':
      contacts.switchClosed = !between && manualState
      return contacts
    case 'overload':
      contacts.frNoClosed = state.tripped
      contacts.frNcClosed = !state.tripped
      return contacts
    case 'solenoid_valve':
      // It moves a valve, not contacts: not even a normally closed one conducts.
      contacts.ncClosed = contacts.frNcClosed = contacts.timeDelayNcClosed = false
      return contacts
    case 'timer':
    case 'off_delay_timer':
      contacts.timeDelayNoClosed = state.delayedEnergized ?? false
      contacts.timeDelayNcClosed = !contacts.timeDelayNoClosed
      if (debugPhase) Object.assign(contacts, DELAY_PHASES[debugPhase])
  }
  const pulledIn = state.coilEnergized || manualState
  contacts.mainClosed = contacts.noClosed = pulledIn
  contacts.ncClosed = !pulledIn
  if (debugPhase) Object.assign(contacts, COIL_PHASES[debugPhase])
  return contacts
}

export const isTimer = (deviceType: string | undefined) => deviceType === 'timer' || deviceType === 'off_delay_timer'

/** Devices whose `coilEnergized` follows the circuit. */
export const hasCoil = (deviceType: string | undefined) =>
  isTimer(deviceType) || deviceType === 'contactor' || deviceType === 'relay' || deviceType === 'solenoid_valve'

/** Also isolators: they stay closed while the circuit works. */
export const isBreaker = (deviceType: string | undefined) =>
  deviceType === 'circuit_breaker' || deviceType === 'isolation_switch'
