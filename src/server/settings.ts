import { CannotStart } from './cannot-start.ts'

function wholeNumber(env: NodeJS.ProcessEnv, name: string, fallback: number, most: number): number {
  const set = env[name]?.trim()
  if (!set) return fallback
  if (/^\d+$/.test(set) && Number(set) <= most) return Number(set)
  throw new CannotStart(`${name} is "${set}", but must be a whole number from 0 to ${most}.`)
}

/** "1000=https://…,2000=https://…" */
function links(text: string): Record<string, string> {
  const entries = text.split(',').flatMap((entry) => {
    const [id = '', ...link] = entry.split('=')
    return entry.trim() ? [[id.trim(), link.join('=').trim()] as const] : []
  })
  const wrong = entries.find(([id, link]) => !/^\d+$/.test(id) || !/^https?:\/\//.test(link))
  if (wrong)
    throw new CannotStart(
      `COURSE_LINKS holds "${wrong.join('=')}", but must look like 1000=https://example.com/videos.`,
    )
  return Object.fromEntries(entries)
}

/** Everything that differs between one installation and the next; the README lists it. */
export function readSettings(env: NodeJS.ProcessEnv = process.env) {
  return {
    port: wholeNumber(env, 'PORT', 8080, 65535),
    dataDir: env.DATA_DIR || '.data',
    databaseUrl: env.DATABASE_URL || '',
    production: env.NODE_ENV === 'production',
    /** How many proxies stand between the internet and this process; each adds the address it was called from. */
    proxies: wholeNumber(env, 'PROXIES', 0, 100),
    sms: { url: env.SMS_URL || '', key: env.SMS_KEY || '' },
    weChat: {
      url: env.WECHAT_URL || 'https://api.weixin.qq.com',
      appId: env.WECHAT_APP_ID || '',
      appSecret: env.WECHAT_APP_SECRET || '',
    },
    apple: {
      url: env.APPLE_URL || 'https://appleid.apple.com',
      /** The app's identifiers with Apple; a token made for another app is refused. */
      clientIds: (env.APPLE_CLIENT_IDS || '').split(',').flatMap((id) => id.trim() || []),
      teamId: env.APPLE_TEAM_ID || '',
      keyId: env.APPLE_KEY_ID || '',
      privateKey: (env.APPLE_PRIVATE_KEY || '').replaceAll('\\n', '\n'),
    },
    releasesFile: env.RELEASES_FILE || '',
    /** Where the videos of the courses lie, by the course's number. */
    courseLinks: links(env.COURSE_LINKS || ''),
  }
}
export type Settings = ReturnType<typeof readSettings>
