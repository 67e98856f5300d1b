import { toast } from '#kit/dialogs.ts'
import { navigateGuarded } from './user.ts'

let opening = false

/** Opens a page for an entry that was tapped. Two quick taps open one page, also while the sign-in is being checked. */
export async function openOnce(address: string, loginRequired = false) {
  if (opening) return
  opening = true
  try {
    await navigateGuarded(address, 'default', loginRequired)
  } catch (error) {
    console.error('The page could not be opened', address, error)
    toast('操作失败，请重试')
  } finally {
    opening = false
  }
}
