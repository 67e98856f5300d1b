import { createHash, randomUUID } from 'node:crypto'
import { mkdir, readFile, rename, writeFile } from 'node:fs/promises'
import { type Database, migrate } from './database.ts'
import { createEmbedded } from './embedded.ts'
import { MIGRATIONS } from './migrations.ts'
import { openPostgres } from './postgres.ts'

/** A new database with all tables and no rows; on the server that DATABASE_URL names, if it is set. */
export async function emptyDatabase(): Promise<Database> {
  const url = process.env.DATABASE_URL
  return url ? emptySchema(url) : createEmbedded({ loadDataDir: await emptyDump() })
}

/** Creating a database takes seconds, opening a copy a fraction of one: so it is made once for all test runs. */
export async function emptyDump(): Promise<Blob> {
  const version = createHash('sha256').update(JSON.stringify(MIGRATIONS)).digest('hex').slice(0, 12)
  const file = `build/empty-database-${version}.tar.gz`
  const kept = await readFile(file).catch(() => undefined)
  if (kept) return new Blob([kept], { type: 'application/x-gzip' })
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
  const admin = openPostgres(url)
  await admin.query(`create schema ${schema}`)
  const own = new URL(url)
  own.searchParams.set('options', `-c search_path=${schema}`)
  const db = openPostgres(own.href)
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

/** Before any test runs, so that they don't all make it at the same moment. */
export default async () => {
  await emptyDump()
}
