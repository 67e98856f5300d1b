import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import type { Cloud } from '#server/cloud.ts'
import { emptyDatabase } from '#server/database/empty-database.ts'
import type { start as startServer } from '#server/main.ts'
import { readSettings, type Settings } from '#server/settings.ts'

/**
 * The built app with its server, on a port, a database and a data folder of its own.
 * `codes` holds the last verification code that each phone number was sent; `pass` lets time go by for the server; `db` is
 * what it stores.
 * Services that stand in for others' come with the settings to reach them.
 */
export async function startApp(
  services: Pick<Cloud, 'fetch'> & { settings?: Partial<Settings> } = { fetch },
  appFolder?: string,
) {
  const dataDir = await mkdtemp(join(tmpdir(), 'voltrune-'))
  const main = (await import(/* @vite-ignore */ pathToFileURL('dist/server/main.js').href)) as {
    start: typeof startServer
  }
  const codes = new Map<string, string>()
  let passed = 0
  const db = await emptyDatabase()
  const server = await main.start({
    port: 0,
    appFolder,
    settings: { ...readSettings({}), ...services.settings, dataDir },
    fetch: services.fetch,
    now: () => Date.now() + passed,
    db,
    async sendCode(phoneNumber, code) {
      codes.set(phoneNumber, code)
      return undefined
    },
  })
  return {
    url: `http://localhost:${server.port}`,
    codes,
    db,
    pass(ms: number) {
      passed += ms
    },
    async close() {
      await server.close()
      await rm(dataDir, { recursive: true, force: true })
    },
  }
}

export type RunningApp = Awaited<ReturnType<typeof startApp>>
