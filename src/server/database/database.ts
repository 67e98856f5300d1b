import { CannotStart } from '#server/cannot-start.ts'
import { MIGRATIONS } from './migrations.ts'

type Row = Record<string, unknown>

/** Runs one statement; values go in as `$1`, `$2`, never into the text. */
export interface Queries {
  query<T = Row>(sql: string, params?: unknown[]): Promise<T[]>
}

export interface Database extends Queries {
  /** All or nothing: an error inside undoes what `work` wrote. */
  tx<T>(work: (queries: Queries) => Promise<T>): Promise<T>
  /** Resolves when all that has been written so far would outlast a power cut; nobody is told of it before. */
  settle(): Promise<void>
  /** Frees what deleted and replaced rows took up. Now and then somebody has to ask for it. */
  tidy(): Promise<void>
  close(): Promise<void>
}

/** Counts arrive as numbers and days as texts, from both databases. */
const INT8 = 20
const DATE = 1082
export const PARSERS: Record<number, (text: string) => unknown> = { [INT8]: Number, [DATE]: (text) => text }

/** Any number; only the processes of this system ask for it. */
const MIGRATION_LOCK = 7420251

/** Brings the tables up to date. Several processes may start at once: one does it, the others wait. */
export const migrate = (db: Database) => db.tx(makeTables)

export async function makeTables({ query }: Queries) {
  await query('select pg_advisory_xact_lock($1)', [MIGRATION_LOCK])
  await query(
    'create table if not exists migrations (name text primary key, applied_at timestamptz not null default now())',
  )
  const applied = await appliedTo({ query })
  const newer = [...applied].find((name) => !MIGRATIONS.some((known) => known.name === name))
  if (newer) {
    throw new CannotStart(
      `A newer version of the server has changed the database (${newer}). Start that version, or one that came later.`,
    )
  }
  for (const { name, sql } of MIGRATIONS) {
    if (applied.has(name)) continue
    for (const statement of sql) await query(statement)
    await query('insert into migrations (name) values ($1)', [name])
  }
}

const appliedTo = async ({ query }: Queries) =>
  new Set((await query<{ name: string }>('select name from migrations')).map(({ name }) => name))

/** For whoever comes beside the server and leaves the tables to it. */
export async function requireTables({ query }: Queries) {
  const [found] = await query<{ isMade: boolean }>(`select to_regclass('migrations') is not null as "isMade"`)
  const applied = found!.isMade ? await appliedTo({ query }) : new Set()
  if (applied.size === MIGRATIONS.length && MIGRATIONS.every(({ name }) => applied.has(name))) return
  throw new CannotStart(
    "The database doesn't have the tables of this version. Start the server with it once, then try again.",
  )
}
