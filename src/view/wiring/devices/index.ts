import { findDevice } from '#catalogue/devices/index.ts'
import { breakers } from './breakers.ts'
import { buttons } from './buttons.ts'
import { contactors } from './contactors.ts'
import type { DeviceBuilder } from './family.ts'
import { lamps } from './lamps.ts'
import { loads } from './loads.ts'
import { motors } from './motors.ts'
import type { Sprite, SpriteSetup } from './sprite.ts'
import { switches } from './switches.ts'
import { terminals } from './terminals.ts'

/** Every type that the panel can build, by the name that scenes store. */
const builders: ReadonlyMap<string, DeviceBuilder> = new Map(
  Object.entries({
    ...switches,
    ...buttons,
    ...breakers,
    ...contactors,
    ...lamps,
    ...loads,
    ...motors,
    ...terminals,
  }),
)

/** None for a type that this app doesn't know. */
export function createDevice(setup: Omit<SpriteSetup, 'record'>): Sprite | null {
  const record = findDevice(setup.type)
  const build = builders.get(setup.type)
  return record && build ? build({ ...setup, record }) : null
}
