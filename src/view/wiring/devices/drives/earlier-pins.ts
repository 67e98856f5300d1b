import { shortId } from '#view/frame/ids.ts'
import type { SpriteSetup } from '#view/wiring/devices/sprite.ts'

/** The place of each terminal of today, from 1, in a work that has so many; none for a new one. Null: they are today's. */
export type EarlierPlaces = (stored: number) => readonly (number | undefined)[] | null

/** Works of earlier days had a drive's terminals in another order. */
export function inTodaysOrder(setup: SpriteSetup, placesIn: EarlierPlaces): SpriteSetup {
  const { saved } = setup
  const pins = saved?.children?.filter(({ id }) => id) ?? []
  const places = placesIn(pins.length)
  if (!saved || !places) return setup
  const children = places.map((place) => pins[(place ?? 0) - 1] ?? { id: shortId() })
  return { ...setup, saved: { ...saved, children } as SpriteSetup['saved'] }
}
