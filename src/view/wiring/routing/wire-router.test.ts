import { expect, test, vi } from 'vitest'
import { ManualClock } from '#clock.ts'
import type { Point } from '#view/wiring/wires/pin.ts'
import { inThreadWorker } from '#workers/in-thread-worker.ts'
import type { Obstacle } from './route.ts'
import { WireRouter } from './wire-router.ts'

const device = (id: string, x: number, y: number, width: number, height: number): Obstacle => ({
  id,
  isObstacle: true,
  obstacleBoxes: () => [{ x, y, width, height }],
  captionBoxes: () => [],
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

test('a tap finds a wire in the cells that it runs through, and nowhere else', async () => {
  const wires = router()
  const cells = [
    { x: 0, y: 0 },
    { x: 8, y: 0 },
    { x: 8, y: 6 },
  ]
  await wires.addPathPoint('a', cells)
  await wires.addPathPoint('b', cells.slice(0, 2))
  expect(wires.wiresAt({ x: 71, y: 9 })).toEqual(['a', 'b'])
  expect(wires.wiresAt({ x: 85, y: 69 })).toEqual(['a'])
  expect(wires.wiresAt({ x: 75, y: 11 })).toEqual([])
  await wires.removePathPoint('a')
  expect(wires.wiresAt({ x: 71, y: 9 })).toEqual(['b'])
})

test('without a worker, and for places that no panel has, wires are drawn directly', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const wires = new WireRouter({ clock: new ManualClock(), createWorker: inThreadWorker })
  const [from, to] = [
    { x: 5, y: 5 },
    { x: 95, y: 45 },
  ]
  const { fullPoints, gridPoints } = await wires.getPathPoint('w', from, to, [])
  expect(fullPoints).toEqual([from, { x: 95, y: 5 }, to])
  await wires.addPathPoint('w', gridPoints)
  expect(wires.wiresAt({ x: 95, y: 25 })).toEqual(['w'])
  const far = await router().getPathPoint('w', from, { x: 1e9, y: 5 }, [])
  expect(far.fullPoints.at(-1)).toEqual({ x: 1e9, y: 5 })
  await router().addPathPoint('w', [
    { x: 0, y: 0 },
    { x: Number.POSITIVE_INFINITY, y: 0 },
  ])
})

test('wires that wander endlessly fill no memory, and stand in the way of no other', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const wires = new WireRouter({ clock: new ManualClock(), createWorker: inThreadWorker })
  const add = (name: string, end: number, y: number) =>
    wires.addPathPoint(name, [
      { x: 0, y },
      { x: end, y },
    ])
  for (let wire = 0; wire < 40; wire++) await add(`long-${wire}`, 32_000, 0)
  expect(wires.wiresAt({ x: 5, y: 5 })).toHaveLength(9)
  await wires.removePathPoint('long-0', 'long-0')
  await add('another', 32_000, 0)
  await add('one more', 32_000, 0)
  await add('short', 5, 9)
  expect(wires.wiresAt({ x: 5, y: 5 })).toHaveLength(9)
  expect(wires.wiresAt({ x: 15, y: 95 })).toEqual(['short'])
})

test('a heading keeps its place clear of wires; letters as large as the panel fill no memory', async () => {
  let cells = 0
  const createWorker = () => {
    const worker = inThreadWorker()
    const postMessage = worker.postMessage.bind(worker)
    worker.postMessage = (message) => {
      if (message.type === 'addItemsAsObstacle') for (const item of message.data.items) cells += item.cells.length
      postMessage(message)
    }
    return worker
  }
  const wires = new WireRouter({ clock: new ManualClock(), workerUrls: ['in-thread'], createWorker })
  const words = (width: number, height: number) => ({
    ...device('text', 0, 0, 0, 0),
    captionBoxes: () => [{ x: 0, y: 0, width, height }],
  })
  await wires.addObstacle(words(500, 60))
  expect(cells).toBe(300)
  await wires.addObstacle(words(10_000, 1500))
  expect(cells).toBe(300)
})

test('a device that was dropped on a wire stays in the way when that wire is routed anew', async () => {
  const wires = router()
  const [from, to] = [
    { x: 45, y: 52 },
    { x: 255, y: 52 },
  ]
  const { gridPoints } = await wires.getPathPoint('w', from, to, [])
  await wires.addPathPoint('w', gridPoints)
  await wires.addObstacle(device('K1', 100, 0, 100, 100))
  await wires.removePathPoint('w')
  const around = await wires.getPathPoint('w', from, to, [])
  expect(entersBox(around.fullPoints, 100, 0, 100, 100)).toBe(false)
})
