import { platform } from '#kit/device.ts'

/** The app starts without a network once it has been opened with one. In development nothing is kept. */
export async function startOffline() {
  if (!import.meta.env.PROD || !('serviceWorker' in navigator)) return
  // Otherwise a phone that runs short of space may throw drafts away; iPhones do so after a week without a visit.
  if (matchMedia('(display-mode: standalone)').matches || platform() === 'ios') navigator.storage?.persist?.()
  try {
    await navigator.serviceWorker.register('/service-worker.js', { updateViaCache: 'none' })
    const { active } = await navigator.serviceWorker.ready
    // The first visit has loaded its pictures before anyone could keep them.
    active?.postMessage(performance.getEntriesByType('resource').map((entry) => entry.name))
  } catch (error) {
    console.warn('The app will not start offline', error)
  }
}
