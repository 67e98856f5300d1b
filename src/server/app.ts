import { type Context, Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { MAX_PICTURE_BYTES } from '#records/cloud-paths.ts'
import { type Input, isRecord, Refusal } from '#records/parse.ts'
import { refreshSession, signInWithTicket, signOut } from './accounts/sessions.ts'
import { Answer } from './actions.ts'
import { addressOf } from './caller-address.ts'
import type { Cloud } from './cloud.ts'
import { sendAppFile } from './files/app-files.ts'
import { sendUpload, storeUpload, uploadTicket } from './files/storage.ts'
import { FUNCTIONS } from './functions/index.ts'
import { logError } from './log.ts'

/** Room for the largest packed work together with its title and list of devices. */
const MAX_CALL_BYTES = 6 * 1024 * 1024

const limit = (maxSize: number) =>
  bodyLimit({
    maxSize,
    onError: () => {
      throw new Refusal('内容过大，无法处理', 'TOO_LARGE')
    },
  })

/** Only what the table itself holds: "constructor" is no action. */
const own = <T>(table: Record<string, T>, key: unknown) =>
  typeof key === 'string' && Object.hasOwn(table, key) ? table[key] : undefined

async function bodyOf(c: Context): Promise<Input> {
  const body: unknown = await c.req.json().catch(() => undefined)
  if (!isRecord(body)) throw new Refusal('请求格式不正确')
  return body
}

const answer = (c: Context, result: unknown) => {
  const { message, data } = result instanceof Answer ? result : { message: '', data: result }
  return c.json({ success: 0, message, data: data ?? null })
}

/** The whole cloud as one function from request to answer; it needs no port. */
export function createApp(cloud: Cloud, appFolder = 'dist/app') {
  const app = new Hono()
  const caller = (c: Context) => c.req.header('Authorization')

  // What somebody was told must still be true after a power cut.
  app.use('/api/*', async (_c, next) => {
    await next()
    await cloud.db.settle()
  })

  app.post('/api/functions/:name', limit(MAX_CALL_BYTES), async (c) => {
    const { type, data } = await bodyOf(c)
    const action = own(own(FUNCTIONS, c.req.param('name')) ?? {}, type)
    if (!action) throw new Refusal('不支持的操作', 'UNKNOWN_ACTION')
    const address = addressOf(c, cloud.settings.proxies)
    return answer(c, await action(isRecord(data) ? data : {}, { ...cloud, address }))
  })

  app.use('/api/session/*', limit(10_000))
  app.post('/api/session/sign-in', async (c) => answer(c, await signInWithTicket(cloud, (await bodyOf(c)).ticket)))
  app.post('/api/session/refresh', async (c) => answer(c, await refreshSession(cloud, caller(c))))
  app.post('/api/session/sign-out', async (c) => answer(c, await signOut(cloud, caller(c))))

  app.post('/api/storage/ticket', limit(10_000), async (c) =>
    answer(c, await uploadTicket(cloud, caller(c), await bodyOf(c))),
  )
  app.put('/api/storage/files/*', limit(MAX_PICTURE_BYTES), async (c) => {
    const path = c.req.path.slice('/api/storage/files/'.length)
    return answer(c, await storeUpload(cloud, path, caller(c), () => c.req.arrayBuffer()))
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
      const { message, reasonCode } = error
      // An upload is judged by its status alone, a call by its `success`.
      return c.json({ success: 1, code: reasonCode, message, data: { reasonCode } }, c.req.method === 'PUT' ? 400 : 200)
    }
    logError(`${c.req.method} ${c.req.path} failed`, error)
    const reasonCode = 'SERVER_ERROR'
    return c.json({ success: 1, code: reasonCode, message: '服务暂时不可用，请稍后重试', data: { reasonCode } }, 500)
  })
  return app
}
