import { expect, test } from 'vitest'
import { ManualClock } from '#view/wiring/clock.ts'
import type { Point } from '#view/wiring/wires/pin.ts'
import { inThreadWorker } from '#workers/in-thread-worker.ts'
import type { Obstacle } from './route.ts'
import { WireRouter } from './wire-router.ts'

const device = (id: string, x: number, y: number, width: number, height: number): Obstacle => ({
  id,
  isObstacle: true,
  obstacleBoxes: () => [{ x, y, width, height }],
  pins: [],
})

const router = () =>
  new WireRouter({ clock: new ManualClock(), workerUrls: ['in-thread'], createWorker: inThreadWorker })

const entersBox = (points: readonly Point[], x: number, y: number, width: number, height: number) =>
  points.some((to, at) => {
    const from = points[at - 1] ?? to
    return (
      Math.max(from.x, to.x) > x &&
      Math.min(from.x, to.x) < x + width &&
      Math.max(from.y, to.y) > y &&
      Math.min(from.y, to.y) < y + height
    )
  })

test('a wire runs around a device, and straight on once the device is gone', async () => {
  const wires = router()
  const inTheWay = device('K1', 100, 0, 100, 100)
  const [from, to] = [
    { x: 45, y: 52 },
    { x: 255, y: 52 },
  ]
  await wires.addObstacle(inTheWay)
  const around = await wires.getPathPoint('w', from, to, [])
  expect(entersBox(around.fullPoints, 100, 0, 100, 100)).toBe(false)
  expect([around.fullPoints[0], around.fullPoints.at(-1)]).toEqual([from, to])
  await wires.removeObstacle(inTheWay)
  expect((await wires.getPathPoint('w', from, to, [])).gridPoints).toEqual([
    { x: 4, y: 5 },
    { x: 25, y: 5 },
  ])
})
