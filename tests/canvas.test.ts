import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openBrowser } from './browser.ts'
import { bundlePage, CANVAS_HTML } from './bundle.ts'

let browser: Browser
let page: Page

beforeAll(async () => {
  browser = await openBrowser()
  page = await browser.newPage({ viewport: { width: 400, height: 800 } })
  await page.setContent(CANVAS_HTML)
  await page.addScriptTag({ content: await bundlePage('tests/canvas-page.ts') })
})
afterAll(() => browser?.close())

test('drawing only what changed gives the same picture as drawing everything', async () => {
  expect(await page.evaluate('page.drawnInPieces(30)')).toBe(0)
})

test('the drawn picture follows two fingers without a new drawing', async () => {
  expect(await page.evaluate('page.followsFingers()')).toEqual({ x: -100, y: -300, scale: 2 })
})
