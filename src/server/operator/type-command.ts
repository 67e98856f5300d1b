import { requireTables } from '#server/database/database.ts'
import { openPatiently } from '#server/database/postgres.ts'
import { readSettings } from '#server/settings.ts'
import { operate, type Told, USAGE } from './commands.ts'
import { askServer } from './door.ts'
import { openStopped } from './stopped-database.ts'

/** Carries out a command on the database that the settings name, whether its server runs or not. */
export default async function typeCommand(typed: string[]): Promise<Told> {
  if (!typed.length) return { done: [USAGE], refused: [] }
  const { databaseUrl, dataDir } = readSettings()
  const told = databaseUrl ? undefined : await askServer(dataDir, typed)
  if (told) return told
  const db = databaseUrl ? await openPatiently(databaseUrl) : await openStopped(dataDir)
  try {
    await requireTables(db)
    return await operate(db, typed)
  } finally {
    await db.close()
  }
}
