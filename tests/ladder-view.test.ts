/*
 * Compares screenshots of the ladder drawing in a bench page, and checks that an exported picture
 * reaches down to its end. All tests share one page, so a change that must not last is undone by
 * its own `end` script.
 */
import type { Page } from 'playwright-core'
import sharp from 'sharp'
import { beforeAll, expect, test } from 'vitest'
import { openCanvasPage } from './bundle.ts'
import { browser, runBrowser } from './running-app.ts'

runBrowser()

let page: Page
beforeAll(async () => {
  page = await browser.newPage({ viewport: { width: 390, height: 844 } })
  await openCanvasPage(page, 'tests/bench/ladder-page.ts')
  await page.evaluate('bench.open()')
})

/** Once the picture rests, as grey values: a little blurred, since letters may lie a part of a pixel beside their place. */
async function settled(): Promise<Buffer> {
  let before: Buffer | null = null
  for (;;) {
    await page.waitForTimeout(600)
    const now = await sharp(await page.screenshot())
      .greyscale()
      .blur(2)
      .raw()
      .toBuffer()
    // Two equal pictures in a row, 600 ms apart, count as rest. The first round can't match, as
    // there is nothing before it.
    if (before?.equals(now)) return now
    before = now
  }
}

test.each([
  ['a running program recolours', 'bench.run()', 'bench.stop()'],
  ['edits and steps back leave', 'bench.changeMind()', ''],
])('what %s piece by piece looks as if it were drawn at once', async (_, change, end) => {
  await page.evaluate(change)
  const inPieces = await settled()
  // Another size draws everything anew.
  await page.evaluate('bench.resize(800)')
  await settled()
  // Back to the height the page began with, so that both pictures have the same size and can be
  // compared index by index.
  await page.evaluate('bench.resize(844)')
  const atOnce = await settled()
  // Greys of 100 and 116 still pass as equal, 100 and 117 don't.
  const different = atOnce.filter((grey, index) => Math.abs(grey - inPieces[index]!) > 16).length
  expect(different).toBe(0)
  await page.evaluate(end)
})

test('a picture of the program shows all of it, also what is far out of sight', async () => {
  const { dataUrl, width, height } = await page.evaluate<{ dataUrl: string; width: number; height: number }>(
    'bench.exportPng()',
  )
  const picture = sharp(Buffer.from(dataUrl.split(',')[1]!, 'base64')).greyscale()
  // A strip of 20 rows just above the lower edge: for a height of 4000 it begins at 3980 − 20 =
  // 3960.
  const last = { left: 0, top: Math.round(height * 0.995) - 20, width, height: 20 }
  const pixels = await picture.extract(last).raw().toBuffer()
  expect(pixels.some((grey) => grey < 80)).toBe(true)
})
