import type { ChangeLogEntry } from '#records/change-log.ts'
import { parsePage } from '#records/paging.ts'
import type { Actions } from '#server/actions.ts'

export const changeLog: Actions<'changeLog'> = {
  async list(data, { db }) {
    const { pageSize, pageNumber } = parsePage(data)
    const [count] = await db.query<{ total: number }>('select count(*) as total from change_log')
    const records = await db.query<ChangeLogEntry>(
      `select id as "_id", title, content, change_time as "changeTime" from change_log
       order by change_time desc, id limit $1 offset $2`,
      [pageSize, (pageNumber - 1) * pageSize],
    )
    return { total: count?.total ?? 0, records }
  },
}
