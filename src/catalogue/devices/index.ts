import { breakers } from './breakers.ts'
import { buttons } from './buttons.ts'
import { contactors } from './contactors.ts'
import { labels } from './labels.ts'
import { lamps } from './lamps.ts'
import { motors } from './motors.ts'
import type { DeviceRecord } from './record.ts'
import { switches } from './switches.ts'

/** Every type of device, by the name that scenes store. */
export const DEVICES = {
  ...switches,
  ...buttons,
  ...breakers,
  ...contactors,
  ...lamps,
  ...motors,
  ...labels,
} satisfies Record<string, DeviceRecord>

export type DeviceType = keyof typeof DEVICES

const records: ReadonlyMap<string, DeviceRecord> = new Map(Object.entries(DEVICES))

/** The record of a type that comes from outside, such as a stored scene. */
export const findDevice = (type: string): DeviceRecord | undefined => records.get(type)
