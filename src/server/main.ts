import { serve } from '@hono/node-server'
import { createApp } from './app.ts'
import type { Cloud } from './cloud.ts'
import { migrate } from './database/database.ts'
import { openEmbedded } from './database/embedded.ts'
import { openPostgres } from './database/postgres.ts'
import { loadStarterData } from './database/starter-data.ts'
import { startJobs } from './jobs.ts'
import { smsSender } from './services/sms.ts'
import { readSettings, type Settings } from './settings.ts'

const open = ({ databaseUrl, dataDir }: Settings) => (databaseUrl ? openPostgres(databaseUrl) : openEmbedded(dataDir))

interface Place {
  port?: number
  appFolder?: string
}

/** Starts the one process that serves the app, its cloud functions and its files. Tests replace parts of the cloud. */
export async function start({ port, appFolder, ...replaced }: Partial<Cloud> & Place = {}) {
  const settings = replaced.settings ?? readSettings()
  const db = replaced.db ?? (await open(settings))
  await migrate(db)
  await loadStarterData(db)
  const cloud: Cloud = { settings, db, now: Date.now, fetch, sendCode: smsSender(settings, fetch), ...replaced }
  const app = createApp(cloud, appFolder)
  const stopJobs = startJobs(cloud)
  return new Promise<{ port: number; close(): Promise<void> }>((resolve, reject) => {
    const server = serve({ fetch: app.fetch, port: port ?? settings.port }, (info) => {
      console.log(`Voltrune is open at http://localhost:${info.port}`)
      resolve({
        port: info.port,
        async close() {
          await new Promise((done) => server.close(done))
          await stopJobs()
          await db.close()
        },
      })
    })
    server.on('error', reject)
  })
}
