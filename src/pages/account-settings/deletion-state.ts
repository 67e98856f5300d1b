/** Whether the account is about to be deleted, and the way back while there is one. */
import { computed, ref, shallowRef } from 'vue'
import { toAccountStatus } from '#common/accounts/login-record.ts'
import { CloudSession, isShutOut, reasonOf, resultMessageOr, succeeded } from '#common/cloud-session.ts'
import { formatDate } from '#common/formatters.ts'
import { errorMessage } from '#common/shown-error.ts'
import { UserStore } from '#common/user.ts'
import { showLoading, showModal, toast } from '#kit/dialogs.ts'
import type { AccountStatus } from '#records/user.ts'

interface DeletionState {
  status: AccountStatus
  /** In milliseconds since 1970; 0 when no time is set. */
  scheduledAt: number
  canCancel: boolean
}

const TITLES: Record<AccountStatus, string> = {
  active: '',
  pending_deletion: '账户注销申请处理中',
  deleting: '账户正在注销',
  deleted: '账户已注销',
  unknown: '账户状态异常',
}
const TEXTS: Record<AccountStatus, string> = {
  active: '',
  pending_deletion: '当前注销申请暂时无法取消，请稍后刷新状态。',
  deleting: '后台已经开始处理注销，当前无法取消。',
  deleted: '该账户已经完成注销，请退出当前登录。',
  unknown: '暂时无法确认账户状态，请退出后重新登录。',
}

/** What the page says about an account that isn't active. */
function deletionTexts({ status, scheduledAt, canCancel }: DeletionState) {
  const cancellable = status === 'pending_deletion' && canCancel
  return {
    cancellable,
    title: TITLES[status],
    text: cancellable ? '当前仍在 72 小时冷静期内，您可以取消本次注销申请。' : TEXTS[status],
    time: scheduledAt > 0 ? formatDate(scheduledAt, 'YYYY-MM-DD HH:mm') : '',
  }
}

/** `exit` is for whoever turns out not to be signed in any more. */
export function useDeletionState(exit: (message: string) => Promise<void>) {
  const state = shallowRef<DeletionState>({ status: 'active', scheduledAt: 0, canCancel: false })
  const cancelling = ref(false)
  const active = computed(() => state.value.status === 'active')
  const texts = computed(() => deletionTexts(state.value))

  /** What this device knows, until the cloud has answered. */
  function takeFromStore() {
    const status = UserStore.getAccountStatus()
    state.value = { ...state.value, status, canCancel: status === 'pending_deletion' }
  }

  async function load({ silent = false } = {}): Promise<boolean> {
    const reply = await CloudSession.call('usersV2', 'getAccountDeletionStatus', {}, true)
    if (succeeded(reply)) {
      const { status, scheduledDeletionAt, canCancel } = reply.data
      state.value = { status: toAccountStatus(status), scheduledAt: scheduledDeletionAt, canCancel }
      return true
    }
    takeFromStore()
    const message = resultMessageOr(reply, '获取账户注销状态失败，请重试')
    if (isShutOut(reply)) await exit(message)
    else if (!silent) toast(message)
    return false
  }

  async function cancel() {
    if (!texts.value.cancellable || cancelling.value) return
    const confirmed = await showModal({
      title: '取消账户注销',
      content: '取消后账户将恢复正常状态，是否继续？',
      cancelText: '暂不取消',
      confirmText: '确认取消',
    })
    if (!confirmed) return
    cancelling.value = true
    const hideLoading = showLoading('取消中...')
    const say = await sendCancel().catch((error) => () => {
      toast(errorMessage(error) || '取消注销失败，请稍后重试')
    })
    hideLoading()
    cancelling.value = false
    await say()
  }

  /** Gives what is left to say once the page is free again. */
  async function sendCancel(): Promise<() => unknown> {
    const reply = await CloudSession.call('usersV2', 'cancelAccountDeletion', {}, true)
    if (succeeded(reply)) {
      const restored = (await UserStore.refreshUser()) && UserStore.getAccountStatus() === 'active'
      if (!restored) throw new Error('账户状态刷新失败，请重新登录')
      await load({ silent: true })
      return () => toast(resultMessageOr(reply, '账户注销已取消'))
    }
    const message = resultMessageOr(reply, '取消注销失败，请稍后重试')
    if (isShutOut(reply)) return () => exit(message)
    await load({ silent: true })
    const tooLate = ['ACCOUNT_DELETION_IN_PROGRESS', 'ACCOUNT_DELETION_COMPLETED'].includes(reasonOf(reply))
    if (!tooLate) return () => toast(message)
    return () => showModal({ title: '无法取消注销', content: message, cancelText: null, confirmText: '我知道了' })
  }

  return { active, texts, cancelling, takeFromStore, load, cancel }
}
