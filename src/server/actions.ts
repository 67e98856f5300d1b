import type { Input } from '#records/parse.ts'
import type { Database } from './database.ts'
import type { Settings } from './settings.ts'

/** What every action may use. Time is asked for here, so that tests can let three days pass. */
export interface Cloud {
  db: Database
  settings: Settings
  now(): number
}

/** One action of a cloud function: the data it was sent, and what it answers. */
export type Action = (data: Input, cloud: Cloud) => Promise<unknown>
export type Actions = Record<string, Action>
