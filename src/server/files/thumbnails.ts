import type { Cloud } from '#server/cloud.ts'
import type { Queries } from '#server/database/database.ts'
import { endUploads } from './removal.ts'

const DAY = 24 * 60 * 60 * 1000

/** After a change of a user's works: notes which of their thumbnails a work names, and since when none does. */
export const noteThumbnails = ({ query }: Queries, userId: string, now: number) =>
  query(
    `update uploads set unused_since = case when unused_since is null then $2::timestamptz end
     where user_id = $1 and path like '%-thumb/%' and stored_at is not null
       and (unused_since is null) <> (path in (select unnest(array[image_url, card_url]) from works where user_id = $1))`,
    [userId, new Date(now)],
  )

const KEPT_MS = 30 * DAY

/** Deleted works go for good, and their thumbnails with them. Pictures inside them stay: copies show them too. */
export async function clearWorks({ db, now }: Cloud) {
  await db.tx(async ({ query }) => {
    const gone = await query<{ pictures: string[] }>(
      'delete from works where deleted_at <= $1 returning array[image_url, card_url] as pictures',
      [new Date(now() - KEPT_MS)],
    )
    await query('update uploads set unused_since = $2 where path = any($1)', [
      gone.flatMap(({ pictures }) => pictures),
      new Date(now() - DAY),
    ])
  })
}

/** Every save brings a new thumbnail. The old one stays for a day, for those who still see it in a list. */
export const clearThumbnails = ({ db, now }: Cloud) =>
  db.query(
    endUploads(
      'path in (select path from uploads where unused_since <= $1 and user_id is not null for update skip locked)',
    ),
    [new Date(now() - DAY)],
  )
