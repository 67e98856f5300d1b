import { CloudSession, reasonOf, resultMessageOr, succeeded } from '#common/cloud-session.ts'
import { UserStore } from '#common/user.ts'
import { showLoading, showModal, toast } from '#kit/dialogs.ts'
import { pageStack, relaunch } from '#kit/pages.ts'

const LOGIN_PAGE = 'pages/login/login'
const RED = 'var(--red)'
const BLUE = 'var(--blue)'

export interface GateOptions {
  /** Whoever is signed out here lands on the login page. Off for pages that see to it themselves. */
  redirectToLogin?: boolean
}

let running: Promise<boolean> | null = null

/** May this account go on? If not, the user has been told why and signed out. Asked twice at once, it asks once. */
export function ensureAccountActive(options: GateOptions = {}): Promise<boolean> {
  running ??= checkAccount(options).finally(() => {
    running = null
  })
  return running
}

const CLOSED = {
  deleting: { title: '暂时无法登录', content: '账户注销程序已经开始，暂时无法取消。' },
  deleted: { title: '账户已注销', content: '当前账户已经注销，请重新登录或注册新账户。' },
  unknown: { title: '暂时无法登录', content: '账户状态异常，暂时无法继续使用，请退出后重试。' },
}

async function checkAccount({ redirectToLogin = true }: GateOptions): Promise<boolean> {
  const status = UserStore.getAccountStatus()
  if (status === 'active') return true
  if (status === 'pending_deletion') {
    if (await offerToCancel()) return true
  } else {
    await showModal({ ...CLOSED[status], cancelText: null, confirmText: '退出', confirmColor: RED })
  }
  await UserStore.logout()
  if (redirectToLogin && pageStack().at(-1)?.path !== LOGIN_PAGE) relaunch(`/${LOGIN_PAGE}`)
  return false
}

/** True when the user has taken the deletion of their account back. */
async function offerToCancel(): Promise<boolean> {
  const wanted = await showModal({
    title: '账户正在注销中',
    content: '当前账户已提交注销申请，正在等待注销处理。您可以退出登录，或者取消本次注销申请后继续使用。',
    cancelText: '退出',
    confirmText: '取消注销',
    confirmColor: BLUE,
  })
  if (!wanted) return false
  const hideLoading = showLoading('正在取消注销...')
  const reply = await CloudSession.call('usersV2', 'cancelAccountDeletion', {}, true)
  hideLoading()
  if (!succeeded(reply)) {
    const tooLate = ['ACCOUNT_DELETION_IN_PROGRESS', 'ACCOUNT_DELETION_COMPLETED'].includes(reasonOf(reply))
    await showModal({
      title: tooLate ? '无法取消注销' : '取消注销失败',
      content: `${resultMessageOr(reply, '取消注销失败，请重新登录后重试')}，本次登录将退出。`,
      cancelText: null,
      confirmText: '退出登录',
      confirmColor: RED,
    })
    return false
  }
  if ((await UserStore.refreshUser()) && UserStore.getAccountStatus() === 'active') {
    toast(resultMessageOr(reply, '账户注销已取消'))
    return true
  }
  await showModal({
    title: '账户状态未恢复',
    content: '注销申请已取消，但账户状态刷新失败，请重新登录。',
    cancelText: null,
    confirmText: '重新登录',
  })
  return false
}
