import { createHash, randomUUID } from 'node:crypto'
import { mkdir, readFile, rename, writeFile } from 'node:fs/promises'
import { createApp } from './app.ts'
import { createEmbedded, type Database, migrate, openPostgres } from './database.ts'
import { MIGRATIONS } from './migrations.ts'
import { readSettings } from './settings.ts'

/** A new database with all tables and no rows; on the server that DATABASE_URL names, if it is set. */
export async function emptyDatabase(): Promise<Database> {
  const url = process.env.DATABASE_URL
  return url ? emptySchema(url) : createEmbedded({ loadDataDir: await emptyDump() })
}

/** Creating a database takes seconds, opening a copy a fraction of one: so it is made once for all test runs. */
async function emptyDump(): Promise<Blob> {
  const version = createHash('sha256').update(JSON.stringify(MIGRATIONS)).digest('hex').slice(0, 12)
  const file = `build/empty-database-${version}.tar`
  const kept = await readFile(file).catch(() => undefined)
  if (kept) return new Blob([kept])
  const db = await createEmbedded({})
  await migrate(db)
  const dump = await db.dump()
  await db.close()
  await mkdir('build', { recursive: true })
  const unfinished = `${file}.${process.pid}`
  await writeFile(unfinished, Buffer.from(await dump.arrayBuffer()))
  await rename(unfinished, file)
  return dump
}

async function emptySchema(url: string): Promise<Database> {
  const schema = `test_${randomUUID().replaceAll('-', '')}`
  const admin = await openPostgres(url)
  await admin.query(`create schema ${schema}`)
  const own = new URL(url)
  own.searchParams.set('options', `-c search_path=${schema}`)
  const db = await openPostgres(own.href)
  await migrate(db)
  return {
    ...db,
    async close() {
      await db.close()
      await admin.query(`drop schema ${schema} cascade`)
      await admin.close()
    },
  }
}

/** The cloud without a port, on an empty database. `call` plays the app. */
export async function testCloud() {
  const db = await emptyDatabase()
  const app = createApp({ db, settings: readSettings({}), now: Date.now })
  return {
    db,
    request: (path: string, init?: RequestInit) => Promise.resolve(app.request(path, init)),
    async call(name: string, type: string, data: object = {}) {
      const body = JSON.stringify({ type, data, weRunData: {} })
      const reply = await app.request(`/api/functions/${name}`, { method: 'POST', body })
      return (await reply.json()) as { success: number; message: string; data: Record<string, unknown> }
    },
    close: () => db.close(),
  }
}
