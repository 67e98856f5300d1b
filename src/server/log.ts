/** What is wrong with the disk or the line to the database, not with us: PostgreSQL's code or the system's. */
const OUTSIDE = /^(53\d{3}|57P0\d|08\d{3}|ENOSPC|EROFS|EDQUOT|ECONNREFUSED|ECONNRESET|ETIMEDOUT)$/

/** PostgreSQL's codes for values that don't fit. Their messages quote the value, and people's data is among them. */
const QUOTES_VALUE = /^22[\dA-Z]{3}$/

const now = () => new Date().toISOString()

/** Whoever looks after the server reads this: what happened, and when. */
export const log = (what: string) => console.log(now(), what)
export const logFault = (what: string) => console.error(now(), what)

/** Message and place only: the database's errors carry the values of their statement. */
export function logError(what: string, error: unknown) {
  const { code = '', message, stack } = error instanceof Error ? (error as Error & { code?: string }) : UNKNOWN
  const place = () => stack?.match(/\n {4}at .*/s)?.[0] ?? ''
  const told = OUTSIDE.test(code) ? message : QUOTES_VALUE.test(code) ? `database error ${code}${place()}` : stack
  logFault(`${what}: ${told}`)
}
const UNKNOWN = { code: '', message: 'unknown error', stack: 'unknown error' }
