/*
 * Drives a LooseWire with a clock that the test advances and checks which paths reach `show`. A
 * move stores the newest end and arms at most one timer; when that fires, a search starts, and its
 * answer is shown unless the wire was dropped meanwhile.
 */
import { expect, test } from 'vitest'
import { ManualClock } from '#clock.ts'
import { directRouter } from '#view/wiring/routing/direct-router.ts'
import type { Router } from '#view/wiring/routing/route.ts'
import { LooseWire } from './loose-wire.ts'
import type { Point } from './pin.ts'
import { PinManager } from './pin-manager.ts'

test.for([
  ['finds its way', false, [5, 5, 65, 5, 65, 45]],
  ['turns where the hand turned', true, [5, 5, 5, 45, 65, 45]],
] as const)('a wire under the finger %s, drawn once for many moves', async ([, byHand, path]) => {
  const clock = new ManualClock()
  // The disc's corner is at (0, 0) and it is 10 wide, so both paths begin at its centre, (5, 5).
  const start = new PinManager().newSource(1, { x: 0, y: 0 })
  const shown: (readonly Point[])[] = []
  const wire = new LooseWire({ clock, router: directRouter(), start, byHand, show: (path) => shown.push(path) })
  for (const y of [10, 20, 30, 45]) wire.moveTo({ x: 6, y })
  for (const x of [15, 40, 65]) wire.moveTo({ x, y: 45 })
  expect(shown).toEqual([])
  clock.advance(32)
  // Even a route drawn by hand is awaited, so `show` runs only once the pending promises have
  // settled.
  await new Promise((resolve) => setImmediate(resolve))
  expect(shown.map((points) => points.flatMap(({ x, y }) => [x, y]))).toEqual([path])
  expect(wire.drop()).toEqual(byHand ? [{ x: 5, y: 45 }] : null)
})

test('on a slow phone one search follows the other, and the last one reaches the finger', async () => {
  const clock = new ManualClock()
  const searches: { to: Point; answer(): void }[] = []
  const router: Router = {
    ...directRouter(),
    getPathPoint: (_id, from, to) =>
      new Promise((resolve) =>
        searches.push({
          to,
          answer: () => resolve({ gridPoints: [], fullPoints: [from, to], points: [], sleeves: [] }),
        }),
      ),
  }
  const shown: (readonly Point[])[] = []
  const start = new PinManager().newSource(1, { x: 0, y: 0 })
  const wire = new LooseWire({ clock, router, start, byHand: false, show: (path) => shown.push(path) })
  for (const x of [10, 20, 30]) {
    wire.moveTo({ x, y: 5 })
    clock.advance(40)
  }
  expect(searches.map(({ to }) => to.x)).toEqual([10])
  searches[0]!.answer()
  await new Promise((resolve) => setImmediate(resolve))
  clock.advance(40)
  // The first answer finds that the end has moved on and arms the timer again; 20 was overwritten
  // by 30 and is never searched for.
  expect(searches.map(({ to }) => to.x)).toEqual([10, 30])
  wire.drop()
  // An answer that comes after the drop is discarded, so the count stays at one.
  searches[1]!.answer()
  await new Promise((resolve) => setImmediate(resolve))
  expect(shown).toHaveLength(1)
})
