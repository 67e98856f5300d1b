import { MAX_AVATAR_BYTES } from '#records/cloud-paths.ts'
import { type Input, Refusal, text } from '#records/parse.ts'
import type { Cloud } from '#server/cloud.ts'
import { askService } from './outside.ts'

export interface WeChatIdentity {
  /** One for all apps of the same owner where WeChat gives such an id, else that of this app. */
  id: string
  openId: string
  accessToken: string
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : '')

/** Trades the code that the user's authorisation gave for who they are. */
export async function weChatIdentity({ settings, fetch }: Cloud, data: Input): Promise<WeChatIdentity> {
  const { url, appId, appSecret } = settings.weChat
  if (!appId || !appSecret) throw new Refusal('微信登录未开通', 'SERVICE_UNAVAILABLE')
  const code = text(data, 'code', { label: '微信授权码', min: 1, max: 512 })
  const query = new URLSearchParams({ appid: appId, secret: appSecret, code, grant_type: 'authorization_code' })
  const reply = await askService(fetch, '微信', `${url}/sns/oauth2/access_token?${query}`)
  const openId = textOf(reply.openid)
  if (!openId) throw new Refusal('微信授权无效或已过期', 'WECHAT_IDENTITY_INVALID')
  return { id: textOf(reply.unionid) || openId, openId, accessToken: textOf(reply.access_token) }
}

/** Name and picture for a new account; empty where WeChat doesn't tell. */
export async function weChatProfile({ settings, fetch }: Cloud, { accessToken, openId }: WeChatIdentity) {
  const query = new URLSearchParams({ access_token: accessToken, openid: openId, lang: 'zh_CN' })
  const asked = askService(fetch, '微信', `${settings.weChat.url}/sns/userinfo?${query}`)
  const reply = await asked.catch((): Input => ({}))
  return { userName: textOf(reply.nickname), picture: textOf(reply.headimgurl) }
}

export async function weChatPicture({ fetch }: Cloud, address: string): Promise<Uint8Array> {
  const reply = await fetch(address.replace(/^http:/, 'https:'), { signal: AbortSignal.timeout(5000) })
  if (!reply.ok || Number(reply.headers.get('Content-Length')) > MAX_AVATAR_BYTES) {
    throw new Error(`no picture, status ${reply.status}`)
  }
  return new Uint8Array(await reply.arrayBuffer())
}
