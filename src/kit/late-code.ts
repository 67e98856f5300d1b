import { isOnline } from './device.ts'
import { showModal, toast } from './dialogs.ts'

/**
 * Code that comes when somebody first needs it. After an update its old file is gone, and only a fresh start finds the
 * new one: `keep` stores what is open before that. Null when it can't be had; then the user has been told.
 */
export async function fetchCode<Code>(load: () => Promise<Code>, keep: () => Promise<void>): Promise<Code | null> {
  try {
    return await load()
  } catch (error) {
    console.error('A part of the app could not be loaded', error)
  }
  if (!isOnline()) {
    toast('加载失败，请检查网络后重试')
    return null
  }
  const content = '应用可能已更新，重新载入后再试。正在编辑的内容会保留。'
  if (await showModal({ title: '加载失败', content, confirmText: '重新载入' })) {
    await keep()
    location.reload()
  }
  return null
}
