import type { Browser, BrowserContextOptions, Page } from 'playwright-core'
import { afterAll, beforeAll } from 'vitest'
import { noteToasts, openBrowser, PHONE } from './browser.ts'
import { type RunningApp, startApp } from './server.ts'
import { signInAtHome } from './sign-in.ts'

/** What `runApp` or `runBrowser` has opened; there from the file's first test to its last. */
export let app: RunningApp
export let browser: Browser

/** One browser for all tests of the file that calls this. */
export function runBrowser() {
  beforeAll(async () => {
    browser = await openBrowser()
  })
  afterAll(() => browser?.close())
}

/** One app with its server, and one browser, which is gone before that ends. */
export function runApp(...options: Parameters<typeof startApp>) {
  beforeAll(async () => {
    app = await startApp(...options)
  })
  afterAll(() => app?.close())
  runBrowser()
}

/** An empty page, on a phone unless told otherwise. Plain pixels are drawn faster; `PHONE` has its own. */
export async function openPage(device: BrowserContextOptions = {}): Promise<Page> {
  const page = await browser.newPage({ ...PHONE, deviceScaleFactor: 1, ...device })
  await page.addInitScript(noteToasts)
  return page
}

/** The home page of somebody who has just signed in. */
export async function openSignedIn(phoneNumber: string, device?: BrowserContextOptions): Promise<Page> {
  const page = await openPage(device)
  await signInAtHome(page, app, phoneNumber)
  return page
}
