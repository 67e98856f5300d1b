/*
 * Runs the server as a process of its own over a data folder, kills it and starts it again to see
 * what has lasted. `startServer` gives the process and a `wait` that finds a pattern in its
 * output, which is how the address and the code from the message get here. The order matters: the
 * second server starts while the first is alive, the third only after it was killed. The
 * operator's script is tried in both states.
 */
import { execFile } from 'node:child_process'
import { once } from 'node:events'
import { type IncomingMessage, request } from 'node:http'
import { text } from 'node:stream/consumers'
import { setTimeout as wait } from 'node:timers/promises'
import { promisify } from 'node:util'
import { expect, test } from 'vitest'
import type { Reply } from '#server/testing.ts'
import { dataFolder, kill, startServer } from './server-process.ts'

const caller = (url: string) => async (type: string, data: object) => {
  const init = { method: 'POST', body: JSON.stringify({ type, data }) }
  return ((await (await fetch(`${url}/api/functions/users-app`, init)).json()) as Reply).data
}

/** Sends a call in two halves; what lies between them happens while it is under way. */
async function callSlowly(url: string, type: string, data: object, between: () => void) {
  const body = JSON.stringify({ type, data })
  // The length is counted in characters, which equals bytes only for plain ASCII, so calls must
  // keep to that.
  const headers = { 'Content-Length': body.length, Expect: '100-continue' }
  const sent = request(`${url}/api/functions/users-app`, { method: 'POST', headers })
  // Listens before anything is sent, so the reply can't be missed.
  const replied = once(sent, 'response') as Promise<[IncomingMessage]>
  sent.flushHeaders()
  // Now the server has heard of it.
  await once(sent, 'continue')
  // Nine characters end right after `{"type":"`, so the server can't make out the call yet.
  sent.write(body.slice(0, 9))
  between()
  // Leaves time for the signal to arrive while the rest of the body is still owed.
  await wait(500)
  sent.end(body.slice(9))
  return JSON.parse(await text((await replied)[0]))
}

/** What the operator's script prints when this is typed beside the server, or without one. */
const operate = async (folder: string, ...typed: string[]) => {
  // What stands later wins, so the script gets this folder whatever the environment says.
  const env = { ...process.env, DATA_DIR: folder, DATABASE_URL: '' }
  return (await promisify(execFile)('node', ['scripts/operate.mjs', ...typed], { env })).stdout
}

test('what was answered is still there after the process was killed, and a second one is kept out', async () => {
  const folder = await dataFolder()
  const first = startServer(folder)
  const call = caller(await first.wait(/open at (\S+)/))
  const { flowId } = await call('loginBySmsSendCode', { phoneNumber: '13800000001' })
  const verificationCode = await first.wait(/SMS to 13800000001: (\d{6})/)
  const { sessionToken } = await call('loginBySms', { flowId, verificationCode })

  const second = startServer(folder)
  await second.wait(/(Another process uses the data folder)/)

  // What is refused inside a transaction leaves the database free for others.
  const report = { contentType: 'wiring', reasonCode: 'spam', reportContent: 'x', contactInfo: 'x' }
  expect(await call('reportContent', { sessionToken, contentId: 'none', ...report })).toMatchObject({
    reasonCode: 'WORK_NOT_FOUND',
  })
  expect(await operate(folder, 'channel', 'demo', '13800000001')).toContain('belongs to "demo"')
  expect((await call('getUserInfo', { sessionToken })).channel_code).toBe('demo')

  // Each change is answered before the next is sent, so the twentieth is the last one promised
  // when the process is killed.
  for (let n = 1; n <= 20; n++) await call('updateUserBaseInfo', { sessionToken, userName: `Name ${n}` })
  await kill(first.server)
  expect(await operate(folder, 'channel', 'none', '13800000001')).toContain('belongs to no school')
  const third = startServer(folder)
  const url = await third.wait(/open at (\S+)/)
  // Listens before the signal is sent. The result is the exit code and the signal: 0 and null mean
  // that the process ended by itself.
  const ended = once(third.server, 'exit')
  // Told to end, it answers those who have asked.
  const info = await callSlowly(url, 'getUserInfo', { sessionToken }, () => third.server.kill('SIGTERM'))
  expect(info.data).toMatchObject({ userName: 'Name 20', channel_code: '' })
  expect(await ended).toEqual([0, null])
})
