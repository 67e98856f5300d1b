/** The signed-in user, and the way from page to page, which depends on who that is. */
import { isTrouble, NoAnswer, refreshSession } from '#kit/cloud.ts'
import { showLoading, toast } from '#kit/dialogs.ts'
import { buildQueryUrl, onTopPageLeft, pageStack, pushPage, replacePage, switchTab } from '#kit/pages.ts'
import type { UserRecord } from '#records/user.ts'
import { loginPageLeft, loginUrl } from './accounts/login-page.ts'
import { isStillSignedIn, readLogin, removeLogin, toAccountStatus, writeLogin } from './accounts/login-record.ts'
import { answerOf, CloudSession, endSession, succeeded } from './cloud-session.ts'
import { replyText } from './shown-error.ts'

/**
 * Gives the cloud's session a longer life; true when it is valid. When the user signed out or in again meanwhile, the
 * answer is about nobody any more, and what counts is whether someone is signed in now.
 *
 * Only a refusal ends a sign-in. A cloud that can't be reached, or is just restarting, has refused nobody: what the device
 * knows of its user holds until it can ask.
 */
async function refreshCloudSession(): Promise<boolean> {
  const login = readLogin()
  if (!login) return false
  try {
    await refreshSession()
    return readLogin() !== null
  } catch (error) {
    if (!isStillSignedIn(login)) return readLogin() !== null
    if (error instanceof NoAnswer) return true
    console.warn('The cloud session has expired or could not be refreshed:', (error as Error).message)
    removeLogin()
    toast('登录已过期，请重新登录')
    return false
  }
}

/** On a line as good as dead an answer may take a minute. Who taps something doesn't wait so long only to be let in. */
const PATIENCE_MS = 3000

export const UserStore = {
  isSignedIn: () => readLogin() !== null,

  /** Like `refreshUser`, for callers that want no more than a yes or no. */
  async refreshToken(): Promise<boolean> {
    try {
      return await UserStore.refreshUser()
    } catch (error) {
      console.error('刷新登录状态失败:', error)
      return false
    }
  },

  /** Asks the cloud for the session and the user's record. Whoever it doesn't know any more is signed out. */
  async refreshUser(): Promise<boolean> {
    if (!(await refreshCloudSession())) return false
    const login = readLogin()
    if (!login) return false
    const ask = () => CloudSession.call('usersV2', 'getUserInfo', {}, true)
    let reply = await ask()
    // The line may break between the two questions. The first one waits until it is back.
    if (!reply && (await refreshCloudSession())) reply = await ask()
    if (!isStillSignedIn(login)) return readLogin() !== null
    if (!reply || isTrouble(reply)) return true
    const user = answerOf(reply)
    if (user) writeLogin({ ...user, sessionToken: login.sessionToken })
    else removeLogin()
    return user !== null
  },

  gotoLogin: () => navigateGuarded(loginUrl()),

  gotoMySpace() {
    const { _id = '', userName = '', avatar = '' } = readLogin() ?? {}
    return navigateGuarded(buildQueryUrl('/pages/workssquare/personal-homepage', { _id, userName, avatar }))
  },

  /** May the user do what needs an account? A valid session, an active account, not blocked. */
  async checkBindPhone(): Promise<boolean> {
    const signedIn = UserStore.isSignedIn
    const noAnswer = new Promise<boolean>((resolve) => setTimeout(() => resolve(signedIn()), PATIENCE_MS))
    if (!(await Promise.race([refreshCloudSession(), noAnswer]))) return false
    return UserStore.getAccountStatus() === 'active' && !UserStore.checkBlock() && Boolean(readLogin()?._id.trim())
  },

  checkBlock: () => Number(readLogin()?.isBlock) === 1,

  getAccountStatus: () => toAccountStatus(readLogin()?.accountStatus),

  /** Saves name or picture in the cloud and in the record. Rejects with the cloud's reason when it refuses. */
  async updateUserBaseInfo(fields: Partial<Pick<UserRecord, 'userName' | 'avatar'>>): Promise<void> {
    const login = readLogin()
    const reply = await CloudSession.call('usersV2', 'updateUserBaseInfo', fields, true)
    if (!succeeded(reply)) throw new Error(replyText(reply))
    // Read again: another answer may have changed the record meanwhile.
    if (login && isStillSignedIn(login)) writeLogin({ ...readLogin()!, ...fields })
  },

  async logout(): Promise<true> {
    endSession()
    return true
  },
}

export type NavigationMode = 'default' | 'tab' | 'redirect'

const OPEN = { default: pushPage, tab: switchTab, redirect: replacePage }

/** Whoever is blocked can still ask why, read the terms, sign out and sign in as somebody else. */
const OPEN_TO_ALL = /^\/pages\/(webview|concat|account-settings|login)\//

/** Opens a page for the user: few of them for a blocked one, and by way of the login page where signing in is a must. */
export async function navigateGuarded(url: string, mode: NavigationMode = 'default', loginRequired = false) {
  if (UserStore.checkBlock() && !OPEN_TO_ALL.test(url)) return toast('用户已被封禁')
  if (!loginRequired) return void OPEN[mode](url)
  if (await requireSignIn()) OPEN[mode](url)
}

/**
 * For what needs an account: true when the user may do it, be it after signing in on the way. False when they would rather
 * not, or have gone on elsewhere meanwhile.
 */
export async function requireSignIn(): Promise<boolean> {
  // On a slow line the answer takes a while. The user sees that the tap has counted.
  const here = pageStack().at(-1)?.path
  const hideLoading = showLoading('', { masked: false })
  const allowed = await UserStore.checkBindPhone().finally(hideLoading)
  if (pageStack().at(-1)?.path !== here) return false
  return allowed || signInOnTheWay()
}

/**
 * For a page that is nothing without an account, as it loads. It gives way to the login page, which leads to it again:
 * whoever would rather not sign in must not find it below, also after a reload.
 */
export function requireSignInToStay(): boolean {
  const allowed = UserStore.isSignedIn()
  if (!allowed) {
    replacePage(loginUrl('to'))
    toast('请先登录')
  }
  return allowed
}

/** True once the user has signed in and is back on this page. */
async function signInOnTheWay(): Promise<boolean> {
  const pagesOpen = () => pageStack().map(({ path }) => path)
  const before = pagesOpen().join()
  const left = new Promise<boolean>((resolve) => {
    const stopListening = loginPageLeft.on(({ signedIn }) => resolve(signedIn))
    void UserStore.gotoLogin()
    // On a slow line the user may go back before the login page is there to say so. Where it is, its word comes first.
    onTopPageLeft(() =>
      setTimeout(() => {
        stopListening()
        resolve(false)
      }),
    )
  })
  toast('请先登录')
  // The page below may have closed as well: somebody else's work was open there.
  return (await left) && pagesOpen().join() === before
}
