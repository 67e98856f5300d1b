import type { Sprite, SpriteSetup } from './sprite.ts'

/** Builds one type of device. */
export type DeviceBuilder = (setup: SpriteSetup) => Sprite

/** The behaviour of each type of a family. */
export type Family = Readonly<Record<string, DeviceBuilder>>

/** A row of a family's table: the class that behaves like the type, and what makes the type differ from its like. */
export const of =
  <More extends unknown[]>(Class: new (setup: SpriteSetup, ...more: More) => Sprite, ...more: More): DeviceBuilder =>
  (setup) =>
    new Class(setup, ...more)
