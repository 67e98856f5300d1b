import { expect, test } from 'vitest'
import { openCanvasPage } from './bundle.ts'
import { largeSchematic } from './fixtures/large-schematic.ts'
import { browser, runBrowser } from './running-app.ts'

runBrowser()

test('the sheet shows a dropped symbol and its lines where they are, whatever the hand does next', async () => {
  const page = await browser.newPage({ viewport: { width: 400, height: 800 } })
  await openCanvasPage(page, 'tests/carrying-page.ts')
  await page.evaluate(`page.load(${JSON.stringify(JSON.stringify(largeSchematic()))})`)
  const wrong: string[] = []
  for (const [at, what] of (await page.evaluate<string[]>('page.ways')).entries())
    if (!(await page.evaluate(`page.carries('${what}', ${at})`))) wrong.push(what)
  expect(wrong).toEqual([])
})
