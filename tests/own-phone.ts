import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { onTestFinished } from 'vitest'
import { openPhone } from './browser.ts'

/** A phone for one test. When its browser crashes, what it stored is there for the next start. */
export async function ownPhone() {
  const folder = await mkdtemp(join(tmpdir(), 'voltrune-phone-'))
  let phone = await openPhone(folder)
  onTestFinished(async () => {
    await phone.close()
    // A browser that has just ended may still write there.
    await rm(folder, { recursive: true, force: true, maxRetries: 10 })
  })
  const firstPage = (): Page => phone.pages()[0]!
  return {
    page: firstPage(),
    async crash(): Promise<Page> {
      const devtools = await phone.newCDPSession(firstPage())
      await devtools.send('Browser.crash').catch(() => {})
      phone = await openPhone(folder)
      return firstPage()
    },
  }
}
