import { expect, test } from 'vitest'
import { ManualClock } from '#view/wiring/clock.ts'
import { directRouter } from '#view/wiring/routing/direct-router.ts'
import { LooseWire } from './loose-wire.ts'
import type { Point } from './pin.ts'
import { PinManager } from './pin-manager.ts'

test.for([
  ['finds its way', false, [5, 5, 65, 5, 65, 45]],
  ['turns where the hand turned', true, [5, 5, 5, 45, 65, 45]],
] as const)('a wire under the finger %s, drawn once for many moves', async ([, byHand, path]) => {
  const clock = new ManualClock()
  const start = new PinManager().newSource(1, { x: 0, y: 0 })
  const shown: (readonly Point[])[] = []
  const wire = new LooseWire({ clock, router: directRouter(), start, byHand, show: (path) => shown.push(path) })
  for (const y of [10, 20, 30, 45]) wire.moveTo({ x: 6, y })
  for (const x of [15, 40, 65]) wire.moveTo({ x, y: 45 })
  expect(shown).toEqual([])
  clock.advance(32)
  await Promise.resolve()
  await Promise.resolve()
  expect(shown.map((points) => points.flatMap(({ x, y }) => [x, y]))).toEqual([path])
  expect(wire.drop()).toEqual(byHand ? [{ x: 5, y: 45 }] : null)
})
