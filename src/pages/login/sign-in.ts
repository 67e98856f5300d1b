/** What every way of signing in has in common: the user's consent, and the road from the cloud's reply into the app. */
import { ref } from 'vue'
import { ensureAccountActive } from '#common/accounts/account-gate.ts'
import { authoriseWithApple } from '#common/accounts/apple-authorisation.ts'
import { FAREWELL_MS, goBackSoon } from '#common/accounts/go-back-soon.ts'
import { loginPageLeft } from '#common/accounts/login-page.ts'
import { type LoginRecord, readLogin, writeLogin } from '#common/accounts/login-record.ts'
import { useStatusLine } from '#common/accounts/status-line.ts'
import { authoriseWithWeChat } from '#common/accounts/wechat-authorisation.ts'
import { requirePhoneBinding } from '#common/build-settings.ts'
import { CloudSession, type ReplyWith, succeeded } from '#common/cloud-session.ts'
import { usePageLife } from '#common/page-life.ts'
import { errorText, replyText } from '#common/shown-error.ts'
import { UserStore } from '#common/user.ts'
import { signInWithTicket } from '#kit/cloud.ts'
import { toast } from '#kit/dialogs.ts'
import { goBack, hasPagesBelow, onPageUnload, relaunch, replacePage, usePage } from '#kit/pages.ts'
import type { SignedIn } from '#records/cloud-calls.ts'

export type Outcome = 'success' | 'account-restricted' | 'phone-binding-required' | 'failed'

/** `askForPhone` opens the form that a sign-in without a phone has to pass, where the build wants one. */
export function useSignIn(askForPhone: (userName: string) => void) {
  const agreed = ref(false)
  const busy = ref(false)
  const { status, say, fail } = useStatusLine()
  const isOpen = usePageLife()
  const { from, to } = usePage().query
  let signedIn = false
  onPageUnload(() => loginPageLeft.send({ signedIn }))

  /** On to what wants an account, or back to where the user was: where nothing lies below, only the address tells. */
  function leave() {
    if (signedIn && to && replacePage(to)) return
    if (!from || hasPagesBelow() || !relaunch(from)) goBack()
  }

  function hasAgreed(): boolean {
    if (!agreed.value) toast('请先同意用户协议和隐私政策')
    return agreed.value
  }

  /** One step at a time; whatever goes wrong in it ends as a line on the page. */
  async function run(way: string, step: () => Promise<unknown>) {
    // Tapped again before the page has closed: signing in once more would end the session that has just begun.
    if (signedIn) return leave()
    busy.value = true
    try {
      await step()
    } catch (error) {
      fail(`${way}失败：${errorText(error)}`)
    } finally {
      busy.value = false
    }
  }

  const withWeChat = () =>
    run('微信登录', async () => {
      say('正在请求微信授权...')
      const code = await authoriseWithWeChat('，请使用短信登录')
      if (!code) return fail('微信授权成功但未返回 code，请重试')
      say('微信授权成功，正在登录...')
      await enter(await CloudSession.call('usersV2', 'loginByWeixin', { code }, true), '微信登录')
    })

  const withApple = () =>
    run('Apple 登录', async () => {
      say('正在请求 Apple 授权...')
      const authorisation = await authoriseWithApple()
      const { identityToken, authorizationCode } = authorisation
      if (!identityToken) return fail('Apple 授权成功但未返回 identityToken，请重新授权')
      if (!authorizationCode) return fail('Apple 授权成功但未返回 authorizationCode，请重新授权')
      say('Apple 授权成功，正在验证身份...')
      const proof = { ...authorisation, identityToken, authorizationCode }
      const reply = await CloudSession.call('usersV2', 'loginByApple', proof, true)
      if (!succeeded(reply) || ticketOf(reply)) return enter(reply, 'Apple 登录')
      const { identityVerified, databasePending } = reply.data
      if (identityVerified && databasePending) return say('Apple 身份验证成功，账号关联功能待完成')
      fail('Apple 身份验证成功，但后端未返回登录凭证')
    })

  /** From the reply of any way: the cloud's session, the user's record, and the question whether the account may go on. */
  async function enter(reply: ReplyWith<SignedIn> | null, way: string): Promise<Outcome> {
    const { user_not_found, userInfo, sessionToken } = dataOf(reply)
    const giveUp = (text: string): Outcome => {
      fail(text)
      return 'failed'
    }
    if (!succeeded(reply)) {
      const advice = user_not_found ? '；请先去「Voltrune」小程序完成登录/绑定' : ''
      return giveUp(`${way}失败：${replyText(reply)}${advice}`)
    }
    const ticket = ticketOf(reply)
    if (!ticket) return giveUp(`${way}成功但后端未返回 ticket`)
    const token = sessionToken?.trim()
    if (!token) return giveUp('登录服务暂时不可用，请稍后重试')
    // Whoever has left the page meanwhile didn't wait for this.
    if (!isOpen()) return 'failed'
    try {
      await signInWithTicket(ticket)
    } catch (error) {
      return giveUp(`云端登录失败：${errorText(error)}`)
    }

    const user = await keepUser(userInfo ? { ...userInfo, sessionToken: token } : null)
    if (!isOpen()) {
      // Nobody is left to ask whether the account may go on. Another device may also have taken over at this very
      // moment; then the user has been told, and has signed in elsewhere perhaps.
      if (readLogin()?.sessionToken === token) await UserStore.logout()
      return 'failed'
    }
    if (!user) {
      await UserStore.logout()
      return giveUp(`${way}成功，但用户信息刷新失败，请重新登录`)
    }
    if (!(await ensureAccountActive({ redirectToLogin: false }))) {
      fail('当前账户未完成登录')
      return 'account-restricted'
    }
    if (requirePhoneBinding && !user.phoneNumber) {
      say('请绑定手机号以完成登录')
      askForPhone(user.userName.trim() || '用户')
      return 'phone-binding-required'
    }
    succeed('登录成功')
    return 'success'
  }

  /** The refreshed record, or the one that came with the sign-in when there is no other yet. */
  async function keepUser(signedIn: LoginRecord | null): Promise<LoginRecord | null> {
    if (signedIn) writeLogin(signedIn)
    if (await UserStore.refreshUser()) return readLogin()
    if (signedIn && isOpen()) writeLogin(signedIn)
    return signedIn
  }

  function succeed(text: string) {
    signedIn = true
    say(text)
    toast(text, { duration: FAREWELL_MS })
    goBackSoon(leave)
  }

  return { agreed, busy, status, say, fail, hasAgreed, run, enter, succeed, leave, withWeChat, withApple }
}
export type SignIn = ReturnType<typeof useSignIn>

const dataOf = (reply: ReplyWith<SignedIn> | null) => (reply?.data ?? {}) as Partial<SignedIn>

const ticketOf = (reply: ReplyWith<SignedIn>) => dataOf(reply).ticket
