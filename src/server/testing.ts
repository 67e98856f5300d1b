/*
 * Builds a complete app on a fresh database and a temporary folder and returns the handles to
 * drive it. Requests go straight into the app's `request`. The code map and the clock offset are
 * shared state: `sendCode` fills the map that `signIn` reads, and `pass` moves the time that `now`
 * reports. Whoever builds one calls `close` at the end to release both database and folder.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createApp } from './app.ts'
import type { Cloud } from './cloud.ts'
import { emptyDatabase } from './database/empty-database.ts'
import { FolderStore } from './files/folder-store.ts'
import { readSettings } from './settings.ts'
import { textsHere } from './texts/tasks.ts'

/** The cloud without a port, on an empty database and with a clock of its own. `call` plays the app. */
export async function testCloud(replaced: Partial<Cloud> = {}) {
  const db = await emptyDatabase()
  const dataDir = await mkdtemp(join(tmpdir(), 'voltrune-'))
  const codes = new Map<string, string>()
  let passed = 0
  const cloud: Cloud = {
    db,
    settings: { ...readSettings({}), dataDir },
    // Real time runs on beneath the offset: after `pass(60_000)` this is one minute ahead of the
    // system clock.
    now: () => Date.now() + passed,
    fetch: () => Promise.reject(new Error('no service stands in for this one')),
    sendCode: async (phoneNumber, code) => {
      // A later code for the same number replaces the earlier one, so `signIn` uses the newest.
      codes.set(phoneNumber, code)
      return undefined
    },
    texts: textsHere,
    files: new FolderStore(dataDir),
    ...replaced,
  }
  const app = createApp(cloud)
  const call = async (name: string, type: string, data: object = {}, headers = {}) => {
    const body = JSON.stringify({ type, data, weRunData: {} })
    // The HTTP status is dropped here; use `request` where it matters.
    return (await app.request(`/api/functions/${name}`, { method: 'POST', body, headers })).json() as Promise<Reply>
  }
  const request = async (path: string, init?: RequestInit) => app.request(path, init)

  /** Signs somebody in as the app does, and gives them their own `call`. */
  async function signIn(phoneNumber: string) {
    // Each step needs the answer before it: the flow id goes with the code, and the ticket is
    // traded for the session.
    const { flowId } = (await call('users-app', 'loginBySmsSendCode', { phoneNumber })).data
    const reply = await call('users-app', 'loginBySms', { flowId, verificationCode: codes.get(phoneNumber) })
    const { ticket, sessionToken, userInfo } = reply.data
    const traded = await request('/api/session/sign-in', { method: 'POST', body: JSON.stringify({ ticket }) })
    const { session } = ((await traded.json()) as Reply).data
    return {
      id: userInfo._id as string,
      session: session as string,
      sessionToken: sessionToken as string,
      // The person's own token comes last, so it wins over a `sessionToken` in `data`.
      call: (name: string, type: string, data: object = {}) =>
        call(name, type, { ...data, sessionToken }, { Authorization: `Bearer ${session}` }),
    }
  }

  return {
    ...cloud,
    cloud,
    codes,
    call,
    request,
    signIn,
    pass(ms: number) {
      passed += ms
    },
    // Call it once: without `force`, `rm` rejects when the folder is already gone.
    async close() {
      await db.close()
      await rm(dataDir, { recursive: true })
    },
  }
}

export type Person = Awaited<ReturnType<Awaited<ReturnType<typeof testCloud>>['signIn']>>

export interface Reply {
  success: number
  code?: string
  message: string
  // biome-ignore lint/suspicious/noExplicitAny: tests read deep into answers, and fail where a field is missing
  data: any
}
