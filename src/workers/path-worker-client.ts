import { ActiveObstacles } from './active-obstacles.ts'
import type { Cell, ObstacleItem, PathQuery, WorkerAnswer, WorkerRequest } from './protocol.ts'

export interface WorkerStatus {
  phase: 'created' | 'ready' | 'failed' | 'unavailable'
  transport: 'static' | 'blob-fallback' | 'none'
  url: string
  message: string
}

/** As much of a worker as the client needs. */
export interface WorkerLike {
  postMessage(message: WorkerRequest): void
  terminate(): void
  onmessage: ((event: { data: WorkerAnswer }) => void) | null
  onerror: ((event: { message?: string }) => void) | null
}

export interface PathWorkerClientOptions {
  clock: { now(): number; after(ms: number, work: () => void): () => void }
  /** Addresses of the worker's script, in the order in which they are tried. */
  workerUrls?: readonly string[]
  /** The same script as text, for when no address works. */
  fallbackWorkerSource?: string
  createWorker: (url: string) => WorkerLike
  timeoutMs?: number
  onStatus?: (status: WorkerStatus) => void
}

interface Transport {
  type: 'static' | 'blob-fallback'
  label: string
  /** None for the script's text until a worker is made of it. */
  url: string
}

interface LiveWorker extends Transport {
  worker: WorkerLike
  answered: boolean
  /** Settles when it knows the obstacles that were in force at its start. */
  informed: Promise<unknown>
}

interface Pending {
  resolve(answer: WorkerAnswer): void
  reject(error: Error): void
}

/** How long to leave it once every transport has failed: not at all the first time, then longer and longer. */
const PAUSES_MS = [0, 1000, 5000, 30_000]

/**
 * The view's side of the path-finding worker. A worker that fails or stays silent gives way to one from the next
 * transport. When all have failed, what was asked fails too, and later requests start over with the first transport.
 * Every new worker is told of all obstacles in force before anything is asked of it.
 */
export class PathWorkerClient {
  private readonly options: PathWorkerClientOptions
  private live: LiveWorker | null = null
  private untried: Transport[]
  private failedRounds = 0
  private restsUntil = 0
  private readonly pending = new Map<string, Pending>()
  private readonly activeObstacles = new ActiveObstacles()
  private lastId = 0
  private destroyed = false

  constructor(options: PathWorkerClientOptions) {
    this.options = options
    this.untried = this.transports()
  }

  /** Searches asked for after this see the obstacles, confirmed or not. A key names each for its removal. */
  addObstacles(items: ReadonlyMap<string, ObstacleItem>) {
    this.tellOf(Array.from(items, ([key, item]) => this.activeObstacles.set(key, item)))
  }

  addObstacle(key: string, item: ObstacleItem) {
    const named = this.activeObstacles.set(key, item)
    this.tell((id) => ({ type: 'addItemAsObstacle', data: { id, ...named } }))
  }

  /** The worker frees every cell of what goes, whatever else stands there. So it is told again of what stays. */
  removeObstacles(keys: Iterable<string>) {
    const gone = Array.from(keys, (key) => this.activeObstacles.take(key)).filter((item) => item !== undefined)
    if (gone.length === 0) return
    for (const item of gone) this.tell((id) => ({ type: 'removeItemObstacle', data: { id, ...item } }))
    this.tellOf(this.activeObstacles.on(gone.flatMap(({ cells }) => cells)))
  }

  clearObstacle() {
    this.activeObstacles.clear()
    this.live?.worker.postMessage({ type: 'clearObstacle' })
  }

  async findPath(query: PathQuery): Promise<Cell[]> {
    const answer = await this.sendWithRetry((live) =>
      this.ask(live, (requestId) => ({ type: 'findPath', data: { requestId, ...query } })),
    )
    return answer.type === 'pathResult' ? cellsOf(answer.data.path) : []
  }

  destroy() {
    this.destroyed = true
    this.untried = []
    this.drop(new Error('Worker 已销毁'))
  }

  private tellOf(items: readonly ObstacleItem[]) {
    if (items.length > 0) this.tell((id) => ({ type: 'addItemsAsObstacle', data: { id, items } }))
  }

  /** Nobody waits for the answer, but a worker that doesn't give it is found out before the next search. */
  private tell(request: (id: string) => WorkerRequest) {
    const informed = this.live
    // A worker that started since then was told of everything at once.
    this.sendWithRetry((live) => (live === informed ? this.ask(live, request) : live.informed)).catch(() => {})
  }

  private async sendWithRetry<Answer>(attempt: (live: LiveWorker) => Promise<Answer>): Promise<Answer> {
    const mayStartOver = !this.live && this.untried.length === 0 && this.options.clock.now() >= this.restsUntil
    if (mayStartOver && !this.destroyed) this.untried = this.transports()
    let lastError: Error | null = null
    while (this.live || this.untried.length > 0) {
      const live = this.live ?? this.startNext()
      if (live instanceof Error) {
        lastError = live
        continue
      }
      try {
        return await attempt(live)
      } catch (error) {
        lastError = error as Error
        this.discard(live, lastError)
      }
    }
    throw lastError ?? new Error('当前环境无法创建标准 Web Worker')
  }

