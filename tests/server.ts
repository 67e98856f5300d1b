import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { emptyDatabase } from '#server/database/empty-database.ts'
import type { start as startServer } from '#server/main.ts'
import { readSettings } from '#server/settings.ts'

/**
 * The built app with its server, on a port, a database and a data folder of its own.
 * `codes` holds the last verification code that each phone number was sent.
 */
export async function startApp() {
  const dataDir = await mkdtemp(join(tmpdir(), 'voltrune-'))
  const main = (await import(pathToFileURL('dist/server/main.js').href)) as { start: typeof startServer }
  const codes = new Map<string, string>()
  const server = await main.start({
    port: 0,
    settings: { ...readSettings({}), dataDir },
    db: await emptyDatabase(),
    async sendCode(phoneNumber, code) {
      codes.set(phoneNumber, code)
      return undefined
    },
  })
  return {
    url: `http://localhost:${server.port}`,
    codes,
    async close() {
      await server.close()
      await rm(dataDir, { recursive: true, force: true })
    },
  }
}
