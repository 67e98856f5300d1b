import { serve } from '@hono/node-server'
import { createApp } from './app.ts'
import { type Database, migrate, openDatabase } from './database.ts'
import { readSettings } from './settings.ts'
import { loadStarterData } from './starter-data.ts'

/** Starts the one process that serves the app, its cloud functions and its files. Tests hand in a port and a database. */
export async function start(given: { port?: number; database?: Database } = {}) {
  const settings = readSettings()
  const db = given.database ?? (await openDatabase(settings))
  await migrate(db)
  await loadStarterData(db)
  const app = createApp({ db, settings, now: Date.now })
  return new Promise<{ port: number; close(): Promise<void> }>((resolve, reject) => {
    const server = serve({ fetch: app.fetch, port: given.port ?? settings.port }, (info) => {
      console.log(`Voltrune is open at http://localhost:${info.port}`)
      resolve({
        port: info.port,
        async close() {
          await new Promise((done) => server.close(done))
          await db.close()
        },
      })
    })
    server.on('error', reject)
  })
}
