import { errorMessage } from '#common/shown-error.ts'
import { platform } from '#kit/device.ts'
import { nativeHost } from '#kit/host.ts'
import { type Input, isRecord } from '#records/parse.ts'

/** iPhones and iPads: only there do people sign in with Apple. */
export const isAppleDevice = () => platform() === 'ios'

/** From iOS 13 on. An iPad that passes for a Mac doesn't tell its version; it is a later one. */
export const canSignInWithApple = () =>
  isAppleDevice() && Number(/ OS (\d+)/.exec(navigator.userAgent)?.[1] ?? 13) >= 13

/** What the cloud needs to check who somebody is with Apple. */
export interface AppleAuthorisation {
  identityToken?: string
  authorizationCode?: string
  user?: string
  state?: string
  email?: string
  fullName?: unknown
  realUserStatus?: number
}

/** Asks the user to prove themselves with Apple, afresh each time. Rejects when they turn back. */
export async function authoriseWithApple(): Promise<AppleAuthorisation> {
  const services = nativeHost().signIn
  if (!services) throw new Error('当前运行环境不支持 Apple 登录')
  const { apple } = services
  if (!apple) throw new Error('未找到 Apple 登录服务')
  await apple.signOut().catch((error) => {
    throw new Error(`清理 Apple 登录缓存失败：${errorMessage(error) || '未知错误'}`)
  })
  const signedIn = await apple.signIn()
  // The name comes from a second question, and not always.
  const about = await apple.userInfo().catch(() => null)
  return mergeAppleAnswers(signedIn, about)
}

const part = (from: unknown, field: string): Input => {
  const found = isRecord(from) ? from[field] : null
  return isRecord(found) ? found : {}
}

/** Devices put the same facts in different places; the first that has one counts. */
export function mergeAppleAnswers(signedIn: unknown, about: unknown): AppleAuthorisation {
  const [fromSignIn, fromAbout] = [part(signedIn, 'authResult'), part(about, 'authResult')]
  const sources = [
    part(signedIn, 'appleInfo'),
    part(fromSignIn, 'appleInfo'),
    part(about, 'appleInfo'),
    part(fromAbout, 'appleInfo'),
    fromAbout,
    fromSignIn,
    part(about, 'userInfo'),
    isRecord(signedIn) ? signedIn : {},
  ]
  const first = (field: string) =>
    sources.map((source) => source[field]).find((value) => value !== undefined && value !== null && value !== '')
  const text = (field: string) => {
    const value = first(field)
    return (typeof value === 'string' && value.trim()) || undefined
  }
  const status = Number(first('realUserStatus') ?? Number.NaN)
  return {
    identityToken: text('identityToken'),
    authorizationCode: text('authorizationCode'),
    user: text('user'),
    state: text('state'),
    email: text('email'),
    fullName: first('fullName'),
    realUserStatus: Number.isFinite(status) ? status : undefined,
  }
}
