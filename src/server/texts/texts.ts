import { once } from 'node:events'
import { Worker } from 'node:worker_threads'
import { Refusal } from '#records/parse.ts'
import { inTurns } from '#server/turns.ts'
import type { Texts } from './tasks.ts'
import type { Done, Job } from './thread.ts'

/** A text that keeps the thread busy for longer was made to do so. */
const PATIENCE_MS = 5000

/** An app sends one work at a time, and once more when it got no answer. */
const SAVES = { most: 3, refusal: '保存过于频繁，请稍后再试' }

/** Reads large texts in a thread of its own, one after the other. One that kills or blocks the thread is refused. */
export function startTexts(): Texts & { close(): Promise<unknown> } {
  let thread: Worker | undefined

  const work = inTurns(async (job: Job): Promise<unknown> => {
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
  }, SAVES)

  const task =
    <Name extends keyof Texts>(name: Name) =>
    (userId: string, ...args: unknown[]) =>
      work(userId, { name, args }) as ReturnType<Texts[Name]>
  return {
    readLargeCall: task('readLargeCall'),
    checkContent: task('checkContent'),
    close: async () => thread?.terminate(),
  }
}
