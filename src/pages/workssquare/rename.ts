import { isPlainText } from '#common/plain-text.ts'
import { promptText, toast } from '#kit/dialogs.ts'

const MAX_TITLE = 30

/** Asks for a work's new title until `save` has taken it, or the user would rather keep the old one. */
export async function askForTitle(value: string, save: (title: string) => Promise<boolean>): Promise<void> {
  const accept = (text: string) => {
    const title = text.trim()
    if (title) return isPlainText(title) && save(title)
    toast('请输入')
    return false
  }
  await promptText({ title: '重命名', value, placeholder: '请输入', maxLength: MAX_TITLE, accept })
}
