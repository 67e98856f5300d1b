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

/** A bucket for uploads; undefined where they lie in a folder. */
function objectStore(env: NodeJS.ProcessEnv) {
  const [url = '', publicUrl = ''] = [env.S3_URL, env.S3_PUBLIC_URL].map((text) => text?.trim().replace(/\/+$/, ''))
  if (!url) return undefined
  for (const [name, address] of Object.entries({ S3_URL: url, S3_PUBLIC_URL: publicUrl }))
    if (address && !/^https?:\/\/[^/]+/.test(address))
      throw new CannotStart(`${name} is "${address}", but must look like https://s3.example.com/pictures.`)
  const { S3_KEY_ID: keyId, S3_SECRET: secret, S3_REGION: region = 'us-east-1' } = env
  if (!keyId || !secret) throw new CannotStart('S3_URL needs S3_KEY_ID and S3_SECRET beside it.')
  return { url, publicUrl, keyId, secret, region }
}

/** Everything that differs between one installation and the next; docs/operating.md lists it. */
export function readSettings(env: NodeJS.ProcessEnv = process.env) {
  return {
    port: wholeNumber(env, 'PORT', 8080, 65535),
    dataDir: env.DATA_DIR || '.data',
    databaseUrl: env.DATABASE_URL || '',
    objectStore: objectStore(env),
    production: env.NODE_ENV === 'production',
    /** How many proxies stand between the internet and this process; each adds the address it was called from. */
    proxies: wholeNumber(env, 'PROXIES', 0, 100),
    /** Codes that may be sent to new phones at one network address. */
    codesPerHour: wholeNumber(env, 'CODES_PER_HOUR', 600, 1_000_000),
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
