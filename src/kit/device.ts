/** What the phone itself can do and tell. */
export { platform } from './platform.ts'

/** Strength of a tick, in milliseconds of the motor. */
const TICKS = { light: 10, medium: 20, heavy: 35, soft: 15, rigid: 12 }
export type Tick = keyof typeof TICKS

/** A short tick under the finger. False where the device can't. */
export function vibrate(kind: Tick = 'light'): boolean {
  return navigator.vibrate?.(TICKS[kind]) ?? false
}

/**
 * Rejects when the browser refuses. A text that has to be asked for comes as a promise: Safari copies only what a tap
 * has promised it, nothing that somebody thinks of later.
 */
export async function copyText(promised: string | Promise<string>): Promise<void> {
  if (typeof promised !== 'string' && navigator.clipboard && 'ClipboardItem' in window) {
    const content = promised.then((text) => new Blob([text], { type: 'text/plain' }))
    // Told below, where the text itself is awaited.
    content.catch(() => {})
    try {
      return await navigator.clipboard.write([new ClipboardItem({ 'text/plain': content })])
    } catch {
      // Older browsers take no promises, but let the text come later.
    }
  }
  const text = await promised
  if (navigator.clipboard) return navigator.clipboard.writeText(text)
  // Without HTTPS, as in a workshop's own network, there is only the old way.
  const field = document.createElement('textarea')
  field.value = text
  field.style.cssText = 'position:fixed;opacity:0'
  document.body.append(field)
  field.select()
  const copied = document.execCommand('copy')
  field.remove()
  if (!copied) throw new Error('复制失败')
}

export interface ShareContent {
  title: string
  text?: string
  url?: string
  files?: File[]
}

/** Opens the device's share sheet. False where there is none; a user who turns away has been served. */
export async function share({ files, ...content }: ShareContent): Promise<boolean> {
  if (!navigator.share) return false
  try {
    await navigator.share(files && navigator.canShare?.({ files }) ? { ...content, files } : content)
  } catch (error) {
    if ((error as Error).name !== 'AbortError') return false
  }
  return true
}

export const isOnline = () => navigator.onLine

/** Tells whenever the network comes or goes; gives back what ends it. */
export function onNetworkChange(listener: (online: boolean) => void): () => void {
  const report = () => listener(navigator.onLine)
  addEventListener('online', report)
  addEventListener('offline', report)
  return () => {
    removeEventListener('online', report)
    removeEventListener('offline', report)
  }
}

export interface WindowInfo {
  width: number
  height: number
  /** What the phone's edges, notch and home bar take, in CSS pixels. */
  safeArea: { top: number; right: number; bottom: number; left: number }
}

export function windowInfo(): WindowInfo {
  const style = getComputedStyle(document.documentElement)
  const inset = (side: string) => Number.parseFloat(style.getPropertyValue(`--safe-${side}`)) || 0
  return {
    width: window.innerWidth,
    height: window.innerHeight,
    safeArea: { top: inset('top'), right: inset('right'), bottom: inset('bottom'), left: inset('left') },
  }
}

/** Tells when the window has another size; gives back what ends it. */
export function onWindowResize(listener: (info: WindowInfo) => void): () => void {
  const report = () => listener(windowInfo())
  addEventListener('resize', report)
  return () => removeEventListener('resize', report)
}

/** Opens an address outside the app. */
export function openExternal(url: string) {
  window.open(url, '_blank', 'noopener')
}

/** Tells whenever the app comes to the foreground or goes to the background. */
export function onAppVisibility(listener: (visible: boolean) => void) {
  document.addEventListener('visibilitychange', () => listener(document.visibilityState === 'visible'))
}
