import fallbackWorkerSource from './path-worker.ts?script'
import type { PathWorkerClientOptions, WorkerLike } from './path-worker-client.ts'

/** The build puts the script at the first of them; the others serve apps that are packed in another way. */
const WORKER_URLS = [
  '/static/app/workers/path-worker',
  'static/app/workers/path-worker',
  '/static/web/workers/path-worker',
  'static/web/workers/path-worker',
]

/** Their web views don't load workers from the app's own files. */
const INLINE_ONLY = ['ios', 'harmonyos']

/** How a page of the app gets its path-finding worker. */
export const pageWorkers = (
  platform: string,
): Pick<PathWorkerClientOptions, 'workerUrls' | 'fallbackWorkerSource' | 'createWorker'> => ({
  workerUrls: INLINE_ONLY.includes(platform) ? [] : WORKER_URLS,
  fallbackWorkerSource,
  createWorker: (url) => new Worker(url) as WorkerLike,
})
