import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import type { start as startServer } from '#server/main.ts'
import { emptyDatabase } from '#server/testing.ts'

/** The built app with its server, on a port, a database and a data folder of its own. */
export async function startApp() {
  const dataDir = await mkdtemp(join(tmpdir(), 'voltrune-'))
  process.env.DATA_DIR = dataDir
  const main = (await import(pathToFileURL('dist/server/main.js').href)) as { start: typeof startServer }
  const server = await main.start({ port: 0, database: await emptyDatabase() })
  return {
    url: `http://localhost:${server.port}`,
    async close() {
      await server.close()
      await rm(dataDir, { recursive: true, force: true })
    },
  }
}
