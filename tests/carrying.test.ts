/*
 * Carries symbols about in a large schematic, once for each way the page lists, and collects the
 * frames that were wrong.
 */
import { expect, test } from 'vitest'
import { openCanvasPage } from './bundle.ts'
import { largeSchematic } from './fixtures/large-schematic.ts'
import { browser, runBrowser } from './running-app.ts'

runBrowser()

test('each frame shows a dropped symbol where it is, and the last one its lines, whatever the hand does next', async () => {
  const page = await browser.newPage({ viewport: { width: 400, height: 800 } })
  await openCanvasPage(page, 'tests/carrying-page.ts')
  // Stringified twice: load takes the scene as text, and that text must be a literal in the
  // evaluated code. It also waits for the editor, which watch needs.
  await page.evaluate(`page.load(${JSON.stringify(JSON.stringify(largeSchematic()))})`)
  await page.evaluate('page.watch()')
  const wrong: Record<string, unknown> = {}
  for (const [at, what] of (await page.evaluate<string[]>('page.ways')).entries()) {
    // The index picks both symbol and scale: the fifth way has index 4, and 4 % 3 gives 0.6.
    const frames = await page.evaluate<string[]>(`page.carry('${what}', ${at}, ${[1, 0.6, 1.5][at % 3]})`)
    if (frames.length > 0) wrong[what] = frames
  }
  expect(wrong).toEqual({})
})
