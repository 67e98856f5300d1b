import { type ChildProcess, spawn } from 'node:child_process'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { createEmbedded } from '#server/database/embedded.ts'
import { emptyDump } from '#server/database/empty-database.ts'
import type { Reply } from '#server/testing.ts'

let folder: string
const running: ChildProcess[] = []
afterAll(async () => {
  for (const server of running) server.kill('SIGKILL')
  await rm(folder, { recursive: true, force: true })
})

/** The server as `npm start` runs it, and what it prints. */
async function startServer() {
  const env = { ...process.env, DATA_DIR: folder, PORT: '0', DATABASE_URL: '', NODE_ENV: '' }
  const server = spawn('node', ['-e', `import('./dist/server/main.js').then(({ start }) => start())`], { env })
  running.push(server)
  let printed = ''
  for (const stream of [server.stdout, server.stderr])
    stream.on('data', (part) => {
      printed += part
    })
  const wait = async (text: RegExp) => {
    await expect.poll(() => printed, { timeout: 30_000, interval: 20 }).toMatch(text)
    return printed.match(text)![1]!
  }
  return { server, wait }
}

const caller = (url: string) => async (type: string, data: object) => {
  const init = { method: 'POST', body: JSON.stringify({ type, data }) }
  return ((await (await fetch(`${url}/api/functions/users-app`, init)).json()) as Reply).data
}

test('what was answered is still there after the process was killed, and a second one is kept out', async () => {
  folder = await mkdtemp(join(tmpdir(), 'voltrune-'))
  // Spares the seconds that a new database takes.
  await (await createEmbedded({ dataDir: join(folder, 'database'), loadDataDir: await emptyDump() })).close()

  const first = await startServer()
  const call = caller(await first.wait(/open at (\S+)/))
  const { flowId } = await call('loginBySmsSendCode', { phoneNumber: '13800000001' })
  const verificationCode = await first.wait(/SMS to 13800000001: (\d{6})/)
  const { sessionToken } = await call('loginBySms', { flowId, verificationCode })

  const second = await startServer()
  await second.wait(/(Another process uses the data folder)/)

  const killed = new Promise((done) => first.server.on('exit', done))
  for (let n = 1; n <= 20; n++) await call('updateUserBaseInfo', { sessionToken, userName: `Name ${n}` })
  first.server.kill('SIGKILL')
  await killed
  const third = await startServer()
  const info = await caller(await third.wait(/open at (\S+)/))('getUserInfo', { sessionToken })
  expect(info.userName).toBe('Name 20')
})
