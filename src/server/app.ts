import { Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { isRecord, Refusal } from '#records/parse.ts'
import type { Cloud } from './actions.ts'
import { sendAppFile } from './app-files.ts'
import { FUNCTIONS } from './functions/index.ts'

/** Room for the largest packed work together with its title and list of devices. */
const MAX_CALL_BYTES = 6 * 1024 * 1024
const tooLarge = () => {
  throw new Refusal('内容过大，无法处理', 'TOO_LARGE')
}

/** Only what the table itself holds: "constructor" is no action. */
const own = <T>(table: Record<string, T>, key: unknown) =>
  typeof key === 'string' && Object.hasOwn(table, key) ? table[key] : undefined

/** The whole cloud as one function from request to answer; it needs no port. */
export function createApp(cloud: Cloud, appFolder = 'dist/app') {
  const app = new Hono()

  app.post('/api/functions/:name', bodyLimit({ maxSize: MAX_CALL_BYTES, onError: tooLarge }), async (c) => {
    const body: unknown = await c.req.json().catch(() => undefined)
    if (!isRecord(body)) throw new Refusal('请求格式不正确')
    const action = own(own(FUNCTIONS, c.req.param('name')) ?? {}, body.type)
    if (!action) throw new Refusal('不支持的操作', 'UNKNOWN_ACTION')
    const data = await action(isRecord(body.data) ? body.data : {}, cloud)
    return c.json({ success: 0, message: '', data })
  })
  app.all('/api/*', (c) => c.notFound())

  app.all('/files/*', (c) => sendAppFile(c, appFolder, c.req.path.slice('/files'.length)))
  app.all('*', (c) => sendAppFile(c, appFolder, c.req.path))

  app.onError((error, c) => {
    if (error instanceof Refusal) {
      return c.json({ success: 1, message: error.message, data: { reasonCode: error.reasonCode } })
    }
    console.error(`${c.req.method} ${c.req.path} failed:`, error)
    return c.json({ success: 1, message: '服务暂时不可用，请稍后重试', data: { reasonCode: 'SERVER_ERROR' } }, 500)
  })
  return app
}
