import { findDevice } from '#catalogue/devices/index.ts'
import { analog } from './analog.ts'
import { breakers } from './breakers.ts'
import { buttons } from './buttons.ts'
import { contactors } from './contactors.ts'
import { rails } from './din-rail.ts'
import { drives } from './drives.ts'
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

/** Every type that the panel can build, by the name that scenes store. */
const builders: ReadonlyMap<string, DeviceBuilder> = new Map(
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
    ...drives,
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

/** None for a type that this app doesn't know. */
export function createDevice(setup: Omit<SpriteSetup, 'record'>): Sprite | null {
  const record = findDevice(setup.type)
  const build = builders.get(setup.type)
  return record && build ? build({ ...setup, record }) : null
}
