/** What is wrong with the disk or the line to the database, not with us: PostgreSQL's code or the system's. */
const OUTSIDE = /^(53\d{3}|57P0\d|08\d{3}|ENOSPC|EROFS|EDQUOT|ECONNREFUSED|ECONNRESET|ETIMEDOUT)$/

/** Message and place only: the database's errors carry the values of their statement, and people's data is among them. */
export function logError(what: string, error: unknown) {
  if (!(error instanceof Error)) return console.error(`${what}: unknown error`)
  const isOutside = OUTSIDE.test((error as { code?: string }).code ?? '')
  console.error(`${what}:`, isOutside ? error.message : error.stack)
}