  private ask(live: LiveWorker, request: (id: string) => WorkerRequest): Promise<WorkerAnswer> {
    const { clock, timeoutMs = 3000 } = this.options
    const id = String(++this.lastId)
    return new Promise((resolve, reject) => {
      const fail = () => {
        if (this.pending.delete(id)) reject(new Error(`${live.label} Worker 超时`))
      }
      // When the page itself was busy for so long, the answer may be there and only wait for its turn.
      const cancelTimer = clock.after(timeoutMs, () => clock.after(0, fail))
      this.pending.set(id, {
        resolve(answer) {
          cancelTimer()
          resolve(answer)
        },
        reject(error) {
          cancelTimer()
          reject(error)
        },
      })
      live.worker.postMessage(request(id))
    })
  }

  private transports(): Transport[] {
    const { workerUrls = [], fallbackWorkerSource } = this.options
    const transports: Transport[] = workerUrls.map((url) => ({ type: 'static', label: `static:${url}`, url }))
    if (fallbackWorkerSource) transports.push({ type: 'blob-fallback', label: 'blob-fallback', url: '' })
    return transports
  }

  private startNext(): LiveWorker | Error {
    const transport = { ...this.untried.shift()! }
    const { createWorker, fallbackWorkerSource = '' } = this.options
    try {
      if (transport.type === 'blob-fallback')
        transport.url = URL.createObjectURL(new Blob([fallbackWorkerSource], { type: 'text/javascript' }))
      const worker = createWorker(transport.url)
      const live: LiveWorker = { ...transport, worker, answered: false, informed: Promise.resolve() }
      worker.onmessage = ({ data }) => this.receive(live, data)
      worker.onerror = ({ message }) => this.discard(live, new Error(message || `${live.label} Worker 启动失败`))
      this.live = live
      this.report('created', `${live.label} Worker 已创建，等待首个响应`, live)
      live.informed = this.replayActiveObstacles(live)
      live.informed.catch(() => {})
      return live
    } catch (error) {
      release(transport)
      this.report('failed', `${transport.label} Worker 构造失败：${(error as Error).message}`, transport)
      this.restIfSpent(error as Error)
      return error as Error
    }
  }

  private async replayActiveObstacles(live: LiveWorker) {
    const { items } = this.activeObstacles
    if (items.length > 0) await this.ask(live, (id) => ({ type: 'addItemsAsObstacle', data: { id, items } }))
  }

  private receive(live: LiveWorker, answer: WorkerAnswer) {
    if (live !== this.live || !answer?.type) return
    if (!live.answered) {
      live.answered = true
      this.failedRounds = 0
      this.report('ready', `${live.label} Worker 已响应`, live)
    }
    const id = answer.type === 'pathResult' ? answer.data.requestId : answer.data.id
    this.pending.get(id)?.resolve(answer)
    this.pending.delete(id)
  }

  /** Whatever was asked of the worker fails with it; the requests themselves then turn to the next one. */
  private discard(live: LiveWorker, error: Error) {
    if (live !== this.live) return
    this.report('failed', `${live.label} Worker 失败：${error.message}`, live)
    this.drop(error)
    this.restIfSpent(error)
  }

  private drop(error: Error) {
    const { live } = this
    this.live = null
    if (live) {
      live.worker.terminate()
      release(live)
    }
    const asked = [...this.pending.values()]
    this.pending.clear()
    for (const { reject } of asked) reject(error)
  }

  private restIfSpent(lastError: Error) {
    if (this.untried.length > 0) return
    this.report('unavailable', `所有寻路 Worker transport 均不可用：${lastError.message}`)
    const pause = PAUSES_MS[Math.min(this.failedRounds++, PAUSES_MS.length - 1)]!
    this.restsUntil = this.options.clock.now() + pause
  }

  private report(phase: WorkerStatus['phase'], message: string, transport?: Transport) {
    const status: WorkerStatus = { phase, transport: transport?.type ?? 'none', url: transport?.url ?? '', message }
    if (phase === 'failed' || phase === 'unavailable') console.warn(`[editor-worker] ${message}`, status)
    this.options.onStatus?.(status)
  }
}

const release = ({ type, url }: Transport) => {
  if (type === 'blob-fallback' && url) URL.revokeObjectURL(url)
}

function cellsOf(path: readonly Cell[] | readonly number[]): Cell[] {
  const cells: Cell[] = []
  for (const [at, part] of path.entries()) {
    if (typeof part !== 'number') cells.push(part)
    else if (at % 2 === 0) cells.push({ x: part, y: path[at + 1] as number })
  }
  return cells
}
