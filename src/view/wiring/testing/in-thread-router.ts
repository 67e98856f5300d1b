import type { ManualClock } from '#clock.ts'
import { WireRouter } from '#view/wiring/routing/wire-router.ts'
import { inThreadWorker } from '#workers/in-thread-worker.ts'

/** Finds wires the ways that they take in the app. */
export const inThreadRouter = (clock: ManualClock) =>
  new WireRouter({ clock, workerUrls: ['in-thread'], createWorker: inThreadWorker })
