import type { Cloud } from '#server/cloud.ts'

/**
 * Ends uploads: from now on they are nobody's, so that no work can name them. Their files go later, outside of any
 * transaction, since a slow store would keep everybody waiting.
 */
export const endUploads = (which: string) =>
  `update uploads set user_id = null, ticket_expires_at = null, unused_since = now() where ${which}`

const AT_ONCE = 100

/** Removes the files of ended uploads. One whose process ends, or that the store refuses, is tried again in the next run. */
export async function removeFiles({ db, files }: Cloud) {
  for (;;) {
    const ended = await db.query<{ path: string }>(
      'select path from uploads where user_id is null and unused_since is not null order by unused_since limit $1',
      [AT_ONCE],
    )
    if (!ended.length) return
    const tries = await Promise.allSettled(ended.map(({ path }) => files.remove(path)))
    const endedAs = (status: string) =>
      ended.filter((_, index) => tries[index]!.status === status).map(({ path }) => path)
    const removed = endedAs('fulfilled')
    // Copies of works by others may still name a picture: nobody may put another one there.
    await db.query(`delete from uploads where path = any($1) and (stored_at is null or path like '%-thumb/%')`, [
      removed,
    ])
    await db.query('update uploads set unused_since = null where path = any($1)', [removed])
    // They go to the end of the queue, so that what the store always refuses keeps no others waiting.
    await db.query('update uploads set unused_since = now() where path = any($1)', [endedAs('rejected')])
    const failed = tries.find((attempt) => attempt.status === 'rejected')
    if (failed) throw failed.reason
  }
}
