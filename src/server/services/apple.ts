import { createPrivateKey, createPublicKey, type JsonWebKey, sign, verify } from 'node:crypto'
import { type Input, isRecord, Refusal, text } from '#records/parse.ts'
import type { Cloud } from '#server/cloud.ts'
import { seal, unseal } from '#server/secrets.ts'
import { askService, form } from './outside.ts'

type Apple = Pick<Cloud, 'settings' | 'fetch' | 'now'>

const invalid = () => new Refusal('Apple 身份验证失败，请重新授权', 'IDENTITY_INVALID')

const isSetUp = ({ clientIds, teamId, keyId, privateKey }: Cloud['settings']['apple']) =>
  clientIds.length > 0 && teamId !== '' && keyId !== '' && privateKey !== ''

/**
 * Checks what an authorisation gave. Who the user is comes from the signed token alone, and the one-time code must be
 * theirs too, so a token that somebody picked up opens nothing. `authorisation` is kept, sealed, to withdraw it later.
 */
export async function appleIdentity(cloud: Apple, data: Input) {
  if (!isSetUp(cloud.settings.apple)) throw new Refusal('Apple 登录未开通', 'SERVICE_UNAVAILABLE')
  const token = text(data, 'identityToken', { label: 'Apple 身份凭证', min: 1, max: 8192 })
  const code = text(data, 'authorizationCode', { label: 'Apple 授权码', min: 1, max: 1024 })
  const { subject, audience } = await verifyToken(cloud, token)
  const reply = await askApple(cloud, audience, '/auth/token', { code, grant_type: 'authorization_code' })
  if (typeof reply.id_token !== 'string' || typeof reply.refresh_token !== 'string') throw invalid()
  if ((await verifyToken(cloud, reply.id_token)).subject !== subject) throw invalid()
  const authorisation = JSON.stringify({ audience, token: reply.refresh_token })
  return { subject, authorisation: seal(cloud.settings.apple.privateKey, authorisation) }
}

/** Whether a kept authorisation can still be withdrawn; it can't after a change of our key. */
export const canRevoke = ({ settings }: Pick<Cloud, 'settings'>, authorisation: string | null) =>
  authorisation !== null && unseal(settings.apple.privateKey, authorisation) !== undefined

/** Withdraws an authorisation. Fails only when Apple can't be reached, so that it may be tried again. */
export async function revokeApple(cloud: Apple, authorisation: string) {
  const opened = unseal(cloud.settings.apple.privateKey, authorisation)
  if (opened === undefined) return
  const { audience, token } = JSON.parse(opened) as { audience: string; token: string }
  await askApple(cloud, audience, '/auth/revoke', { token, token_type_hint: 'refresh_token' })
}

const decode = (part: string): unknown => JSON.parse(Buffer.from(part, 'base64url').toString())

async function verifyToken(cloud: Apple, token: string) {
  const { url, clientIds } = cloud.settings.apple
  const [head = '', body = '', signature = ''] = token.split('.')
  let header: unknown
  let claims: unknown
  try {
    ;[header, claims] = [decode(head), decode(body)]
  } catch {
    throw invalid()
  }
  if (!isRecord(header) || !isRecord(claims) || header.alg !== 'RS256') throw invalid()

  const { keys } = await askService(cloud.fetch, 'Apple', `${url}/auth/keys`)
  const jwk = Array.isArray(keys)
    ? keys.find((key) => isRecord(key) && key.kid === header.kid && key.kty === 'RSA')
    : null
  if (!jwk) throw invalid()
  const key = createPublicKey({ key: jwk as JsonWebKey, format: 'jwk' })
  const signed = verify('sha256', Buffer.from(`${head}.${body}`), key, Buffer.from(signature, 'base64url'))

  const { iss, aud, exp, sub } = claims
  const inTime = typeof exp === 'number' && exp * 1000 > cloud.now()
  if (!signed || iss !== url || !inTime) throw invalid()
  if (typeof aud !== 'string' || !clientIds.includes(aud) || typeof sub !== 'string' || !sub) throw invalid()
  return { subject: sub, audience: aud }
}

const askApple = (cloud: Apple, clientId: string, path: string, fields: Record<string, string>) =>
  askService(
    cloud.fetch,
    'Apple',
    cloud.settings.apple.url + path,
    form({ ...fields, client_id: clientId, client_secret: clientSecret(cloud, clientId) }),
  )

/** Proves to Apple who is asking: a short-lived token signed with our key. */
function clientSecret({ settings, now }: Apple, clientId: string) {
  const { url, teamId, keyId, privateKey } = settings.apple
  const issuedAt = Math.floor(now() / 1000)
  const encode = (part: object) => Buffer.from(JSON.stringify(part)).toString('base64url')
  const unsigned = [
    encode({ alg: 'ES256', kid: keyId }),
    encode({ iss: teamId, iat: issuedAt, exp: issuedAt + 300, aud: url, sub: clientId }),
  ].join('.')
  const signature = sign('sha256', Buffer.from(unsigned), {
    key: createPrivateKey(privateKey),
    dsaEncoding: 'ieee-p1363',
  })
  return `${unsigned}.${signature.toString('base64url')}`
}
