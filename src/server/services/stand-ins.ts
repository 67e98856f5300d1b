import { createPublicKey, generateKeyPairSync, type KeyObject, sign, verify } from 'node:crypto'
import { Hono } from 'hono'
import { readSettings } from '#server/settings.ts'

/** Of a picture of 132 x 132 pixels. */
const JPEG_HEAD = 'ffd8ffc0001108008400840301110002110003'

/** Apple and WeChat as far as we use them, for tests: they know who stands behind a code, and remember what was withdrawn. */
export function standIns(now: () => number) {
  const signing = generateKeyPairSync('rsa', { modulusLength: 2048 })
  const ours = generateKeyPairSync('ec', { namedCurve: 'P-256' })
  const revoked: string[] = []
  let appleIsDown = false
  const encode = (part: object) => Buffer.from(JSON.stringify(part)).toString('base64url')

  /** An identity token for a user; `changed` claims and another key make the forgeries. */
  function identityToken(subject: string, changed: object = {}, key: KeyObject = signing.privateKey) {
    const exp = now() / 1000 + 600
    const claims = { iss: 'https://appleid.apple.com', aud: 'app.voltrune', sub: subject, exp, ...changed }
    const unsigned = `${encode({ alg: 'RS256', kid: 'k1' })}.${encode(claims)}`
    return `${unsigned}.${sign('sha256', Buffer.from(unsigned), key).toString('base64url')}`
  }

  const isOurs = (secret = '') => {
    const [head, body, signature = ''] = secret.split('.')
    const key = { key: ours.publicKey, dsaEncoding: 'ieee-p1363' as const }
    return verify('sha256', Buffer.from(`${head}.${body}`), key, Buffer.from(signature, 'base64url'))
  }

  const world = new Hono()
  world.use('/appleid.apple.com/*', async (c, next) => {
    if (appleIsDown) return c.text('down', 503)
    return next()
  })
  world.get('/appleid.apple.com/auth/keys', (c) =>
    c.json({ keys: [{ ...createPublicKey(signing.privateKey).export({ format: 'jwk' }), kid: 'k1' }] }),
  )
  world.post('/appleid.apple.com/auth/token', async (c) => {
    const { code, client_secret } = (await c.req.parseBody()) as Record<string, string>
    if (!isOurs(client_secret) || !code?.startsWith('code-of-')) return c.json({ error: 'invalid_grant' }, 400)
    const subject = code.slice('code-of-'.length)
    return c.json({ id_token: identityToken(subject), refresh_token: `refresh-${subject}` })
  })
  world.post('/appleid.apple.com/auth/revoke', async (c) => {
    const { token, client_secret } = (await c.req.parseBody()) as Record<string, string>
    if (isOurs(client_secret)) revoked.push(token!)
    return c.body(null, 200)
  })
  world.get('/api.weixin.qq.com/sns/oauth2/access_token', (c) => {
    const { code, secret } = c.req.query()
    if (secret !== 'wechat secret' || !code?.startsWith('code-of-')) return c.json({ errcode: 40029 })
    const unionid = code.slice('code-of-'.length)
    return c.json({ openid: `open-${unionid}`, unionid, access_token: 'access' })
  })
  world.get('/api.weixin.qq.com/sns/userinfo', (c) =>
    c.json({ nickname: '小王', headimgurl: 'http://pictures.example/head' }),
  )
  world.get('/pictures.example/head', (c) => c.body(Buffer.from(JPEG_HEAD, 'hex')))

  const { apple, weChat } = readSettings({
    WECHAT_APP_ID: 'wx1',
    WECHAT_APP_SECRET: 'wechat secret',
    APPLE_CLIENT_IDS: 'app.voltrune',
    APPLE_TEAM_ID: 'team',
    APPLE_KEY_ID: 'key',
    APPLE_PRIVATE_KEY: ours.privateKey.export({ type: 'pkcs8', format: 'pem' }).toString(),
  })
  return {
    settings: { apple, weChat },
    revoked,
    identityToken,
    appleDown(down: boolean) {
      appleIsDown = down
    },
    fetch: (async (url: string, init?: RequestInit) =>
      world.request(url.replace('https://', '/'), init)) as typeof fetch,
  }
}
