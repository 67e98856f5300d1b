import { serviceCorpId } from '#common/build-settings.ts'
import { copyText, openExternal } from '#kit/device.ts'
import { toast } from '#kit/dialogs.ts'
import { nativeHost } from '#kit/host.ts'

export interface ServiceChat {
  /** Link of the chat. */
  url: string
  /** The company that answers; the app's own unless another is named. */
  corpId?: string
}

/** Opens a chat with customer service. False when it is left to WeChat: the link is copied and opened outside. */
export async function openServiceChat({ url, corpId = serviceCorpId }: ServiceChat): Promise<boolean> {
  const open = nativeHost().weChat?.openServiceChat
  if (open) {
    await open({ url, corpId })
    return true
  }
  try {
    await copyText(url)
  } catch {
    toast('微信客服仅支持微信小程序')
    return false
  }
  toast('已复制客服链接，正在打开')
  openExternal(url)
  return false
}
