/*
 * Merges the device families into one table, from which both the type names and the lookup are
 * derived. Names must be unique across families: on a clash the family spread later silently
 * replaces the earlier record.
 */
import { analog } from './analog.ts'
import { breakers } from './breakers.ts'
import { buttons } from './buttons.ts'
import { connectors } from './connectors.ts'
import { contactors } from './contactors.ts'
import { drives } from './drives.ts'
import { labels } from './labels.ts'
import { lamps } from './lamps.ts'
import { loads } from './loads.ts'
import { meters } from './meters.ts'
import { motors } from './motors.ts'
import { plcs } from './plcs.ts'
import { protection } from './protection.ts'
import type { DeviceFamily, DeviceRecord } from './record.ts'
import { relays } from './relays.ts'
import { remotes } from './remotes.ts'
import { selectors } from './selectors.ts'
import { sensors } from './sensors.ts'
import { steppers } from './steppers.ts'
import { supplies } from './supplies.ts'
import { switches } from './switches.ts'
import { terminals } from './terminals.ts'

/** Every type of device, by the name that scenes store. */
export const DEVICES = {
  ...switches,
  ...buttons,
  ...breakers,
  ...protection,
  ...contactors,
  ...relays,
  ...lamps,
  ...loads,
  ...motors,
  ...analog,
  ...connectors,
  ...drives,
  ...plcs,
  ...remotes,
  ...selectors,
  ...steppers,
  ...sensors,
  ...meters,
  ...supplies,
  ...terminals,
  ...labels,
} satisfies DeviceFamily

/**
 * Follows the table by itself, since satisfies checks the records without replacing the inferred
 * keys.
 */
export type DeviceType = keyof typeof DEVICES

/**
 * A map answers only for its own entries; indexing the object with a stored name such as toString
 * would find an inherited member instead of undefined.
 */
const records: ReadonlyMap<string, DeviceRecord> = new Map(Object.entries(DEVICES))

/** The record of a type that comes from outside, such as a stored scene. */
export const findDevice = (type: string): DeviceRecord | undefined => records.get(type)
