/** Holds the embedded database, beside the thread that answers people; `open-embedded.ts` passes on what that one asks. */
import { parentPort, workerData } from 'node:worker_threads'
import type { Queries } from './database.ts'
import { openIn } from './embedded.ts'

const db = await openIn(workerData)

interface Transaction extends Queries {
  end(isKept: boolean): Promise<unknown>
}
const transactions = new Map<number, Transaction>()

/** Opens a transaction that stays open until it is told to end. */
const begin = (id: number) =>
  new Promise<void>((begun, failed) => {
    const ended = db.tx(
      ({ query }) =>
        new Promise<void>((keep, undo) => {
          const end = (isKept: boolean) => {
            transactions.delete(id)
            if (isKept) keep()
            else undo(new Error('undone'))
            return isKept ? ended : ended.catch(() => {})
          }
          transactions.set(id, { query, end })
          begun()
        }),
    )
    ended.catch(failed)
  })

const ANSWERS = {
  /** Inside a transaction, if it names one. */
  query: (sql: string, params?: unknown[], transaction?: number) =>
    (transaction === undefined ? db : transactions.get(transaction)!).query(sql, params),
  begin,
  end: (transaction: number, isKept: boolean) => transactions.get(transaction)!.end(isKept),
  settle: db.settle,
  tidy: db.tidy,
  close: db.close,
}
export type Answers = typeof ANSWERS
export interface Question {
  id: number
  name: keyof Answers
  args: unknown[]
}
/** Errors lose their fields on the way, except for what is named here. */
export type Reply = { id: number } & ({ result: unknown } | { error: { message: string; code?: string } })

async function answer(id: number, work: (...args: unknown[]) => Promise<unknown>, args: unknown[]): Promise<Reply> {
  try {
    return { id, result: await work(...args) }
  } catch (error) {
    const { message, code } = error as Error & { code?: string }
    return { id, error: { message, code } }
  }
}

parentPort!.on('message', async ({ id, name, args }: Question) => {
  parentPort!.postMessage(await answer(id, ANSWERS[name] as (...args: unknown[]) => Promise<unknown>, args))
})
parentPort!.postMessage('open')
