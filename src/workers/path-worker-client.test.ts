/*
 * Drives the client through failing, silent and working workers with a clock that moves only when
 * a test says so. The working one runs the real path-finding code in the same thread, so routes
 * show which obstacles a worker knows. Status reports are collected to check which transports were
 * tried, and in what order.
 */
import { expect, test, vi } from 'vitest'
import { inThreadWorker } from './in-thread-worker.ts'
import { PathWorkerClient, type WorkerLike, type WorkerStatus } from './path-worker-client.ts'
import type { Cell, ObstacleItem } from './protocol.ts'

vi.spyOn(console, 'warn').mockImplementation(() => {})

/** Workers by the kind of trouble that they make. */
const WORKERS: Record<string, () => WorkerLike> = {
  good: inThreadWorker,
  // It takes messages and never answers, so only the client's timeout ends it.
  silent: () => ({ ...inThreadWorker(), postMessage() {} }),
  missing() {
    const worker = { ...inThreadWorker(), postMessage() {} }
    // The client sets `onerror` after `createWorker` has returned, so the error has to come a
    // microtask later to be noticed.
    queueMicrotask(() => worker.onerror?.({}))
    return worker
  },
  forbidden() {
    throw new Error('blocked')
  },
}

function setUp(...workerUrls: string[]) {
  const timers = new Set<{ at: number; work: () => void }>()
  let now = 0
  const clock = {
    now: () => now,
    after(ms: number, work: () => void) {
      const timer = { at: now + ms, work }
      timers.add(timer)
      return () => timers.delete(timer)
    },
  }
  const statuses: WorkerStatus[] = []
  const urls = [...workerUrls]
  const client = new PathWorkerClient({
    clock,
    workerUrls: urls,
    // The kind is looked up when a worker is created, so a test can swap an entry in WORKERS
    // between two attempts.
    createWorker: (url) => WORKERS[url]!(),
    onStatus: (status) => statuses.push(status),
  })
  const wait = async (ms: number) => {
    // Pending promises run first, so that timers they start count from the old time.
    await new Promise((resolve) => setImmediate(resolve))
    // The client's timeout starts a second timer of 0 ms. Its due time equals the new `now`, and a
    // Set also visits entries added during the loop, so both run in one pass.
    now += ms
    // What falls due runs what falls due at once, as it does in a browser.
    for (const timer of timers) if (timer.at <= now && timers.delete(timer)) timer.work()
    await new Promise((resolve) => setImmediate(resolve))
  }
  return { client, wait, phases: () => statuses.map(({ phase, url }) => `${phase} ${url}`.trim()) }
}

/**
 * It stands across the straight way at x = 5, from y = -1 to 1. A route around it has four cells,
 * start, two turns and end; without it there are two.
 */
const wall: ObstacleItem = {
  isLine: false,
  isPin: false,
  cells: [-1, 0, 1].map((y) => ({ x: 5, y })),
}
const straight: Cell[] = [
  { x: 0, y: 0 },
  { x: 9, y: 0 },
]
const find = (client: PathWorkerClient, isOh = false) =>
  client.findPath({ lineId: 'w', start: straight[0]!, end: straight[1]!, isOh, exemptCells: [] })

test('a worker that fails or stays silent gives way to the next, which knows all obstacles', async () => {
  const { client, wait, phases } = setUp('forbidden', 'missing', 'silent', 'good')
  client.addObstacle('wall', wall)
  client.addObstacle('gone', { ...wall, cells: [{ x: 2, y: 0 }] })
  client.removeObstacles(['gone'])
  const [path, flat] = [find(client), find(client, true)]
  // One timeout is enough: the first two workers fail without any time passing, and only the
  // silent one uses up its 3000 ms.
  await wait(3000)
  expect(await path).toHaveLength(4)
  expect(await flat).toEqual(await path)
  expect(phases()).toEqual([
    'failed forbidden',
    'created missing',
    'failed missing',
    'created silent',
    'failed silent',
    'created good',
    'ready good',
  ])
})

test('when all have failed the request ends, and later ones try again with growing pauses', async () => {
  const { client, wait, phases } = setUp('silent')
  client.addObstacle('wall', wall)
  const fails = async (ms: number) => {
    // The expectation is attached before time moves, so the rejection never goes unhandled.
    const failure = expect(find(client)).rejects.toThrow()
    await wait(ms)
    await failure
    return phases().filter((phase) => phase === 'created silent').length
  }
  // The first failure, at 3000, brings a pause of 0, so the second request starts a new worker at
  // once. That one fails at 6000 and brings a pause of 1000, so the third request is refused
  // without a new worker. At 7000 the pause is over.
  expect(await fails(3000)).toBe(1)
  expect(await fails(3000)).toBe(2)
  expect(await fails(0)).toBe(2)
  WORKERS.silent = inThreadWorker
  await wait(1000)
  expect(await find(client)).toHaveLength(4)
})

test('clearing forgets all, also for workers to come; destroying ends what was asked', async () => {
  const { client, wait } = setUp('good')
  client.addObstacle('wall', wall)
  client.clearObstacle()
  expect(await find(client)).toEqual(straight)
  // The request is already with the worker when `destroy` rejects it.
  const failure = expect(find(client)).rejects.toThrow('Worker 已销毁')
  client.destroy()
  await failure
  // However much time passes, a destroyed client doesn't refill its list of transports, so later
  // requests fail at once.
  await wait(10_000)
  await expect(find(client)).rejects.toThrow()
})
