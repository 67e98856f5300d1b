import { listContacts } from '#catalogue/devices/pin-labels.ts'
import { type Device, isBreaker } from './current-paths.ts'

/** What the checker knows of the states of devices: which of them their contacts need, and what brings them about. */

export interface Joint {
  /** The device's place in the list. */
  readonly of: number
  readonly ends: readonly [string, string]
  /** The states that close it; always closed when absent. */
  readonly when: readonly string[] | undefined
}

export const listJoints = (devices: readonly Device[]): Joint[] =>
  devices.flatMap(({ record, pins }, of) =>
    record.pins.flatMap(({ joins = [], when }, at) =>
      [joins].flat().map((other): Joint => {
        return { of, ends: [pins[other - 1]!, pins[at]!], when: when === undefined ? when : [when].flat() }
      }),
    ),
  )

/** The contacts of some devices follow more than a state. */
export const areContactsKnown = ({ record }: Device) =>
  listContacts(record).every((pair) =>
    record.pins.some(({ joins, when }, at) => when && pair.includes(at + 1) && pair.includes(Number(joins))),
  )

/** Some contact of it opens and closes. */
export const isSwitched = ({ record }: Device) => record.pins.some(({ joins, when }) => joins && when)

export const isTimer = ({ letters, loads }: Device) => letters === 'KT' && loads.length > 0
/** What its coil switches, and nobody else. */
export const isRelay = (device: Device) =>
  isTimer(device) || (device.loads.length > 0 && device.record.bubbles?.pulledIn !== undefined)

export const statesOf = ({ record }: Device) => Object.keys(record.states)
export const usualState = (device: Device) => (isBreaker(device) ? 'on' : device.record.first)
export const workingState = (device: Device) =>
  isTimer(device) ? 'finished' : statesOf(device).find((state) => state !== device.record.first)!

/** Whether the timer waits after its coil has lost its supply, not after it has got one. */
function delaysRelease({ record }: Device) {
  const [, normallyOpen = 0] = record.groups?.findLast(({ changeover }) => changeover)?.pins ?? []
  return [record.pins[normallyOpen - 1]?.when].flat().includes('working')
}

/** While a switch or a contactor changes over, all its contacts are open. */
export const CHANGING = ''
/** Those of a switch may also all be closed: one closes before another one has opened. */
export const BRIDGING = '*'

export const isClosedIn = ({ when }: Joint, state: string) => !when || state === BRIDGING || when.includes(state)

/** What becomes of a relay while its coil is fed, or isn't. */
export function followCoil(device: Device, state: string, isFed: boolean): string {
  const { first } = device.record
  if (!isTimer(device)) return !isFed ? first : state === first ? CHANGING : workingState(device)
  if (delaysRelease(device)) return isFed ? 'finished' : state.replace('finished', 'working')
  return isFed ? state.replace('stop', 'working') : 'stop'
}

/** What becomes of a timer when its time is over. */
export const elapse = (device: Device, state: string) =>
  state === 'working' ? (delaysRelease(device) ? 'stop' : 'finished') : state
