/** Message and place only: the database's errors carry the values of their statement, and people's data is among them. */
export const logError = (what: string, error: unknown) =>
  console.error(`${what}:`, error instanceof Error ? error.stack : 'unknown error')
