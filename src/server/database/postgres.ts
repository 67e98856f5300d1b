import pg from 'pg'
import { CannotStart, codeOf } from '#server/cannot-start.ts'
import { logFault } from '#server/log.ts'
import { type Database, PARSERS } from './database.ts'

const lost = (error: Error) => logFault(`Database connection lost: ${error.message}`)

/** Nobody waits longer for a connection, nor for a statement. */
const PATIENCE_MS = 8000

/** `patience` is how long a statement may take, in ms; 0 for whatever it takes. */
export function openPostgres(url: string, patience = PATIENCE_MS): Database {
  const getTypeParser = ((oid: number, format?: 'text') =>
    PARSERS[oid] ?? pg.types.getTypeParser(oid, format)) as typeof pg.types.getTypeParser
  const pool = new pg.Pool({
    connectionString: url,
    types: { getTypeParser },
    connectionTimeoutMillis: PATIENCE_MS,
    // The server ends it; one that doesn't answer at all is given up a little later.
    statement_timeout: patience,
    query_timeout: patience && patience + 500,
  })
  // A connection that breaks while idle is replaced by the next query.
  pool.on('error', lost)
  return {
    query: async <T>(sql: string, params?: unknown[]) => (await pool.query(sql, params)).rows as T[],
    async tx(work) {
      const client = await pool.connect()
      // While it is ours nobody else listens, and an error that nobody hears ends the process. The query fails anyway.
      client.on('error', lost)
      const release = (broken?: boolean) => {
        client.off('error', lost)
        client.release(broken)
      }
      try {
        await client.query('begin')
        const result = await work({
          query: async <T>(sql: string, params?: unknown[]) => (await client.query(sql, params)).rows as T[],
        })
        await client.query('commit')
        release()
        return result
      } catch (error) {
        // Whoever asked needn't wait for it: a server that hangs would keep them twice as long.
        client.query('rollback').then(
          () => release(),
          () => release(true),
        )
        throw error
      }
    },
    // A server does both by itself.
    settle: async () => {},
    tidy: async () => {},
    close: () => pool.end(),
  }
}

/** For work that takes its time, like a change of large tables; says in a sentence when nobody answers. */
export async function openPatiently(url: string): Promise<Database> {
  const db = openPostgres(url, 0)
  await db.query('select 1').catch((error) => {
    throw new CannotStart(`The database that DATABASE_URL names can't be opened: ${error.message || codeOf(error)}.`)
  })
  return db
}
