/*
 * Runs the built server as a child process and returns its address with a way to end it. A fresh
 * temporary folder is filled first and then given to the process, whose printed output tells the
 * address.
 */
import { spawn } from 'node:child_process'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/** The built app with its server, in a process and a folder of its own, which may be filled before. */
export async function startServer(fill = async (_dataDir: string) => {}, databaseUrl = '') {
  const dataDir = await mkdtemp(join(tmpdir(), 'voltrune-'))
  await fill(dataDir)
  // Port 0 lets the system pick a free port, so the address is known only from the output.
  const run = "import('./dist/server/main.js').then(({ start }) => start({ port: 0 }))"
  const env = { ...process.env, DATA_DIR: dataDir, DATABASE_URL: databaseUrl }
  const server = spawn(process.execPath, ['-e', run], { env, stdio: ['ignore', 'pipe', 'inherit'] })
  let said = ''
  const url = await new Promise<string>((resolve, reject) => {
    server.stdout.on('data', (part) => {
      said += part
      const address = /http:\S+/.exec(said)
      if (address) resolve(address[0])
    })
    server.on('exit', () => reject(new Error('The server did not start')))
  })
  return {
    url,
    async close() {
      // Listening begins before the kill, and the folder goes only after the process has ended.
      const ended = new Promise((resolve) => server.on('exit', resolve))
      server.kill()
      await ended
      await rm(dataDir, { recursive: true, force: true })
    },
  }
}
