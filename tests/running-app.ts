import type { Browser } from 'playwright-core'
import { afterAll, beforeAll } from 'vitest'
import { openBrowser } from './browser.ts'
import { type RunningApp, startApp } from './server.ts'

/** What `runApp` has opened; there from the file's first test to its last. */
export let app: RunningApp
export let browser: Browser

/** One app with its server, and one browser, for all tests of the file that calls this. */
export function runApp(...options: Parameters<typeof startApp>) {
  beforeAll(async () => {
    ;[app, browser] = await Promise.all([startApp(...options), openBrowser()])
  })
  afterAll(async () => {
    await browser?.close()
    await app?.close()
  })
}
