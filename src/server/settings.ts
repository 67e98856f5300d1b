/** Everything that differs between one installation and the next; the README lists it. */
export function readSettings(env: NodeJS.ProcessEnv = process.env) {
  return {
    port: Number(env.PORT || 8080),
    dataDir: env.DATA_DIR || '.data',
    databaseUrl: env.DATABASE_URL || '',
    production: env.NODE_ENV === 'production',
  }
}
export type Settings = ReturnType<typeof readSettings>
