import { CHANGE_LOG } from '#content/change-log.ts'
import type { Database } from './database.ts'

/** Loads what every installation begins with. What is there already stays as it is, so later edits are kept. */
export const loadStarterData = (db: Database) =>
  db.tx(async ({ query }) => {
    for (const { id, title, content, changeTime } of CHANGE_LOG) {
      await query(
        'insert into change_log (id, title, content, change_time) values ($1, $2, $3, $4) on conflict (id) do nothing',
        [id, title, content, changeTime],
      )
    }
  })
