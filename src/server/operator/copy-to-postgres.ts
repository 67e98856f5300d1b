import { CannotStart } from '#server/cannot-start.ts'
import { openPatiently } from '#server/database/postgres.ts'
import { readSettings } from '#server/settings.ts'
import type { Told } from './commands.ts'
import { copyDatabase } from './copy-database.ts'
import { openStopped } from './stopped-database.ts'

/** From the embedded database in DATA_DIR, which stays as it is, to the one that DATABASE_URL names. */
export default async function copyToPostgres(): Promise<Told> {
  const { databaseUrl, dataDir } = readSettings()
  if (!databaseUrl) throw new CannotStart('Set DATABASE_URL to an empty PostgreSQL database.')
  const to = await openPatiently(databaseUrl)
  try {
    const from = await openStopped(dataDir)
    const counts = await copyDatabase(from, to).finally(from.close)
    return {
      done: [
        ...Object.entries(counts).map(([table, rows]) => `${table}: ${rows}`),
        `All rows have arrived. Start the server with this DATABASE_URL; uploaded pictures stay in ${dataDir}.`,
      ],
      refused: [],
    }
  } finally {
    await to.close()
  }
}
