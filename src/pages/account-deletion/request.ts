/** Asking for the account's deletion, and everything that can stand in its way. */
import { authoriseWithApple, isAppleDevice } from '#common/accounts/apple-authorisation.ts'
import { toAccountStatus } from '#common/accounts/login-record.ts'
import { CloudSession, type Reply, reasonOf, resultMessageOr, succeeded } from '#common/cloud-session.ts'
import { errorMessage, isCancel } from '#common/shown-error.ts'
import { UserStore } from '#common/user.ts'
import { showLoading, showModal, toast } from '#kit/dialogs.ts'
import { relaunch, replacePage } from '#kit/pages.ts'
import { isRecord } from '#records/parse.ts'

const statusIn = ({ data }: Reply) => toAccountStatus(isRecord(data) ? data.accountStatus : undefined)

const tell = (title: string, content: string, confirmText = '我知道了') =>
  showModal({ title, content, cancelText: null, confirmText })

/** Sends the request; the authorisation with Apple may be renewed once on the way. */
export async function requestDeletion(mayRenew = true): Promise<void> {
  const hideLoading = showLoading('正在提交...')
  const reply = await CloudSession.call('usersV2', 'requestAccountDeletion', {}, true)
  hideLoading()
  if (!succeeded(reply)) return refused(reply, mayRenew)
  if (statusIn(reply) !== 'pending_deletion') {
    await tell('提交结果异常', '后端未返回有效的注销状态，请稍后重试。')
    return
  }
  await UserStore.logout()
  // Every page on the way here was for somebody signed in.
  relaunch('/pages/index/index')
  toast(resultMessageOr(reply, '注销申请已提交'))
}

async function refused(reply: Reply | null, mayRenew: boolean): Promise<void> {
  const message = resultMessageOr(reply, '提交注销申请失败，请稍后重试')
  const reason = reasonOf(reply)
  if (reason === 'APPLE_REAUTH_REQUIRED' && mayRenew) {
    if (await renewApple()) await requestDeletion(false)
    return
  }
  if (reason === 'ACCOUNT_DELETION_NOT_ALLOWED' && reply) {
    const status = (await UserStore.refreshUser()) ? UserStore.getAccountStatus() : statusIn(reply)
    if (status === 'pending_deletion') return void replacePage('/pages/account-settings/index')
    if (status !== 'active') return leaveForLogin(message)
  }
  if (reason === 'NOT_SIGNED_IN') {
    await tell('登录状态已失效', message, '重新登录')
    return leaveForLogin('请重新登录')
  }
  await tell('无法提交注销申请', message)
}

async function leaveForLogin(text: string) {
  await UserStore.logout()
  relaunch('/pages/login/login')
  toast(text)
}

/** The cloud withdraws the authorisation when it deletes the account, and needs a fresh one for that. */
async function renewApple(): Promise<boolean> {
  const title = '需要 Apple 重新授权'
  if (!isAppleDevice()) {
    await tell(title, '该账户绑定过 Apple 登录，请在 iPhone 或 iPad APP 中重新授权 Apple 后申请注销，或联系客服处理。')
    return false
  }
  const wanted = await showModal({
    title,
    content: '为了在注销时撤销 Apple 登录授权，需要重新完成一次 Apple 授权。该操作不会切换当前账户。',
    cancelText: '暂不注销',
    confirmText: '重新授权',
  })
  if (!wanted) return false
  const hideLoading = showLoading('正在更新 Apple 授权...')
  try {
    const { identityToken, authorizationCode, user } = await authoriseWithApple()
    if (!identityToken || !authorizationCode) throw new Error('Apple 授权信息不完整，请重新授权')
    const reply = await CloudSession.call('usersV2', 'bindApple', { identityToken, authorizationCode, user }, true)
    const renewed = succeeded(reply)
    toast(renewed ? 'Apple 授权已更新' : resultMessageOr(reply, 'Apple 重新授权失败'))
    return renewed
  } catch (error) {
    if (!isCancel(error)) toast(errorMessage(error) || 'Apple 授权失败，请重试')
    return false
  } finally {
    hideLoading()
  }
}
