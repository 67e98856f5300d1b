/** The ways in which the account can be entered, and adding one. */
import { reactive, ref } from 'vue'
import { authoriseWithApple } from '#common/accounts/apple-authorisation.ts'
import { readLogin } from '#common/accounts/login-record.ts'
import { authoriseWithWeChat } from '#common/accounts/wechat-authorisation.ts'
import { CloudSession, isShutOut, type Reply, reasonOf, resultMessageOr, succeeded } from '#common/cloud-session.ts'
import { errorMessage, isCancel } from '#common/shown-error.ts'
import { showLoading, showModal, toast } from '#kit/dialogs.ts'
import type { Asked } from '#records/cloud-calls.ts'

export type Way = 'weixin' | 'apple'

type Binding = 'bindWechat' | 'bindApple'
type Proof = Asked<'usersV2', Binding>[0]

/** How each way asks the user who they are, and what the cloud is told. */
const WAYS: Record<Way, { action: Binding; done: string; authorise(): Promise<Proof> }> = {
  weixin: {
    action: 'bindWechat',
    done: '微信绑定成功',
    async authorise() {
      const code = await authoriseWithWeChat()
      if (!code) throw new Error('微信授权成功但未返回 code，请重试')
      return { code }
    },
  },
  apple: {
    action: 'bindApple',
    done: 'Apple 绑定成功',
    async authorise() {
      const { identityToken, authorizationCode, user } = await authoriseWithApple()
      if (!identityToken) throw new Error('Apple 授权成功但未返回 identityToken，请重试')
      if (!authorizationCode) throw new Error('Apple 授权成功但未返回 authorizationCode，请重试')
      return { identityToken, authorizationCode, ...(user && { user }) }
    },
  },
}

/** Refusals that need more than a passing word: what stands over it, and the advice after it. */
const OBSTACLES: Record<string, [title: string, advice: string]> = {
  WECHAT_IDENTITY_INVALID: ['微信身份验证失败', '，请重新授权；如仍失败请联系客服'],
  WECHAT_ALREADY_BOUND: ['无法完成绑定', '，请更换微信或联系客服'],
  APPLE_ALREADY_BOUND: ['无法完成绑定', '，请联系客服'],
  IDENTITY_REVOKED: ['无法完成绑定', '，请联系客服'],
}

/** `exit` is for whoever turns out not to be signed in any more. */
export function useBindings(exit: (message: string) => Promise<void>) {
  /** Off until the cloud has told: "not bound" would be a guess. */
  const known = ref(false)
  const phoneNumber = ref(readLogin()?.phoneNumber ?? '')
  const bound = reactive<Record<Way, boolean>>({ weixin: false, apple: false })
  const binding = ref<Way | null>(null)

  async function load({ silent = false } = {}): Promise<boolean> {
    const answer = await CloudSession.call('usersV2', 'getBindings')
    if (!answer) {
      if (!silent) toast('获取绑定信息失败，请重试')
      return false
    }
    const { phone, wechat, apple } = answer.bindings
    ;({ phoneNumber: phoneNumber.value } = phone)
    known.value = true
    Object.assign(bound, { weixin: wechat.bound, apple: apple.bound })
    return true
  }

  async function bind(way: Way) {
    if (binding.value || bound[way]) return
    binding.value = way
    try {
      const identity = await WAYS[way].authorise()
      const hideLoading = showLoading('绑定中...')
      const reply = await CloudSession.call('usersV2', WAYS[way].action, identity, true)
      hideLoading()
      if (!succeeded(reply)) return await refuse(way, reply)
      await load({ silent: true })
      bound[way] = true
      toast(resultMessageOr(reply, WAYS[way].done), { icon: 'success' })
    } catch (error) {
      if (!isCancel(error)) toast(errorMessage(error) || '授权失败，请重试')
    } finally {
      binding.value = null
    }
  }

  async function refuse(way: Way, reply: Reply | null) {
    const message = resultMessageOr(reply, '绑定失败，请稍后重试')
    const reason = reasonOf(reply)
    if (isShutOut(reply)) return exit(message)
    if (['WECHAT_REBIND_NOT_SUPPORTED', 'APPLE_REBIND_NOT_SUPPORTED'].includes(reason)) {
      await load({ silent: true })
      bound[way] = true
      return toast(message)
    }
    const obstacle = OBSTACLES[reason]
    if (!obstacle) return toast(message)
    if (reason === 'WECHAT_IDENTITY_INVALID') console.error('微信绑定未获取到有效身份:', reason, message)
    const [title, advice] = obstacle
    await showModal({ title, content: message + advice, cancelText: null, confirmText: '我知道了' })
  }

  return { known, phoneNumber, bound, binding, load, bind }
}
