import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openBrowser } from './browser.ts'
import { bundlePage, CANVAS_HTML } from './bundle.ts'
import { largeSchematic } from './fixtures/large-schematic.ts'

let browser: Browser
let page: Page

beforeAll(async () => {
  browser = await openBrowser()
  page = await browser.newPage({ viewport: { width: 400, height: 800 } })
  await page.setContent(CANVAS_HTML)
  await page.addScriptTag({ content: await bundlePage('tests/carrying-page.ts') })
})
afterAll(() => browser?.close())

test('the sheet shows a dropped symbol and its lines where they are, whatever the hand does next', async () => {
  await page.evaluate(`page.load(${JSON.stringify(JSON.stringify(largeSchematic()))})`)
  const wrong: string[] = []
  for (const [at, what] of (await page.evaluate<string[]>('page.ways')).entries())
    if (!(await page.evaluate(`page.carries('${what}', ${at})`))) wrong.push(what)
  expect(wrong).toEqual([])
})
