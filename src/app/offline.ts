import { panelPictures } from '#common/panel-pictures.ts'
import { storage } from '#kit/storage.ts'

/** Until no script has come for so long, the line belongs to what the user opens first. */
const QUIET_MS = 3000
const LOOK_MS = 500

/** The app starts without a network once it has been opened with one. In development nothing is kept. */
export async function startOffline() {
  if (!import.meta.env.PROD || !('serviceWorker' in navigator)) return
  keepDrafts()
  try {
    await lineIsFree()
    await navigator.serviceWorker.register('/service-worker.js', { updateViaCache: 'none' })
    const { active } = await navigator.serviceWorker.ready
    // The first visit has loaded its pictures before anyone could keep them.
    active?.postMessage(performance.getEntriesByType('resource').map((entry) => entry.name))
    if (savesData()) return
    // A panel whose devices can't be seen would be of no use.
    active?.postMessage(await panelPictures())
  } catch (error) {
    console.warn('The app will not start offline', error)
  }
}

/**
 * Otherwise a phone that runs short of space may throw drafts away; iPhones do so after a week without a visit. Browsers
 * decide by how much the app is used, so each start asks anew. Firefox leaves it to its user, who is asked once there is
 * something to lose, and not while they draw.
 */
export function keepDrafts() {
  const asksUser = /Firefox/.test(navigator.userAgent)
  if (!asksUser || storage.keys().some((key) => key.includes('draft'))) navigator.storage?.persist?.()
}

async function lineIsFree() {
  const lastScript = () =>
    Math.max(
      ...performance
        .getEntriesByType('resource')
        .map((entry) => (entry.name.endsWith('.js') ? (entry as PerformanceResourceTiming).responseEnd : 0)),
    )
  while (performance.now() - lastScript() < QUIET_MS) await new Promise((resolve) => setTimeout(resolve, LOOK_MS))
}

/** People who pay for every megabyte tell their browser. */
const savesData = () => Boolean((navigator as Navigator & { connection?: { saveData?: boolean } }).connection?.saveData)
