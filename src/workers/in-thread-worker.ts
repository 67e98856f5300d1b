import { createPathWorkerRuntime } from './path-runtime.ts'
import type { WorkerLike } from './path-worker-client.ts'

/** Stands in for the worker where there is none: in Node.js. Messages are copied and arrive later, as they would. */
export function inThreadWorker(): WorkerLike {
  let terminated = false
  const runtime = createPathWorkerRuntime((answer) =>
    queueMicrotask(() => {
      if (!terminated) worker.onmessage?.({ data: structuredClone(answer) })
    }),
  )
  const worker: WorkerLike = {
    onmessage: null,
    onerror: null,
    postMessage(message) {
      const copy = structuredClone(message)
      queueMicrotask(() => runtime.handleMessage(copy))
    },
    terminate() {
      terminated = true
    },
  }
  return worker
}
