import { type ChildProcess, spawn } from 'node:child_process'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, vi } from 'vitest'
import { createEmbedded } from '#server/database/embedded.ts'
import { emptyDump } from '#server/database/empty-database.ts'

const running: ChildProcess[] = []
const folders: string[] = []
afterAll(async () => {
  await Promise.all(running.map(kill))
  for (const folder of folders) await rm(folder, { recursive: true, force: true })
})

/** As a power cut ends it. */
export async function kill(server: ChildProcess) {
  if (server.exitCode !== null || server.signalCode) return
  const ended = new Promise((done) => server.on('exit', done))
  server.kill('SIGKILL')
  await ended
}

/** Where a server keeps all that it stores, with a database that needn't be made first: that takes seconds. */
export async function dataFolder(): Promise<string> {
  const folder = await mkdtemp(join(tmpdir(), 'voltrune-'))
  folders.push(folder)
  await (await createEmbedded({ dataDir: join(folder, 'database'), loadDataDir: await emptyDump() })).close()
  return folder
}

/** The server as `npm start` runs it, and what it prints. */
export function startServer(folder: string, port = '0') {
  const env = { ...process.env, DATA_DIR: folder, PORT: port, DATABASE_URL: '', NODE_ENV: '' }
  const server = spawn('node', ['-e', `import('./dist/server/main.js').then(({ run }) => run())`], { env })
  running.push(server)
  let printed = ''
  for (const stream of [server.stdout, server.stderr])
    stream.on('data', (part) => {
      printed += part
    })
  const wait = async (text: RegExp) => {
    await vi.waitFor(() => expect(printed).toMatch(text), { timeout: 120_000, interval: 20 })
    return printed.match(text)![1]!
  }
  /** The codes that phones were sent, as `startApp` has them. */
  const codes = { get: (phoneNumber: string) => printed.match(new RegExp(`SMS to ${phoneNumber}: (\\d{6})`))?.[1] }
  return { server, wait, codes }
}
