import type { Browser } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openBrowser, PHONE } from './browser.ts'
import { startApp } from './server.ts'

let app: Awaited<ReturnType<typeof startApp>>
let browser: Browser

beforeAll(async () => {
  ;[app, browser] = await Promise.all([startApp(), openBrowser()])
})
afterAll(async () => {
  await browser?.close()
  await app?.close()
})

test('the app opens on its home page', async () => {
  const page = await browser.newPage(PHONE)
  await page.goto(app.url)
  await expect.poll(() => page.textContent('main')).toContain('Voltrune')
})
