import { once } from 'node:events'
import { Worker } from 'node:worker_threads'
import { Refusal } from '#records/parse.ts'
import type { Texts } from './tasks.ts'
import type { Done, Job } from './thread.ts'

/** A text that keeps the thread busy for longer was made to do so. */
const PATIENCE_MS = 5000
/** An app sends one work at a time, and once more when it got no answer. */
const MOST_OF_ONE_USER = 3

/** Reads large texts in a thread of its own, one after the other. One that kills or blocks the thread is refused. */
export function startTexts(): Texts & { close(): Promise<unknown> } {
  let thread: Worker | undefined
  let last: Promise<unknown> = Promise.resolve()
  const waiting = new Map<string, number>()

  async function work(job: Job): Promise<unknown> {
    // The build puts the thread's script beside the server's.
    thread ??= new Worker(new URL('./text-thread.js', import.meta.url), {
      resourceLimits: { maxOldGenerationSizeMb: 512 },
    })
    thread.postMessage(job)
    let done: Done
    try {
      ;[done] = await once(thread, 'message', { signal: AbortSignal.timeout(PATIENCE_MS) })
    } catch {
      await thread.terminate()
      thread = undefined
      throw new Refusal('内容无法读取', 'CONFIG_INVALID')
    }
    if ('refusal' in done) throw new Refusal(done.refusal.message, done.refusal.reasonCode)
    return done.result
  }

  async function inTurn(userId: string, job: Job): Promise<unknown> {
    const before = waiting.get(userId) ?? 0
    if (before >= MOST_OF_ONE_USER) throw new Refusal('保存过于频繁，请稍后再试', 'TOO_MANY_AT_ONCE')
    waiting.set(userId, before + 1)
    const result = last.then(() => work(job))
    last = result.catch(() => {})
    return result.finally(() => {
      const left = waiting.get(userId)! - 1
      if (left) waiting.set(userId, left)
      else waiting.delete(userId)
    })
  }

  const task =
    <Name extends keyof Texts>(name: Name) =>
    (userId: string, ...args: unknown[]) =>
      inTurn(userId, { name, args }) as ReturnType<Texts[Name]>
  return {
    readLargeCall: task('readLargeCall'),
    checkContent: task('checkContent'),
    close: async () => thread?.terminate(),
  }
}
