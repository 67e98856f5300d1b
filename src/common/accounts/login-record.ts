/** Who is signed in on this device: their user record as the cloud gave it, and the token that goes with every call. */
import { storage } from '#kit/storage.ts'
import type { AccountStatus, UserRecord } from '#records/user.ts'

const LOGIN_RECORD_KEY = 'login-record'

export interface LoginRecord extends UserRecord {
  sessionToken: string
}

export const readLogin = () => storage.get(LOGIN_RECORD_KEY) as LoginRecord | null

/** For log lines, which are no place for a token. */
export function userWithoutToken(): UserRecord | null {
  const { sessionToken: _secret, ...user } = readLogin() ?? { sessionToken: '' }
  return '_id' in user ? user : null
}

export const writeLogin = (login: LoginRecord) => void storage.set(LOGIN_RECORD_KEY, login)

export const removeLogin = () => void storage.remove(LOGIN_RECORD_KEY)

/** Empty when nobody is signed in. */
export const getCurrentUserId = () => (readLogin()?._id ?? '').trim()

/** False once somebody else has signed in: whoever was only signed out, by another device say, goes on with what is open. */
export const isStillTheirs = (owner: string) => [owner, ''].includes(getCurrentUserId())

/**
 * False once somebody signed out or in again since `login` was read: whatever a call that began with it brings, good or
 * bad, is no longer about whoever is signed in now.
 */
export function isStillSignedIn(login: LoginRecord): boolean {
  const now = readLogin()
  return now !== null && now._id === login._id && now.sessionToken === login.sessionToken
}

const STATUSES: readonly string[] = ['active', 'pending_deletion', 'deleting', 'deleted', 'unknown']

/** The state of an account as stored or answered; a cloud that knows more states than this app gives "unknown". */
export function toAccountStatus(value: unknown): AccountStatus {
  const status = String(value ?? '').trim() || 'active'
  return STATUSES.includes(status) ? (status as AccountStatus) : 'unknown'
}
