import { type Context, Hono } from 'hono'
import { MAX_PICTURE_BYTES } from '#records/cloud-paths.ts'
import { type Input, isRecord, Refusal } from '#records/parse.ts'
import { clientUser, refreshSession, signInWithTicket, signOut } from './accounts/sessions.ts'
import { Answer } from './actions.ts'
import { readBody } from './body.ts'
import { addressOf } from './caller-address.ts'
import type { Cloud } from './cloud.ts'
import { sendAppFile } from './files/app-files.ts'
import { sendUpload, storeUpload, uploadTicket } from './files/storage.ts'
import { FUNCTIONS, STORES_NOTHING, TAKES_WORKS } from './functions/index.ts'
import { logError } from './log.ts'
import { type FunctionCall, parseRecord } from './texts/tasks.ts'

/** What any call may bring; and room for the largest packed work together with its title and list of devices. */
const MAX_CALL_BYTES = 100_000
const MAX_SAVE_BYTES = 6 * 1024 * 1024

/**
 * How many large bodies of one user are held in memory. An app sends one at a time, but on a bad line those that it gave up
 * may hang here for minutes.
 */
const MOST_HELD = 10

/** Only what the table itself holds: "constructor" is no action. */
const own = <T>(table: Record<string, T>, key: unknown) =>
  typeof key === 'string' && Object.hasOwn(table, key) ? table[key] : undefined

const bodyOf = async (c: Context): Promise<Input> => parseRecord(await readBody(c, { most: 10_000 }))

const answer = (c: Context, result: unknown) => {
  const { message, data } = result instanceof Answer ? result : { message: '', data: result }
  return c.json({ success: 0, message, data: data ?? null })
}

/** The whole cloud as one function from request to answer; it needs no port. */
export function createApp(cloud: Cloud, appFolder = 'dist/app') {
  const app = new Hono<{ Variables: { action?: string; sender?: string } }>()
  const caller = (c: Context) => c.req.header('Authorization')

  /** The senders of large bodies, one entry for each request under way. */
  const held: string[] = []
  function hold(c: Context, sender: string) {
    if (held.filter((other) => other === sender).length >= MOST_HELD) {
      throw new Refusal('保存过于频繁，请稍后再试', 'TOO_MANY_AT_ONCE')
    }
    held.push(sender)
    c.set('sender', sender)
  }

  // What somebody was told must still be true after a power cut.
  app.use('/api/*', async (c, next) => {
    await next()
    const sender = c.get('sender')
    if (sender) held.splice(held.indexOf(sender), 1)
    if (!STORES_NOTHING.has(c.req.path.slice('/api/functions/'.length))) await cloud.db.settle()
  })

  /** Reads a call. Only somebody who is signed in may send as much as a work holds, and only where works come in. */
  async function callOf(c: Context, name: string): Promise<FunctionCall> {
    let sender = ''
    const body = await readBody(c, {
      most: TAKES_WORKS.has(name) ? MAX_SAVE_BYTES : MAX_CALL_BYTES,
      few: MAX_CALL_BYTES,
      async beforeMore() {
        sender = (await clientUser(cloud, caller(c))).id
        hold(c, sender)
      },
    })
    if (sender) return cloud.texts.readLargeCall(sender, body)
    const { type, data } = parseRecord(body)
    return { type, data: isRecord(data) ? data : {} }
  }

  app.post('/api/functions/:name', async (c) => {
    const name = c.req.param('name')
    const { type, data } = await callOf(c, name)
    const action = own(own(FUNCTIONS, name) ?? {}, type)
    if (!action) throw new Refusal('不支持的操作', 'UNKNOWN_ACTION')
    c.set('action', `${name} ${type}`)
    const address = addressOf(c, cloud.settings.proxies)
    return answer(c, await action(data, { ...cloud, address }))
  })

  app.post('/api/session/sign-in', async (c) => answer(c, await signInWithTicket(cloud, (await bodyOf(c)).ticket)))
  app.post('/api/session/refresh', async (c) => answer(c, await refreshSession(cloud, caller(c))))
  app.post('/api/session/sign-out', async (c) => answer(c, await signOut(cloud, caller(c))))

  app.post('/api/storage/ticket', async (c) => answer(c, await uploadTicket(cloud, caller(c), await bodyOf(c))))
  app.put('/api/storage/files/*', async (c) => {
    const path = c.req.path.slice('/api/storage/files/'.length)
    const read = (sender: string) =>
      readBody(c, { most: MAX_PICTURE_BYTES, few: 0, beforeMore: async () => hold(c, sender) })
    return answer(c, await storeUpload(cloud, path, caller(c), read))
  })

  // Uploads and the pictures that come with the app answer under one address.
  app.get('/files/*', async (c) => {
    const path = c.req.path.slice('/files'.length)
    return (await sendUpload(c, cloud, path.slice(1))) ?? sendAppFile(c, appFolder, path)
  })
  app.all('/api/*', (c) => c.notFound())
  app.get('*', (c) => sendAppFile(c, appFolder, c.req.path))

  app.onError((error, c) => {
    if (error instanceof Refusal) {
      const { message, reasonCode, retryAfter } = error
      // An upload is judged by its status alone, a call by its `success`. No app of ours sends what is malformed.
      const status = c.req.method === 'PUT' || reasonCode === 'REQUEST_MALFORMED' ? 400 : 200
      return c.json({ success: 1, code: reasonCode, message, data: { reasonCode, retryAfter } }, status)
    }
    logError(`${c.get('action') ?? `${c.req.method} ${c.req.path}`} failed`, error)
    const reasonCode = 'SERVER_ERROR'
    return c.json({ success: 1, code: reasonCode, message: '服务暂时不可用，请稍后重试', data: { reasonCode } }, 500)
  })
  return app
}
