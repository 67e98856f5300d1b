import { stat } from 'node:fs/promises'
import { join } from 'node:path'
import { CannotStart } from '#server/cannot-start.ts'
import type { Database } from '#server/database/database.ts'
import { createEmbedded } from '#server/database/embedded.ts'
import { lockFolder } from '#server/database/folder-lock.ts'
import { cannotWriteTo } from '#server/files/data-folder.ts'

/** The embedded database of a server that doesn't run, and can't start meanwhile. */
export async function openStopped(dataDir: string): Promise<Database> {
  const folder = join(dataDir, 'database')
  if (!(await stat(folder).catch(() => undefined))) {
    throw new CannotStart(`There is no database in ${dataDir}. Set DATA_DIR as the server has it.`)
  }
  const unlock = await lockFolder(dataDir).catch(cannotWriteTo(dataDir))
  const db = await createEmbedded({ dataDir: folder })
  return {
    ...db,
    async close() {
      await db.close()
      await unlock()
    },
  }
}
