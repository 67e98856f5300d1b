import { ref } from 'vue'
import { ensureAccountActive } from '#common/accounts/account-gate.ts'
import { readLogin } from '#common/accounts/login-record.ts'
import { UserStore } from '#common/user.ts'
import { onPageUnload } from '#kit/pages.ts'
import type { SignIn } from './sign-in.ts'

/** Where the build wants a phone for every account, a sign-in counts only once it has one. */
export function useRequiredPhone({ fail, succeed }: SignIn, form: () => { open(): void; close(): void }) {
  const pending = ref(false)
  const userName = ref('用户')

  function ask(name: string) {
    userName.value = name
    pending.value = true
    form().open()
  }

  async function confirm(message: string) {
    pending.value = false
    if (!(await UserStore.refreshUser()) || !readLogin()?.phoneNumber) return fail('手机号绑定状态未更新，请稍后重试')
    if (await ensureAccountActive({ redirectToLogin: false })) succeed(message)
    else fail('当前账户未完成登录')
  }

  async function lose(message: string) {
    pending.value = false
    await UserStore.logout()
    fail(message)
  }

  /** The user would rather not: the sign-in ends. */
  async function giveUp() {
    if (!pending.value) return
    pending.value = false
    form().close()
    await UserStore.logout()
  }
  onPageUnload(giveUp)

  return { pending, userName, ask, confirm, lose, giveUp }
}
