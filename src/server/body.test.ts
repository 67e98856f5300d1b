/*
 * Sends bodies that are too large, too many at once or malformed, and checks which refusal comes
 * back. One server on a real port and one signed-in user serve the whole run, so what one test
 * leaves open would count in the next. Large bodies and uploads go over that port with `fetch`;
 * small requests go straight to `cloud.request`.
 */
import type { Server } from 'node:http'
import { serve } from '@hono/node-server'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { createApp } from './app.ts'
import { type Person, type Reply, testCloud } from './testing.ts'

let cloud: Awaited<ReturnType<typeof testCloud>>
let ann: Person
let server: Server
let url: string
beforeAll(async () => {
  cloud = await testCloud()
  ann = await cloud.signIn('13800000001')
  url = await new Promise((resolve) => {
    // Port 0 lets the system pick a free one, known only once the server listens; hence the
    // promise.
    server = serve({ fetch: createApp(cloud.cloud).fetch, port: 0 }, ({ port }) =>
      resolve(`http://localhost:${port}`),
    ) as Server
    // Both ends share this thread: when it is busy, a line may time out on one and not yet on the other.
    server.keepAliveTimeout = 0
  })
})
afterAll(async () => {
  server.close()
  await cloud.close()
})

const call = async (name: string, megabytes: number, { sessionToken = '', session = '' } = {}) => {
  // One `x` is one byte, so 5 gives 5,242,880 bytes plus the little JSON around them.
  const data = { sessionToken, config: 'x'.repeat(megabytes * 1024 * 1024) }
  const body = JSON.stringify({ type: 'add', data })
  const headers = { Authorization: `Bearer ${session}` }
  const reply = await fetch(`${url}/api/functions/${name}`, { method: 'POST', body, headers })
  return ((await reply.json()) as Reply).message
}

// Over a real line: a server that answers and hangs up while the sender still sends is never heard.
test('whoever sends too much is told so', async () => {
  expect(await call('works-app', 12, ann)).toBe('内容过大，无法处理')
  expect(await call('users-app', 12, ann)).toBe('内容过大，无法处理')
})

test('only somebody who is signed in may send much, and only where works come in', async () => {
  expect(await call('works-app', 5)).toBe('未完成业务登录')
  // This complaint about a field shows that all 5 MB were read and parsed.
  expect(await call('works-app', 5, ann)).toBe('isPublished 格式不正确')
  expect(await call('users-app', 1, ann)).toBe('内容过大，无法处理')
})

test('of one user a few large bodies are taken in at once, and those that broke off no longer count', async () => {
  const cloudPath = `work-thumb/work-thumb-${'a'.repeat(32)}.png`
  const headers = { Authorization: `Bearer ${ann.session}` }
  const asked = await cloud.request('/api/storage/ticket', {
    method: 'POST',
    headers,
    body: JSON.stringify({ cloudPath }),
  })
  const { url: path, authorization } = ((await asked.json()) as Reply).data
  const put = async (body: BodyInit, signal?: AbortSignal) => {
    // `fetch` takes a stream as a body only with `duplex: 'half'`.
    const init = { method: 'PUT', headers: { authorization }, body, duplex: 'half', signal }
    return ((await (await fetch(url + path, init as RequestInit)).json()) as Reply).code
  }
  const lines = new AbortController()
  // Sends one byte and never closes, so the upload stays under way until it is aborted.
  const begun = () => new ReadableStream({ start: (sent) => sent.enqueue(new Uint8Array(1)) })
  const hanging = Array.from({ length: 10 }, () => put(begun(), lines.signal))
  // Polled, because the ten uploads reach the server in their own time.
  await expect.poll(() => put('x')).toBe('TOO_MANY_AT_ONCE')
  // Lines that break make room again.
  lines.abort()
  // Aborted calls reject, which `Promise.all` would pass on.
  await Promise.allSettled(hanging)
  // Now the body is read and judged: `x` is no picture.
  await expect.poll(() => put('x')).toBe('TYPE_INVALID')
})

test('what is no request at all gets a 400', async () => {
  const post = (path: string, body: string) => cloud.request(path, { method: 'POST', body })
  // Valid JSON, but turning this ticket into a string throws, as its `toString` is no function.
  expect((await post('/api/session/sign-in', '{"ticket":{"toString":1}}')).status).toBe(400)
  expect((await post('/api/functions/works-app', '[')).status).toBe(400)
})
