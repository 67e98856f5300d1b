import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { lockFolder } from './folder-lock.ts'
import { MIGRATIONS } from './migrations.ts'

type Row = Record<string, unknown>

/** Runs one statement; values go in as `$1`, `$2`, never into the text. */
export interface Queries {
  query<T = Row>(sql: string, params?: unknown[]): Promise<T[]>
}

export interface Database extends Queries {
  /** All or nothing: an error inside undoes what `work` wrote. */
  tx<T>(work: (queries: Queries) => Promise<T>): Promise<T>
  close(): Promise<void>
}

/** Counts arrive as numbers and days as texts, from both databases. */
const INT8 = 20
const DATE = 1082
const PARSERS: Record<number, (text: string) => unknown> = { [INT8]: Number, [DATE]: (text) => text }

/** The embedded database, in a folder that no other process uses. */
async function openEmbedded(folder: string): Promise<Database> {
  await mkdir(folder, { recursive: true })
  const unlock = await lockFolder(folder)
  const db = await createEmbedded({ dataDir: join(folder, 'database') })
  return { ...db, close: () => db.close().finally(unlock) }
}

/** Without `dataDir` it lives in memory; `loadDataDir` fills a new one from a dump. */
export async function createEmbedded(options: { dataDir?: string; loadDataDir?: Blob }) {
  const { PGlite } = await import('@electric-sql/pglite')
  const pglite = await PGlite.create({ ...options, parsers: PARSERS })
  const queries = (on: Pick<typeof pglite, 'query'>): Queries => ({
    query: async <T>(sql: string, params?: unknown[]) => (await on.query<T>(sql, params)).rows,
  })
  return {
    ...queries(pglite),
    tx: <T>(work: (queries: Queries) => Promise<T>) => pglite.transaction((tx) => work(queries(tx))),
    close: () => pglite.close(),
    dump: () => pglite.dumpDataDir('gzip'),
  }
}

export async function openPostgres(url: string): Promise<Database> {
  const { Pool, types } = (await import('pg')).default
  const getTypeParser = ((oid: number, format?: 'text') =>
    PARSERS[oid] ?? types.getTypeParser(oid, format)) as typeof types.getTypeParser
  const pool = new Pool({ connectionString: url, types: { getTypeParser } })
  // A connection that breaks while idle is replaced by the next query.
  pool.on('error', (error) => console.error('Database connection lost:', error.message))
  return {
    query: async <T>(sql: string, params?: unknown[]) => (await pool.query(sql, params)).rows as T[],
    async tx(work) {
      const client = await pool.connect()
      try {
        await client.query('begin')
        const result = await work({
          query: async <T>(sql: string, params?: unknown[]) => (await client.query(sql, params)).rows as T[],
        })
        await client.query('commit')
        client.release()
        return result
      } catch (error) {
        const broken = await client.query('rollback').then(
          () => false,
          () => true,
        )
        client.release(broken)
        throw error
      }
    },
    close: () => pool.end(),
  }
}

export const openDatabase = ({ databaseUrl, dataDir }: { databaseUrl: string; dataDir: string }) =>
  databaseUrl ? openPostgres(databaseUrl) : openEmbedded(dataDir)

/** Any number; only the processes of this system ask for it. */
const MIGRATION_LOCK = 7420251

/** Brings the tables up to date. Several processes may start at once: one does it, the others wait. */
export const migrate = (db: Database) =>
  db.tx(async ({ query }) => {
    await query('select pg_advisory_xact_lock($1)', [MIGRATION_LOCK])
    await query(
      'create table if not exists migrations (name text primary key, applied_at timestamptz not null default now())',
    )
    const applied = new Set((await query<{ name: string }>('select name from migrations')).map(({ name }) => name))
    for (const { name, sql } of MIGRATIONS) {
      if (applied.has(name)) continue
      for (const statement of sql) await query(statement)
      await query('insert into migrations (name) values ($1)', [name])
    }
  })
