import pg from 'pg'
import { type Database, PARSERS } from './database.ts'

const lost = (error: Error) => console.error('Database connection lost:', error.message)

export function openPostgres(url: string): Database {
  const getTypeParser = ((oid: number, format?: 'text') =>
    PARSERS[oid] ?? pg.types.getTypeParser(oid, format)) as typeof pg.types.getTypeParser
  const pool = new pg.Pool({ connectionString: url, types: { getTypeParser } })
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
        const broken = await client.query('rollback').then(
          () => false,
          () => true,
        )
        release(broken)
        throw error
      }
    },
    // A server does both by itself.
    settle: async () => {},
    tidy: async () => {},
    close: () => pool.end(),
  }
}
