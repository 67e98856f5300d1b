import { Refusal } from '#records/parse.ts'
import { randomId } from '#records/random-id.ts'
import { type Actions, Answer, signedIn } from '#server/actions.ts'
import type { Cloud } from '#server/cloud.ts'
import type { Queries } from '#server/database/database.ts'
import { endUploads } from '#server/files/removal.ts'
import { logError } from '#server/log.ts'
import { canRevoke, revokeApple } from '#server/services/apple.ts'

const HOUR = 60 * 60 * 1000
/** Time to think again. */
const COOLING_OFF_MS = 72 * HOUR

/**
 * Whatever belongs to a user and goes with them; `$1` is the user's id. A new table with rows of users gets its line
 * here, before the tables that its rows point to.
 */
export const CLEARED = [
  'update works set like_count = like_count - 1 where id in (select work_id from work_likes where user_id = $1)',
  'delete from work_likes where user_id = $1',
  'update works set fav_count = fav_count - 1 where id in (select work_id from work_favorites where user_id = $1)',
  'delete from work_favorites where user_id = $1',
  'delete from content_reports where user_id = $1',
  'delete from works where user_id = $1',
  'delete from question_favorites where user_id = $1',
  'delete from question_errors where user_id = $1',
  'delete from question_progress where user_id = $1',
  'delete from exams where user_id = $1',
  'delete from user_blocks where user_id = $1 or blocked_user_id = $1',
  'delete from phone_flows where user_id = $1 or phone_number = (select phone_number from users where id = $1)',
  endUploads('user_id = $1'),
  'delete from storage_use where user_id = $1',
]

export const deletion = {
  getAccountDeletionStatus: signedIn(async (_data, { user }) => ({
    status: user.accountStatus,
    scheduledDeletionAt: user.deletionDueAt?.getTime() ?? 0,
    canCancel: user.accountStatus === 'pending_deletion',
  })),

  requestAccountDeletion: signedIn(async (_data, call) => {
    const { user, db } = call
    if (user.isBlocked) throw new Refusal('用户已被封禁', 'LOGIN_BLOCKED')
    if (user.appleId && !canRevoke(call, user.appleAuthorisation)) {
      throw new Refusal('需要重新完成 Apple 授权后才能注销', 'APPLE_REAUTH_REQUIRED')
    }
    const dueAt = new Date(call.now() + COOLING_OFF_MS)
    const requested = await db.query(
      `update users set account_status = 'pending_deletion', deletion_due_at = $2
       where id = $1 and account_status = 'active' returning id`,
      [user.id, dueAt],
    )
    if (!requested.length) throw new Refusal('当前账户状态不能申请注销', 'ACCOUNT_DELETION_NOT_ALLOWED')
    const accountStatus = 'pending_deletion' as const
    return new Answer('注销申请已提交', { accountStatus, scheduledDeletionAt: dueAt.getTime() })
  }),

  /** One statement decides between a cancellation and the job: whichever changes the state first. */
  cancelAccountDeletion: signedIn(async (_data, { user, db }) => {
    await db.query(
      `update users set account_status = 'active', deletion_due_at = null
       where id = $1 and account_status = 'pending_deletion'`,
      [user.id],
    )
    const [now] = await db.query<{ status: string }>('select account_status as status from users where id = $1', [
      user.id,
    ])
    if (now?.status === 'deleted') throw new Refusal('账户已经注销完成，无法取消', 'ACCOUNT_DELETION_COMPLETED')
    if (now?.status === 'deleting') throw new Refusal('账户注销已经开始，无法取消', 'ACCOUNT_DELETION_IN_PROGRESS')
    // Also when nothing was left to cancel: the answer to an earlier try may have been lost on the way.
    return new Answer('账户注销已取消', { accountStatus: 'active' as const })
  }),
} satisfies Partial<Actions<'usersV2'>>

/**
 * Deletes the accounts whose time has come. Killed at any moment, the next run goes on where it ended; one that can't be
 * deleted yet doesn't keep the others.
 */
export async function deleteDueAccounts(cloud: Cloud) {
  await cloud.db.query(
    `update users set account_status = 'deleting' where account_status = 'pending_deletion' and deletion_due_at <= $1`,
    [new Date(cloud.now())],
  )
  const due = await cloud.db.query<{ id: string }>(`select id from users where account_status = 'deleting'`)
  for (const { id } of due) {
    await cloud.db
      .tx((queries) => deleteAccount(cloud, queries, id))
      .catch((error) => logError('An account could not be deleted and will be tried again', error))
  }
}

async function deleteAccount(cloud: Cloud, { query }: Queries, id: string) {
  // What another process is working on is skipped.
  const [user] = await query<{ id: string; authorisation: string | null }>(
    `select id, apple_authorisation as authorisation from users where id = $1 and account_status = 'deleting'
     for update skip locked`,
    [id],
  )
  if (!user) return
  if (user.authorisation) {
    await query('insert into apple_revocations (id, authorisation, next_try_at) values ($1, $2, $3)', [
      randomId(),
      user.authorisation,
      new Date(cloud.now()),
    ])
  }
  for (const statement of CLEARED) await query(statement, [user.id])
  // The bare row stays, so that a device that is still signed in learns what became of the account.
  await query(
    `update users set account_status = 'deleted', user_name = '', avatar = '', phone_number = null, wechat_id = null,
       apple_id = null, apple_authorisation = null, channel_code = '' where id = $1`,
    [user.id],
  )
}

/** After this many tries, about two weeks, Apple's side is taken to have ended it. */
const MAX_REVOCATION_TRIES = 14

/** Withdraws the Apple authorisations of deleted accounts. */
export async function revokeAuthorisations(cloud: Cloud) {
  const due = await cloud.db.query<{ id: string; authorisation: string; tries: number }>(
    `update apple_revocations set tries = tries + 1, next_try_at = $2
     where id in (select id from apple_revocations where next_try_at <= $1 for update skip locked)
     returning id, authorisation, tries`,
    [new Date(cloud.now()), new Date(cloud.now() + 24 * HOUR)],
  )
  for (const { id, authorisation, tries } of due) {
    const done = await revokeApple(cloud, authorisation).then(
      () => true,
      () => tries >= MAX_REVOCATION_TRIES,
    )
    if (done) await cloud.db.query('delete from apple_revocations where id = $1', [id])
  }
}
