/**
 * Who is calling. A sign-in gives the app two things: a session token, which goes with every function call, and a
 * ticket, which the app's cloud client trades once for a session of its own:
 *
 *   POST /api/session/sign-in   {ticket}                         → data {session}
 *   POST /api/session/refresh   Authorization: Bearer <session>  → data {session}
 *   POST /api/session/sign-out  Authorization: Bearer <session>  → data {signedOut: true}
 *
 * Both end together. A user has one session: signing in on another device replaces it. A replaced session can still be
 * refreshed, so that the next function call tells its device what happened.
 */
import { type Input, Refusal } from '#records/parse.ts'
import type { Call, Cloud } from '#server/cloud.ts'
import type { Queries } from '#server/database/database.ts'
import { hash, newToken } from '#server/secrets.ts'
import { USER_COLUMNS, type User } from './users.ts'

const DAY = 24 * 60 * 60 * 1000
/** A device that nobody opens for half a year has to sign in again. */
const SESSION_MS = 180 * DAY
const TICKET_MS = 5 * 60 * 1000

const after = (now: number, ms: number) => new Date(now + ms)

/** Signs a user in. Their earlier session, wherever it is, counts as replaced. */
export async function openSession({ query }: Queries, userId: string, now: number) {
  const [ticket, sessionToken] = [newToken(), newToken()]
  // Two sign-ins at once wait for each other here, so that one session is left.
  await query('select id from users where id = $1 for update', [userId])
  await query(`update sessions set state = 'replaced', ticket_hash = null where user_id = $1 and state = 'active'`, [
    userId,
  ])
  await query(
    'insert into sessions (token_hash, user_id, ticket_hash, ticket_expires_at, expires_at) values ($1, $2, $3, $4, $5)',
    [hash(sessionToken), userId, hash(ticket), after(now, TICKET_MS), after(now, SESSION_MS)],
  )
  return { ticket, sessionToken }
}

const NOT_SIGNED_IN = () => new Refusal('未完成业务登录', 'NOT_SIGNED_IN')

async function userOf({ db, now }: Cloud, column: 'token_hash' | 'client_hash', secret: unknown) {
  if (typeof secret !== 'string' || !secret) throw NOT_SIGNED_IN()
  const [found] = await db.query<User & { state: string }>(
    `select ${USER_COLUMNS}, sessions.state from sessions join users on users.id = sessions.user_id
     where sessions.${column} = $1 and sessions.expires_at > $2`,
    [hash(secret), new Date(now())],
  )
  if (!found || found.state === 'ended') throw NOT_SIGNED_IN()
  if (found.state === 'replaced') throw new Refusal('账号已在其他设备登录，请重新登录', 'SESSION_REPLACED')
  return found
}

/** The user whose session token came with a function call. */
export const callingUser = (call: Call, data: Input): Promise<User> => userOf(call, 'token_hash', data.sessionToken)

/** The user whose cloud client sent this `Authorization` header. */
export const clientUser = (cloud: Cloud, authorization = ''): Promise<User> =>
  userOf(cloud, 'client_hash', bearer(authorization))

const bearer = (authorization: string) => authorization.match(/^Bearer (\S+)$/)?.[1] ?? ''

export async function signInWithTicket({ db, now }: Cloud, ticket: unknown) {
  if (typeof ticket === 'object' && ticket !== null) throw new Refusal('请求格式不正确', 'REQUEST_MALFORMED')
  const session = newToken()
  const signedIn = await db.query(
    `update sessions set client_hash = $1, ticket_hash = null
     where ticket_hash = $2 and ticket_expires_at > $3 and state = 'active' returning user_id`,
    [hash(session), hash(String(ticket)), new Date(now())],
  )
  if (!signedIn.length) throw new Refusal('登录凭证无效或已过期，请重新登录', 'TICKET_INVALID')
  return { session }
}

export async function refreshSession({ db, now }: Cloud, authorization = '') {
  const session = bearer(authorization)
  const refreshed = await db.query(
    `update sessions set expires_at = $1 where client_hash = $2 and state <> 'ended' and expires_at > $3 returning user_id`,
    [after(now(), SESSION_MS), hash(session), new Date(now())],
  )
  if (!refreshed.length) throw NOT_SIGNED_IN()
  return { session }
}

/** Signing out twice, or with a session that is long gone, is no mistake. */
export async function signOut({ db }: Cloud, authorization = '') {
  await db.query(`update sessions set state = 'ended', ticket_hash = null where client_hash = $1`, [
    hash(bearer(authorization)),
  ])
  return { signedOut: true }
}
