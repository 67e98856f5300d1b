/**
 * Keeps an installed app current. The cloud decides how: a whole new package from the store, or new scripts and pages
 * for the installed one.
 */

import { CloudSession } from '#common/cloud-session.ts'
import { hasUnsavedWork } from '#common/unsaved-work.ts'
import { openExternal, platform } from '#kit/device.ts'
import { showModal, toast } from '#kit/dialogs.ts'
import { nativeHost } from '#kit/host.ts'
import type { UpdateReply, VersionReport } from '#records/app-update.ts'
import { type Input, isRecord } from '#records/parse.ts'
import { checkPackage } from './app-update-package.ts'
import { APP_VERSION } from './app-version.ts'

/** Shared by all pages as long as the app runs. */
export const updatePrompt = {
  /** A forced update that the user has not installed yet; the home page offers it again. */
  pending: null as UpdateReply | null,
  showing: false,
}

const toWholeNumber = (value: unknown, fallback = 0) => {
  const number = value === null || value === undefined || value === '' ? Number.NaN : Number(value)
  return Number.isFinite(number) && number >= 0 ? Math.trunc(number) : fallback
}

/** Stores have schemes of their own. Plain http is left out: on its way anything could be put in place of the package. */
const isUpdateLink = (link: unknown): link is string =>
  typeof link === 'string' && /^\s*(https|market|itms-apps|appmarket):\/\//i.test(link)

export async function collectVersionInfo() {
  const installed = { ...APP_VERSION, ...nativeHost().package }
  const packageVersionCode = toWholeNumber(installed.versionCode, APP_VERSION.versionCode)
  const resources = await Promise.resolve(installed.resources?.(installed.appId)).catch((error) => {
    console.warn('[app-update] 读取应用版本失败', error)
    return null
  })
  return {
    appId: installed.appId,
    installed: nativeHost().package !== undefined,
    platform: platform() === 'ios' ? 'ios' : 'android',
    packageVersionName: installed.version,
    packageVersionCode,
    resourceVersionName: resources?.version ?? installed.version,
    resourceVersionCode: toWholeNumber(resources?.versionCode, packageVersionCode),
  } satisfies VersionReport & Input
}

let checking: Promise<boolean> | null = null

/** True when an update was offered or installed. Whoever asks meanwhile gets the same answer. Rejects without one. */
export function checkAppUpdate(): Promise<boolean> {
  checking ??= check().finally(() => {
    checking = null
  })
  return checking
}

async function check(): Promise<boolean> {
  const reply = await CloudSession.call('app-update', 'check', await collectVersionInfo())
  if (!isUpdateReply(reply)) throw new Error('更新检查返回数据无效')
  if (!reply.hasUpdate) return false
  await (reply.mode === 'native' ? promptPackageUpdate(reply) : applyResourceUpdate(reply))
  return true
}

function isUpdateReply(reply: unknown): reply is UpdateReply {
  if (!isRecord(reply)) return false
  if (reply.mode === 'none') return reply.hasUpdate === false
  return (
    reply.hasUpdate === true &&
    (reply.mode === 'native' || reply.mode === 'wgt') &&
    toWholeNumber(reply.versionCode, -1) >= 0 &&
    isUpdateLink(reply.packageUrl)
  )
}

/** Sends the user to the store, at once or, unless the update is forced, later. */
export async function promptPackageUpdate(offer: UpdateReply): Promise<void> {
  if (updatePrompt.showing || !offer.packageUrl) return
  if (offer.forceUpdate) updatePrompt.pending = offer
  updatePrompt.showing = true
  try {
    const confirmed = await showModal({
      title: offer.updateTitle || '发现新版本',
      content: offer.releaseNotes || `发现新版本 ${offer.versionName ?? ''}`,
      confirmText: '立即更新',
      cancelText: offer.forceUpdate ? null : '稍后更新',
    })
    if (confirmed) await openUpdateLink(offer.packageUrl)
    else updatePrompt.pending = null
  } catch (error) {
    console.error('[app-update] 显示整包更新弹窗失败', error)
  } finally {
    updatePrompt.showing = false
  }
}

async function openUpdateLink(link: string) {
  if (!isUpdateLink(link)) return
  const open = nativeHost().package?.openUrl ?? openExternal
  try {
    await open(link.trim())
  } catch (error) {
    console.error('[app-update] 打开更新地址失败', error)
    toast('无法打开应用市场')
  }
}

let updating = false

/** How often it is looked whether work is still open. */
const UNSAVED_MS = 5000
const DOWNLOAD_MS = 120_000
const MAX_PACKAGE_BYTES = 50_000_000

/** Downloads new scripts and pages unseen, makes sure that they are ours, installs them and offers to restart the app. */
export async function applyResourceUpdate(offer: UpdateReply): Promise<void> {
  if (updating || !offer.packageUrl) return
  updating = true
  try {
    await install(offer)
    // A restart would cost what is being drawn.
    while (hasUnsavedWork()) await new Promise((resolve) => setTimeout(resolve, UNSAVED_MS))
    await showModal({
      title: '更新完成',
      content: '新版本资源已安装，需要重启应用后生效。',
      cancelText: null,
      confirmText: '立即重启',
    })
    nativeHost().package?.restart?.()
  } catch (error) {
    console.error('[app-update] 资源热更新失败', error)
    toast('资源更新失败，请稍后重试')
  } finally {
    updating = false
  }
}

async function download(link: string): Promise<ArrayBuffer> {
  const response = await fetch(link, { signal: AbortSignal.timeout(DOWNLOAD_MS) })
  if (response.status !== 200) throw new Error(`资源包下载失败，HTTP ${response.status}`)
  const parts: Uint8Array<ArrayBuffer>[] = []
  let size = 0
  const reader = response.body!.getReader()
  for (let part = await reader.read(); !part.done; part = await reader.read()) {
    size += part.value.length
    if (size > MAX_PACKAGE_BYTES) {
      await reader.cancel()
      throw new Error('资源包过大')
    }
    parts.push(part.value)
  }
  return new Blob(parts).arrayBuffer()
}

async function install(offer: UpdateReply) {
  const link = offer.packageUrl.trim()
  if (!/^https:/i.test(link)) throw new Error('资源包地址必须使用 https')
  const { resourceVersionCode } = await collectVersionInfo()
  // An old package is signed too, and may have faults that were mended since.
  if (!(offer.versionCode > resourceVersionCode)) throw new Error('资源包不比已安装的版本新')
  const content = await download(link)
  await checkPackage(content, offer, import.meta.env.VITE_UPDATE_PUBLIC_KEY ?? '')
  const installer = nativeHost().package
  if (!installer?.installResources) throw new Error('当前运行环境不支持资源热更新')
  await installer.installResources(new Blob([content]), { force: false })
}
