/*
 * Checks in a real browser what the canvas has drawn. The strings given to evaluate run in the
 * browser, where "page" is a global of the opened page and not the Playwright variable of the same
 * name. The tests share one browser page, opened once at a device scale factor of 1, so they run
 * on whatever the ones before have left there; the test of sharpness opens its own at factor 3.
 * Some judge by the numbers that come back, others by colours or a screenshot taken from outside.
 */
import type { Page } from 'playwright-core'
import sharp from 'sharp'
import { beforeAll, expect, test } from 'vitest'
import { colourAt, coloursAt } from './browser.ts'
import { openCanvasPage } from './bundle.ts'
import { browser, runBrowser } from './running-app.ts'

runBrowser()

let page: Page
beforeAll(async () => {
  page = await openCanvas(1)
})

async function openCanvas(deviceScaleFactor: number) {
  const page = await browser.newPage({ viewport: { width: 400, height: 800 }, deviceScaleFactor })
  await openCanvasPage(page, 'tests/canvas-page.ts')
  return page
}

test('drawing only what changed gives the same picture as drawing everything', async () => {
  expect(await page.evaluate('page.drawnInPieces(30)')).toBe(0)
})

test('where parts of a busy thing change, it always looks as if drawn anew', async () => {
  expect(await page.evaluate('page.changesInParts(40)')).toBe(0)
})

test('under a moving finger the view shows what a new drawing would', async () => {
  expect(await page.evaluate('page.drawnUnderway(60)')).toBe(0)
})

test('what can wait is drawn when the canvas says so, whatever happens to the view meanwhile', async () => {
  expect(await page.evaluate('page.drawnLate(60)')).toBe(0)
})

test('what is taken away at the edge of the drawing leaves nothing behind', async () => {
  expect(await page.evaluate('page.leavesNothing()')).toBe(true)
})

test('a ground that two fingers scale stays in one piece', async () => {
  await page.evaluate('page.spreadOnBlack()')
  const shot = await page.screenshot({ clip: { x: 50, y: 50, width: 300, height: 700 } })
  // Alpha has to go first: an opaque picture has 255 there, and the maximum over the channels
  // would be that on any ground. One light pixel in one channel is enough to fail, so a thin gap
  // between pieces is found too.
  const { channels } = await sharp(shot).removeAlpha().stats()
  expect(Math.max(...channels.map(({ max }) => max))).toBeLessThan(12)
})

test('on the overlay lines are closed, and what is longer than any canvas shows', async () => {
  await page.evaluate('page.showAbove()')
  expect(await colourAt(page, 100, 150)).toBe('#ff0000')
  expect(await colourAt(page, 300, 300)).toBe('#0000ff')
})

test('dashes run on both layers, and only while they are seen', async () => {
  for (const layer of ['scene', 'overlay']) {
    // Both layers must pass in turn. A running dash has to give more than five frames while seen,
    // but not a single one while hidden.
    const { seen, hidden } = await page.evaluate<{ seen: number; hidden: number }>(`page.framesOfDashes('${layer}')`)
    expect(seen).toBeGreaterThan(5)
    expect(hidden).toBe(0)
  }
})

test('what moves by itself or lies under something is drawn piece by piece, what a finger changes at once', async () => {
  const seen = await page.evaluate<Record<'alone' | 'touched' | 'covered', number>>('page.piecesInFrame()')
  // The number for the touched case may vary, so here it only has to be a number; the next line
  // sets its lower bound.
  expect(seen).toEqual({ alone: 1, touched: expect.any(Number), covered: 1 })
  expect(seen.touched).toBeGreaterThan(1)
})

test('the drawn picture follows the wheel, and is drawn anew once that rests', async () => {
  const { turning, resting } = await page.evaluate<{ turning: number; resting: number }>('page.followsWheel()')
  // While the wheel turns, rounding is let through up to 0.0005; at rest the value must be exactly
  // 1.
  expect(turning).toBeCloseTo(1, 3)
  expect(resting).toBe(1)
})

test('the drawn picture follows two fingers without a new drawing', async () => {
  expect(await page.evaluate('page.followsFingers()')).toEqual({ x: -100, y: -300, scale: 2 })
})

test('a disc that turns is drawn but a few times, and what lies over it stays there', async () => {
  expect(await page.evaluate('page.turnsDisc()')).toBeLessThan(15)
  const places = [
    { x: 120, y: 120 },
    { x: 180, y: 120 },
    // Under the pane, on the disc and beside it.
    { x: 120, y: 150 },
    { x: 180, y: 150 },
    { x: 95, y: 150 },
  ]
  // Read before drawAnew, which replaces the picture to be judged. Only the first two places have
  // fixed colours; the others just have to be the same after a full drawing.
  const turned = await coloursAt(page, places)
  expect(turned.slice(0, 2)).toEqual(['#000000', '#ffffff'])
  await page.evaluate('page.drawAnew()')
  expect(await coloursAt(page, places)).toEqual(turned)
})

test('what a finger lifts is seen a little less sharply at first, for the sake of speed', async () => {
  const phone = await openCanvas(3)
  // The second number equals the device scale factor of 3 given above, the first stays below it.
  expect(await phone.evaluate('page.sharpens()')).toEqual([2, 3])
})

test('what a finger carries off is no longer seen where it was, not even for a frame', async () => {
  const [red, blue, ground] = ['255,0,0', '0,0,255', '255,255,255']
  expect(await page.evaluate('page.carriesOff()')).toEqual([blue, blue, ground, ground, red, red])
})

test('what can wait comes a frame after what a finger has lifted', async () => {
  expect(await page.evaluate('page.comesLater()')).toEqual([1, 2, 2, 1, 2, 2])
})
