import type { Database } from './database/database.ts'
import type { FileStore } from './files/file-store.ts'
import type { Settings } from './settings.ts'
import type { Texts } from './texts/tasks.ts'

/** What every part of the cloud may use. Tests hand in a clock that runs faster and services that stand nearby. */
export interface Cloud {
  db: Database
  settings: Settings
  now(): number
  fetch: typeof fetch
  sendCode: SendCode
  texts: Texts
  files: FileStore
}

/** Sends a verification code to a phone; gives a hint for the user where there is something to say. */
export type SendCode = (phoneNumber: string, code: string) => Promise<string | undefined>

/** One call of an action: the cloud, and the network address that it came from. */
export interface Call extends Cloud {
  address: string
}
