import { CloudSession, resultMessageOr, succeeded } from '#common/cloud-session.ts'
import { userBlocked } from '#common/community.ts'
import { showLoading, showModal, toast } from '#kit/dialogs.ts'
import type { WorkReport } from '#records/cloud-calls.ts'

const FROM = { sourceClient: 'app' }

/** Gives what went wrong, in words for the user; empty when the report has arrived. */
export async function sendReport(report: WorkReport): Promise<string> {
  const hideLoading = showLoading('提交中...')
  const reply = await CloudSession.call('usersV2', 'reportContent', { ...report, ...FROM }, true).finally(hideLoading)
  return succeeded(reply) ? '' : resultMessageOr(reply, '举报提交失败，请稍后重试')
}

/** Nothing that this user has published is shown any more. True when that has come to pass. */
export async function blockMaker(blockedUserId: string): Promise<boolean> {
  const confirmed = await showModal({
    title: '屏蔽该用户',
    content: '屏蔽后，将不再展示该用户发布的所有内容。',
    confirmText: '确认屏蔽',
    confirmColor: '#E64340',
  })
  if (!confirmed) return false
  const hideLoading = showLoading('处理中...')
  const reply = await CloudSession.call('usersV2', 'blockUser', { blockedUserId, ...FROM }, true).finally(hideLoading)
  if (!succeeded(reply)) {
    toast(resultMessageOr(reply, '屏蔽失败，请稍后重试'))
    return false
  }
  userBlocked.send({ blockedUserId })
  toast('已屏蔽该用户')
  return true
}
