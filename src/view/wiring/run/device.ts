import type { AnalogSignal } from '#drives/analog-signal.ts'
import type { Obstacle } from '#view/wiring/routing/route.ts'
import type { Pin, PinOwner } from '#view/wiring/wires/pin.ts'
import type { Readings } from './readings.ts'

/** A fuse or breaker that a short circuit can trip. */
export interface Protection {
  /** Switched on, or not blown yet. */
  isArmed(): boolean
  trip(): void
  /** It also finds current that doesn't return through it. */
  readonly isResidual?: boolean
}

/** The secondary side of a transformer. It shares no conductor with the mains: its current returns to it alone. */
export interface Winding {
  readonly taps: readonly Pin[]
  /** Where the current returns. This end may be earthed. */
  readonly end: Pin
  readonly endCode: number
  readonly endVoltage: number
  /** What the transformer itself is fed by. */
  readonly primary: readonly Pin[]
}

/**
 * "leak": current flows to earth, or will through whoever touches the case. "misplaced": earth and neutral are mixed up, and
 * none flows yet.
 */
export type EarthFault = 'leak' | 'misplaced'

export type PinPair = readonly [Pin, Pin]

/** What the circuit asks of a device. `Sprite` answers it for every device with the usual behaviour. */
export interface CircuitDevice extends PinOwner, Obstacle {
  readonly pins: readonly Pin[]
  readonly protection: Protection | null
  /** Whether earth belongs on this pin, whatever else touches it. */
  isForEarth(pin: Pin): boolean
  /** A bar on which all conductors of one kind meet. */
  readonly barOf: 'neutral' | 'earth' | null
  /** Of a transformer that is fed. */
  readonly winding: Winding | null
  /** Whether a short circuit's current passes between these two joined pins: not through a transformer. */
  conductsShort(from: Pin, to: Pin): boolean
  /** The same for the DC nets, where only contacts and terminals conduct. */
  isDcShortCircuitConductivePath(from: Pin, to: Pin): boolean
  /** What the device sends out at this pin to that input; only those that send analog signals answer at all. */
  getAnalogSignal?(pin: Pin, input?: Pin): AnalogSignal | null
  /** Drives answer what they send to a motor at this pin, in Hz; nothing when it is no output. */
  motorOutputFrequencyHz?(pin: Pin): number | undefined
  /** An analog output on its wires sends another value, and nothing else has changed. Without this it takes a run. */
  onSignal?(): void
  /** The supplies have reached all they can; what is still dead gets nothing, unless the device feeds it now. */
  onSuppliesReached(): void
  /** After every completed run. */
  onCircuitSettled(): void
  /** Pins between which it has a lamp, coil or winding. */
  readonly loads: readonly PinPair[]
  /** What each of them draws at the same voltage, against a lamp. */
  readonly loadPower: number
  /** Whether current flows between the two of `loads`, asked when all loads have settled. */
  draws(one: Pin, other: Pin): boolean
  /** Joined pins whose current it measures. */
  readonly coils: readonly PinPair[]
  /** Where an instrument transformer sends out a picture of that current, and takes it back. */
  readonly induces: PinPair | null
  /** Where it gives a supply of its own. The mains on one of these terminals get through to the others. */
  readonly secondary: readonly Pin[]
  /** All devices have settled, wherever they stand: a meter takes its reading. */
  onLoadsSettled?(readings: Readings): void
  /** Asked after every completed run. */
  earthFault(): EarthFault | null
  /** Starts what should sound now; sound was off. */
  resumeAudio(): void
  stopAudio(): void
  freeze(): void
}
