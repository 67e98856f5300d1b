import { findDevice } from '#catalogue/devices/index.ts'
import { Breaker } from './breakers.ts'
import { Lamp } from './lamps.ts'
import type { Sprite, SpriteClass, SpriteSetup } from './sprite.ts'
import { ChangeoverSwitch, ToggleSwitch } from './switches.ts'

/** The behaviour of every type that the panel can build. Types that look alike to the circuit share one. */
const CLASSES = {
  OnOffSprite: ChangeoverSwitch,
  SpstSwitchSprite: ToggleSwitch,
  AirSwitchSprite: Breaker,
  Air2PSwitchSprite: Breaker,
  Air3PSwitchSprite: Breaker,
  Air4PSwitchSprite: Breaker,
  LampSprite: Lamp,
} satisfies Record<string, SpriteClass>

const classes: ReadonlyMap<string, SpriteClass> = new Map(Object.entries(CLASSES))

/** None for a type that this app doesn't know. */
export function createDevice(setup: Omit<SpriteSetup, 'record'>): Sprite | null {
  const record = findDevice(setup.type)
  const Class = classes.get(setup.type)
  return record && Class ? new Class({ ...setup, record }) : null
}
