/*
 * Runs the built-up path of a trainee in a browser, from the home page to a lit lamp, and judges
 * it by the colours of single points on the screen.
 */
import type { Browser } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { colourAt, openBrowser, PHONE } from './browser.ts'
import { startApp } from './server.ts'

let app: Awaited<ReturnType<typeof startApp>>
let browser: Browser

beforeAll(async () => {
  ;[app, browser] = await Promise.all([startApp(), openBrowser()])
})
afterAll(async () => {
  // Either may be unset if the start failed.
  await browser?.close()
  await app?.close()
})

test('a trainee opens the panel, taps the breaker, and the lamp lights', async () => {
  const page = await browser.newPage(PHONE)
  await page.goto(app.url)
  await page.click('text=实物接线')
  /** How much more red than blue it has: a dead wire is grey, whatever light falls on it. */
  const redOfWireToLamp = async () => {
    const colour = await colourAt(page, 31, 600)
    // Reads a colour written as #rrggbb: "#c83c28" gives 200 - 40 = 160, and any grey gives 0.
    return Number.parseInt(colour.slice(1, 3), 16) - Number.parseInt(colour.slice(5), 16)
  }
  await expect.poll(redOfWireToLamp).toBe(0)
  // Read once the wire is known to be dead, so it's the lamp's unlit colour.
  const dark = await colourAt(page, 248, 560)

  await page.touchscreen.tap(31, 385)
  await expect.poll(redOfWireToLamp).toBeGreaterThan(60)
  expect(await colourAt(page, 248, 560)).not.toBe(dark)
})
