/*
 * Runs `LineManager` against a router whose searches stay open until the test answers them, so
 * overlapping searches can finish in any order. A table then checks which corners
 * `simplifyManualPoints` drops.
 */
import { expect, test } from 'vitest'
import { directRouter } from '#view/wiring/routing/direct-router.ts'
import type { Route, Router } from '#view/wiring/routing/route.ts'
import { LineManager, simplifyManualPoints } from './line-manager.ts'
import type { Point } from './pin.ts'
import { PinManager } from './pin-manager.ts'
import { POTENTIAL } from './potentials.ts'

/** Two supplies, and a way-finder that answers when it is told to. */
function setUp() {
  const pins = new PinManager()
  const a = pins.newSource(POTENTIAL.live, { x: 0, y: 0 })
  const b = pins.newSource(POTENTIAL.neutral, { x: 200, y: 0 })
  const answers: ((height: number) => void)[] = []
  const registered = new Map<string, number>()
  const router: Router = {
    ...directRouter(),
    // Searches queue up in the order they were asked for. The height given as the answer becomes
    // the route's only grid point, which tells later whose answer was taken.
    getPathPoint: () =>
      new Promise<Route>((resolve) =>
        answers.push((y) => resolve({ gridPoints: [{ x: 0, y }], fullPoints: [], points: [], sleeves: [] })),
      ),
    async addPathPoint(id, corners) {
      registered.set(id, corners[0]!.y)
    },
    async removePathPoint(id) {
      registered.delete(id)
    },
  }
  return { lines: new LineManager(pins, router), a, b, answers, registered }
}

test('only the newest search counts, and none for a wire that is gone', async () => {
  const { lines, a, b, answers, registered } = setUp()
  const wire = lines.connect(a, b)
  // Both searches have reached the router before either is answered. The second raised
  // `routeRequest`, so the first one's answer, though it comes last, is dropped.
  const searches = [lines.route(wire), lines.route(wire)]
  answers[1]!(2)
  answers[0]!(1)
  await Promise.all(searches)
  expect(wire.gridPoints).toEqual([{ x: 0, y: 2 }])
  expect([...registered.values()]).toEqual([2])
  const late = lines.route(wire)
  // Removal unregisters the way at once; an answer that still took effect would register it again.
  lines.removeLine(wire.id)
  answers[2]!(3)
  await late
  expect(registered.size).toBe(0)
})

/**
 * Numbers are x and y in turn. For a repeated corner both products are 0, so it counts as
 * straight.
 */
const flat: [name: string, before: number[], after: number[]][] = [
  ['a corner on a straight line goes', [0, 0, 5, 0, 10, 0, 10, 5], [0, 0, 10, 0, 10, 5]],
  ['a repeated one too', [0, 0, 0, 0, 4, 4], [0, 0, 4, 4]],
  ['a single one stays', [7, 7], [7, 7]],
]
for (const [name, before, after] of flat)
  test(name, () => {
    const points = before.flatMap((x, at): Point[] => (at % 2 ? [] : [{ x, y: before[at + 1]! }]))
    expect(simplifyManualPoints(points).flatMap(({ x, y }) => [x, y])).toEqual(after)
  })
