import { randomId } from '#records/random-id.ts'
import type { UserRecord } from '#records/user.ts'
import type { Queries } from '#server/database/database.ts'

/** A user as the cloud knows them. */
export interface User {
  id: string
  userName: string
  avatar: string
  phoneNumber: string | null
  weChatId: string | null
  appleId: string | null
  appleAuthorisation: string | null
  accountStatus: 'active' | 'pending_deletion' | 'deleting' | 'deleted'
  deletionDueAt: Date | null
  isBlocked: boolean
  channelCode: string
}

export const USER_COLUMNS = `users.id, users.user_name as "userName", users.avatar, users.phone_number as "phoneNumber",
  users.wechat_id as "weChatId", users.apple_id as "appleId", users.apple_authorisation as "appleAuthorisation",
  users.account_status as "accountStatus", users.deletion_due_at as "deletionDueAt", users.is_blocked as "isBlocked",
  users.channel_code as "channelCode"`

/** What the app may know about its own user; no secrets among it. */
export const toRecord = (user: User): UserRecord => ({
  _id: user.id,
  userName: user.userName,
  avatar: user.avatar,
  phoneNumber: user.phoneNumber ?? '',
  accountStatus: user.accountStatus,
  isBlock: user.isBlocked ? 1 : 0,
  channel_code: user.channelCode,
})

/** How people prove who they are; each is the only key to its account. */
export type Identity = { column: 'phone_number' | 'wechat_id' | 'apple_id'; value: string }

export const usersWith = ({ query }: Queries, { column, value }: Identity) =>
  query<User>(`select ${USER_COLUMNS} from users where ${column} = $1 order by created_at, id`, [value])

/** Whoever opens an account for an identity, or gives it to one, holds its lock: nobody else does so meanwhile. */
export const lockIdentity = ({ query }: Queries, { column, value }: Identity) =>
  query('select pg_advisory_xact_lock(hashtext($1))', [`${column} ${value}`])

export async function createUser({ query }: Queries, { column, value }: Identity, now: number, userName = '') {
  const id = randomId(24)
  const name = userName || `用户${id.slice(0, 6)}`
  const [user] = await query<User>(
    `insert into users (id, user_name, ${column}, created_at) values ($1, $2, $3, $4) returning ${USER_COLUMNS}`,
    [id, name, value, new Date(now)],
  )
  return user!
}
