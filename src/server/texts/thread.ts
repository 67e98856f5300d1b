/** Runs beside the server: does one task after the other and sends back what came of it. */
import { parentPort } from 'node:worker_threads'
import { Refusal } from '#records/parse.ts'
import { TASKS } from './tasks.ts'

export interface Job {
  name: keyof typeof TASKS
  args: unknown[]
}
export type Done = { result: unknown } | { refusal: { message: string; reasonCode: string } }

parentPort!.on('message', ({ name, args }: Job) => parentPort!.postMessage(run(name, args)))

function run(name: Job['name'], args: unknown[]): Done {
  try {
    return { result: (TASKS[name] as (...args: unknown[]) => unknown)(...args) }
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
    return { refusal: { message: error.message, reasonCode: error.reasonCode } }
  }
}
