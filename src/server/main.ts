import type { Server } from 'node:http'
import { serve } from '@hono/node-server'
import { missingOperatorSettings } from '#content/legal/operator.ts'
import { createApp } from './app.ts'
import { CannotStart, codeOf } from './cannot-start.ts'
import type { Cloud } from './cloud.ts'
import { type Database, migrate } from './database/database.ts'
import { loadStarterData } from './database/starter-data.ts'
import { openFileStore } from './files/open-store.ts'
import { startJobs } from './jobs.ts'
import { log, logError, logFault } from './log.ts'
import { letOperatorIn } from './operator/door.ts'
import { readReleases } from './releases.ts'
import { smsSender } from './services/sms.ts'
import { readSettings, type Settings } from './settings.ts'
import { startTexts } from './texts/texts.ts'

/** Brings tables and contents up to date. */
async function prepare(db: Database): Promise<Database> {
  await migrate(db)
  await loadStarterData(db)
  return db
}

/** Only the one that is used is loaded. */
async function open({ databaseUrl, dataDir }: Settings): Promise<Database> {
  if (!databaseUrl) {
    const { openEmbedded } = await import('./database/open-embedded.ts')
    return letOperatorIn(await prepare(await openEmbedded(dataDir)), dataDir)
  }
  const { openPatiently, openPostgres } = await import('./database/postgres.ts')
  const patient = await openPatiently(databaseUrl)
  await prepare(patient)
  await patient.close()
  return openPostgres(databaseUrl)
}

interface Place {
  port?: number
  appFolder?: string
}

/** Starts the one process that serves the app, its cloud functions and its files. Tests replace parts of the cloud. */
export async function start({ port, appFolder, ...replaced }: Partial<Cloud> & Place = {}) {
  const settings = replaced.settings ?? readSettings()
  const db = replaced.db ? await prepare(replaced.db) : await open(settings)
  const missing = process.env.NODE_ENV === 'production' ? missingOperatorSettings(process.env) : []
  if (missing.length > 0) logFault(`The legal pages don't say who runs the service: set ${missing.join(', ')}.`)
  for (const fault of (await readReleases(settings.releasesFile)).faults) logFault(fault)
  const files = replaced.files ?? (await openFileStore(settings))
  const texts = startTexts()
  const cloud: Cloud = {
    settings,
    db,
    texts,
    files,
    now: Date.now,
    fetch,
    sendCode: smsSender(settings, fetch),
    ...replaced,
  }
  const app = createApp(cloud, appFolder)
  const stopJobs = startJobs(cloud)
  const end = async () => {
    await Promise.all([stopJobs(), texts.close()])
    await db.close()
  }
  const wanted = port ?? settings.port
  return new Promise<{ port: number; close(): Promise<void> }>((resolve, reject) => {
    const server = serve({ fetch: app.fetch, port: wanted }, (info) => {
      server.off('error', fail).on('error', (error) => logError('The server goes on after an error', error))
      log(`Voltrune is open at http://localhost:${info.port}`)
      resolve({
        port: info.port,
        async close() {
          await letFinish(server as Server)
          await end()
        },
      })
    })
    const fail = async (error: Error) => {
      await end()
      const taken = codeOf(error) === 'EADDRINUSE' ? 'is taken' : `can't be used (${codeOf(error)})`
      reject(new CannotStart(`Port ${wanted} ${taken}. Set PORT to another one.`))
    }
    server.on('error', fail)
  })
}

const LAST_REQUESTS_MS = 10_000

/** Takes no more requests, and ends when those under way are answered, or after a while. */
async function letFinish(server: Server) {
  const closed = new Promise((done) => server.close(done))
  // Browsers keep their connections for the next request.
  const idle = setInterval(() => server.closeIdleConnections(), 100)
  const late = setTimeout(() => server.closeAllConnections(), LAST_REQUESTS_MS)
  await closed
  clearInterval(idle)
  clearTimeout(late)
}

/** The same for the command line: what stands in the way is said in a sentence, and whoever ends it lets others finish. */
export async function run(place: Place = {}) {
  try {
    const { close } = await start(place)
    for (const signal of ['SIGTERM', 'SIGINT'] as const) {
      // Asked twice, it ends at once.
      process.once(signal, () => close().then(() => process.exit(0), fail))
    }
  } catch (error) {
    fail(error)
  }
}

function fail(error: unknown) {
  if (error instanceof CannotStart) logFault(error.message)
  else logError('The server had to stop', error)
  process.exit(1)
}
