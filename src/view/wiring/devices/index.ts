import { findDevice } from '#catalogue/devices/index.ts'
import { analog } from './analog.ts'
import { breakers } from './breakers.ts'
import { buttons } from './buttons.ts'
import { contactors } from './contactors.ts'
import { rails } from './din-rail.ts'
import type { DeviceBuilder } from './family.ts'
import { labels } from './labels.ts'
import { lamps } from './lamps.ts'
import { loads } from './loads.ts'
import { meters } from './meters.ts'
import { motors } from './motors.ts'
import { plcs } from './plcs.ts'
import { protection } from './protection.ts'
import { relays } from './relays.ts'
import { remotes } from './remotes.ts'
import { selectors } from './selectors.ts'
import { sensors } from './sensors.ts'
import type { Sprite, SpriteSetup } from './sprite.ts'
import { steppers } from './steppers.ts'
import { supplies } from './supplies.ts'
import { switches } from './switches.ts'
import { terminals } from './terminals.ts'
import { timers } from './timers.ts'

/** Every type that the panel can build by now, by the name that scenes store. */
const builders = new Map<string, DeviceBuilder>(
  Object.entries({
    ...switches,
    ...buttons,
    ...breakers,
    ...protection,
    ...contactors,
    ...relays,
    ...timers,
    ...sensors,
    ...analog,
    ...remotes,
    ...selectors,
    ...steppers,
    ...plcs,
    ...lamps,
    ...loads,
    ...motors,
    ...meters,
    ...supplies,
    ...terminals,
    ...rails,
    ...labels,
  }),
)

export const deviceTypes = (): string[] => [...builders.keys()]

/** The code of a device can't be had: there is no network, or an update of the app has taken the file away. */
export class CodeMissing extends Error {
  override message = '元件未能加载，请检查网络后重试'
}

/**
 * Drives bring their models and parameters along, as much code as all other devices together. It comes once the panel
 * stands, or when one is wanted before that.
 */
export const isLate = (type: string) => !builders.has(type) && findDevice(type) !== undefined

export async function fetchLateDevices(): Promise<void> {
  const { drives } = await import('./drives.ts').catch((cause) => {
    throw new CodeMissing(undefined, { cause })
  })
  for (const [type, build] of Object.entries(drives)) builders.set(type, build)
}

/** None for a type that this app doesn't know. */
export function createDevice(setup: Omit<SpriteSetup, 'record'>): Sprite | null {
  const record = findDevice(setup.type)
  const build = builders.get(setup.type)
  return record && build ? build({ ...setup, record }) : null
}
