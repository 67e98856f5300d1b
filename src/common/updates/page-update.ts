/**
 * In a browser the app is as new as the page that was opened: one that stays open for days runs what the server had then.
 */
import { showLoading, showModal, toast } from '#kit/dialogs.ts'
import { nativeHost } from '#kit/host.ts'
import { storage } from '#kit/storage.ts'

/** True when the server has a newer version, which was offered. Rejects when the server doesn't answer. */
export async function offerNewerPage(): Promise<boolean> {
  if (nativeHost().package || !(await isOutdated())) return false
  const kept = await Promise.all(storage.keys().map(storage.isKept))
  const becomes = kept.every(Boolean) ? '正在编辑的内容会保留' : '但最近的改动没能记在本机，可能会丢失'
  const wanted = await showModal({
    title: '发现新版本',
    content: `重新打开应用后即可使用，${becomes}。`,
    confirmText: '立即更新',
    cancelText: '稍后更新',
  })
  if (!wanted) return true
  const hideLoading = showLoading('正在下载新版本')
  try {
    await fetchNewVersion()
    // Still covered: to take that away is a step in the browser's history, which would break off the reload.
    location.reload()
  } catch (error) {
    console.error('[app-update] The new version could not be fetched', error)
    hideLoading()
    toast('新版本还没下载好，请稍后再试')
  }
  return true
}

/** The names of scripts and styles tell one build from the next. */
async function isOutdated(): Promise<boolean> {
  const response = await fetch('/', { cache: 'no-store', signal: AbortSignal.timeout(ANSWER_MS) })
  if (!response.ok) throw new Error(`HTTP ${response.status}`)
  const files = (await response.text()).match(/\/assets\/[^"]+\.(js|css)/g) ?? []
  return files.some((file) => !document.querySelector(`[src="${file}"], [href="${file}"]`))
}
const ANSWER_MS = 20_000
/** On a slower line it goes on in the background, and the next try finds it there. */
const DOWNLOAD_MS = 60_000

/**
 * On a slow line the service worker answers with the page that it keeps, which is the old one until the next worker has
 * all files and takes over.
 */
async function fetchNewVersion(): Promise<void> {
  const registration = await navigator.serviceWorker?.getRegistration()
  await registration?.update()
  const next = registration?.installing ?? registration?.waiting
  if (!next) return
  await reached(next, 'installed')
  next.postMessage('take-over')
  await reached(next, 'activated')
}

const STATES: readonly ServiceWorkerState[] = ['installing', 'installed', 'activating', 'activated']

function reached(worker: ServiceWorker, state: ServiceWorkerState): Promise<void> {
  return new Promise((resolve, reject) => {
    const look = () => {
      if (worker.state === 'redundant') reject(new Error('The new service worker was given up'))
      else if (STATES.indexOf(worker.state) >= STATES.indexOf(state)) resolve()
    }
    worker.addEventListener('statechange', look)
    setTimeout(() => reject(new Error('The line is too slow')), DOWNLOAD_MS)
    look()
  })
}
