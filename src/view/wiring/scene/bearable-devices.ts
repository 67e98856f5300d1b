import { findDevice } from '#catalogue/devices/index.ts'
import type { SceneNode } from '#view/wiring/scene-json.ts'
import type { ReadItem } from './read-scene.ts'

/**
 * What a phone can show of one panel. A script writes thousands of devices in a few kilobytes, and each takes up to a
 * quarter of a megabyte. All this is far more than a hand places, and stays below half a gigabyte.
 */
const MOST = {
  devices: 800,
  /** PLCs and drives take more, and time in each frame. A hand can place one of each. */
  machines: 10,
  /** In all names and texts together. */
  letters: 200_000,
}
const KINDS = Object.keys(MOST) as (keyof typeof MOST)[]

/** Those placed last go first: whoever adds a device to a crowded panel finds it there the next time. */
export function bearableDevices(items: readonly ReadItem[]): ReadonlySet<ReadItem> {
  const left = { ...MOST }
  const fits = (item: ReadItem) => {
    const record = item.kind === 'device' && findDevice(item.type)
    if (!record) return false
    const takes = { devices: 1, machines: record.limitGroup ? 1 : 0, letters: lettersOn(item.node) }
    if (KINDS.some((kind) => takes[kind] > left[kind])) return false
    for (const kind of KINDS) left[kind] -= takes[kind]
    return true
  }
  return new Set([...items].reverse().filter(fits))
}

const lettersOn = ({ data }: SceneNode) => lengthOf(data?.alias) + lengthOf(data?.docText)
const lengthOf = (text: unknown) => (typeof text === 'string' ? text.length : 0)
