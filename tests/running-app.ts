import type { Browser, BrowserContextOptions, Page } from 'playwright-core'
import { afterAll, beforeAll } from 'vitest'
import { openBrowser, PHONE } from './browser.ts'
import { type RunningApp, startApp } from './server.ts'
import { signInAtHome } from './sign-in.ts'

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

/** The home page of somebody who has just signed in, on a phone unless told otherwise. Plain pixels are drawn faster. */
export async function openSignedIn(phoneNumber: string, device: BrowserContextOptions = {}): Promise<Page> {
  const page = await browser.newPage({ ...PHONE, deviceScaleFactor: 1, ...device })
  await signInAtHome(page, app, phoneNumber)
  return page
}
