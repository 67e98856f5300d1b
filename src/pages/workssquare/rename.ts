import { isPlainText } from '#common/plain-text.ts'
import { promptText, toast } from '#kit/dialogs.ts'

const MAX_TITLE = 30

/** A work's new title, or null when the user would rather keep the old one. */
export async function askForTitle(value: string): Promise<string | null> {
  const accept = (text: string) => {
    if (text.trim()) return isPlainText(text.trim())
    toast('请输入')
    return false
  }
  const title = await promptText({ title: '重命名', value, placeholder: '请输入', maxLength: MAX_TITLE, accept })
  return title?.trim() ?? null
}
