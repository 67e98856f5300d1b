import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { ownPlace } from '#common/own-places.ts'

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

/** The drafts on the device. */
export const draftsOn = (page: Page): Promise<string[]> =>
  page.evaluate(
    () =>
      new Promise((resolve) => {
        const opening = indexedDB.open('voltrune')
        opening.onsuccess = () => {
          const reading = opening.result.transaction('storage').objectStore('storage').getAllKeys()
          reading.onsuccess = () => resolve(reading.result.map(String).filter((key) => /draft(?!.*:notes)/.test(key)))
        }
      }),
  )

/** Until the device holds a draft: from then on the page may be taken away. */
export const untilDrafted = (page: Page) => expect.poll(() => draftsOn(page)).not.toEqual([])

/** What whoever is signed in keeps under this name, such as a draft. */
export async function readOwn(page: Page, name: string): Promise<unknown> {
  const login = (await readStored(page, 'login-record')) as { json: string } | undefined
  return readStored(page, ownPlace(name, login ? JSON.parse(login.json)._id : ''))
}

/** Leaves something there as another page of the app would; the app sees it when it starts the next time. */
export const leaveStored = (page: Pick<Page, 'evaluate'>, key: string, value: string | object): Promise<void> =>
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
