import { nativeHost } from '#kit/host.ts'
import { isRecord } from '#records/parse.ts'

/**
 * Asks WeChat who the user is. Gives the code for the cloud, or an empty text when WeChat gave none. `advice` ends the
 * words for people whose device has no WeChat to ask.
 */
export async function authoriseWithWeChat(advice = ''): Promise<string> {
  const weixin = nativeHost().signIn?.weixin
  if (!weixin) throw new Error(`当前环境不支持微信授权${advice}`)
  const answer = await weixin.signIn()
  if (!isRecord(answer)) return ''
  const inside = isRecord(answer.authResult) ? answer.authResult : {}
  const codes = [answer.code, inside.code].map((code) => (typeof code === 'string' ? code.trim() : ''))
  return codes.find(Boolean) ?? ''
}
