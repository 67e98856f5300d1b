import type { Browser } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { wiringHandoffKey } from '#records/hand-overs.ts'
import { colourAt, openBrowser, PHONE, startAt } from './browser.ts'
import { FIRST_LIGHT } from './fixtures/first-light.ts'
import { startApp } from './server.ts'
import { leaveStored } from './storage.ts'

let app: Awaited<ReturnType<typeof startApp>>
let browser: Browser

beforeAll(async () => {
  ;[app, browser] = await Promise.all([startApp(), openBrowser()])
})
afterAll(async () => {
  await browser?.close()
  await app?.close()
})

test('a work that another page has left opens; a tap on the breaker lights the lamp', async () => {
  const page = await browser.newPage(PHONE)
  await page.goto(app.url)
  await page.waitForSelector('main')
  await leaveStored(page, wiringHandoffKey, JSON.stringify(FIRST_LIGHT))
  await startAt(page, `${app.url}/#/pages/editor/index?sceneType=3`)

  const terminal = () => colourAt(page, 31, 428)
  await expect.poll(terminal).toBe('#666666')
  const dark = await colourAt(page, 247, 530)
  await page.touchscreen.tap(31, 366)
  await expect.poll(terminal).toBe('#ff4444')
  expect(await colourAt(page, 247, 530)).not.toBe(dark)
})
