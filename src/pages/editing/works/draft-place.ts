import { storage } from '#kit/storage.ts'

/** So many windows can draw on the same kind of panel and each keep its draft. */
const PLACES = 5

export interface DraftPlace {
  key: string
  release: () => void
}

/**
 * Holds the place where a blank panel's draft is kept. A window that has the same kind of panel open holds its own one,
 * so that neither writes over the other's work. A place with a draft that nobody holds any more comes first.
 */
export async function holdDraftPlace(firstKey: string): Promise<DraftPlace> {
  const keys = Array.from({ length: PLACES }, (_, at) => (at === 0 ? firstKey : `${firstKey}_${at + 1}`))
  const isForgotten = (key: string) => storage.get(key) !== null
  for (const key of [...keys.filter(isForgotten), ...keys.filter((key) => !isForgotten(key))]) {
    const release = await hold(key)
    if (release) return { key, release }
  }
  return { key: firstKey, release: () => {} }
}

/** Gives what ends the hold, or null while another window has it. It also ends when the window does, however that was. */
const hold = (key: string): Promise<(() => void) | null> =>
  new Promise((resolve) => {
    const { locks } = globalThis.navigator ?? {}
    const keep = (lock: Lock | null) => (lock ? new Promise<void>(resolve) : resolve(null))
    if (locks) locks.request(key, { ifAvailable: true }, keep).catch(() => resolve(() => {}))
    else resolve(() => {})
  })
