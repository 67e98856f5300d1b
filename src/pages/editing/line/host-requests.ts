import { prefetchImages } from '#common/image-data.ts'
import { platform, vibrate } from '#kit/device.ts'
import { pickOption, promptText, showModal, toast } from '#kit/dialogs.ts'
import { previewPictures } from '#kit/media.ts'
import type { Events } from '#view/wiring/commands.ts'
import type { PanelLine } from './view-line.ts'

/** What the panel and its devices want of the phone around them. */
export function serveHostRequests(line: PanelLine) {
  line.on('host.toast.request', ({ title, icon, duration }) =>
    toast(title, { icon: icon === 'loading' ? 'none' : icon, duration }),
  )
  line.on('host.vibrate.request', ({ type }) => vibrate(type))
  line.on('host.previewImage.request', ({ urls, current }) =>
    previewPictures(urls, Math.max(0, urls.indexOf(current ?? ''))),
  )
  line.on('host.modal.request', showRequestedModal)
  line.on('editor.picker.open', async ({ callbackId, options, value }) => {
    const index = await pickOption(options.map(String), { selected: value })
    if (!callbackId) return
    if (index === null) line.send('editor.picker.close', { callbackId })
    else line.send('editor.picker.apply', { callbackId, index })
  })
  line.on('host.localImageBase64.request', async ({ requestId, urls }) => {
    if (requestId) line.send('host.localImageBase64.result', { requestId, ...(await convertPictures(urls)) })
  })
}

function showRequestedModal(request: Events['host.modal.request']) {
  const { title, content, editable, placeholderText, showCancel = true, confirmText, cancelText } = request
  if (editable) return promptText({ title, value: content, placeholder: placeholderText, confirmText })
  return showModal({ title, content, confirmText, cancelText: showCancel ? cancelText : null })
}

/** Only iPhones, iPads and HarmonyOS can't draw packaged pictures directly. */
async function convertPictures(urls: string[]) {
  if (!['ios', 'harmonyos'].includes(platform())) return { message: '仅 iOS/Harmony App 需要图片 base64 转换' }
  try {
    return { results: await prefetchImages(urls) }
  } catch (error) {
    return { message: (error as Error).message || '图片 base64 转换失败' }
  }
}
