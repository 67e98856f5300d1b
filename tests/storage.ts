import type { Page } from 'playwright-core'

/** What the app's storage on the device holds under a key, without asking the app. */
export const readStored = (page: Page, key: string): Promise<unknown> =>
  page.evaluate(async (wanted) => {
    const table = await openStored()
    return new Promise((resolve) => {
      const reading = table.get(wanted)
      reading.onsuccess = () => resolve(reading.result)
    })
    function openStored(): Promise<IDBObjectStore> {
      return new Promise((resolve) => {
        const opening = indexedDB.open('voltrune')
        opening.onsuccess = () => resolve(opening.result.transaction('storage').objectStore('storage'))
      })
    }
  }, key)

/** Leaves something there as another page of the app would; the app sees it when it starts the next time. */
export const leaveStored = (page: Page, key: string, value: string | object): Promise<void> =>
  page.evaluate(
    ([at, stored]) =>
      new Promise((resolve) => {
        const opening = indexedDB.open('voltrune')
        opening.onsuccess = () => {
          const change = opening.result.transaction('storage', 'readwrite')
          change.objectStore('storage').put(stored, at)
          change.oncomplete = () => resolve()
        }
      }),
    [key, typeof value === 'string' ? value : { json: JSON.stringify(value) }] as const,
  )
