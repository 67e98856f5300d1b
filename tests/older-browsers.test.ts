/*
 * Takes the app through sign-in, wiring and ladder drawing in a phone-sized page whose newer
 * built-ins were deleted beforehand. The deletions are an init script, so they must be registered
 * before the first navigation; then they run ahead of the page's own code. Errors that the page
 * leaves uncaught gather along the way and fail the test at its end.
 */
import sharp from 'sharp'
import { expect, test } from 'vitest'
import { PHONE, startAt } from './browser.ts'
import { app, openPage, runApp } from './running-app.ts'
import { signIn } from './sign-in.ts'
import { openBlankPanel } from './trainee.ts'

runApp()

/** Both lack the same functions; Chromium draws on a canvas that isn't on the page, and only its context lacks some. */
const phones: [string, string, boolean][] = [
  ['iPhone', '13800000077', false],
  ['Android phone', '13800000078', true],
]
for (const [name, number, drawsOffPage] of phones)
  test(`an ${name} of 2021 signs in, draws wires and a ladder`, async () => {
    const page = await openPage(PHONE)
    // What its browser doesn't have.
    await page.addInitScript((drawsOffPage) => {
      const missing: [object, string][] = [
        ...['at', 'findLast', 'findLastIndex', 'toReversed', 'toSorted', 'toSpliced', 'with'].map(
          (name): [object, string] => [Array.prototype, name],
        ),
        [String.prototype, 'at'],
        [Object, 'hasOwn'],
        [AbortSignal, 'timeout'],
        [CanvasRenderingContext2D.prototype, 'roundRect'],
        [crypto, 'randomUUID'],
        [OffscreenCanvasRenderingContext2D.prototype, 'roundRect'],
        [HTMLElement.prototype, 'inert'],
        ...['structuredClone', 'BroadcastChannel', 'reportError'].map((name): [object, string] => [globalThis, name]),
      ]
      // The iPhone passes false and loses the constructor too; the Android phone keeps it, but its
      // context has no roundRect.
      if (!drawsOffPage) missing.push([globalThis, 'OffscreenCanvas'])
      // Where strict code would throw on a failed delete, this answers false and the loop goes on.
      for (const [owner, name] of missing) Reflect.deleteProperty(owner, name)
    }, drawsOffPage)
    const failures: string[] = []
    // Listening starts before the first page loads, so errors at start-up count as well.
    page.on('pageerror', ({ message }) => failures.push(message))
    await startAt(page, `${app.url}/#/pages/login/login`)
    await signIn(page, app, number)
    await expect.poll(() => page.url()).not.toContain('login')
    const hand = await openBlankPanel(page, app.url)
    await hand.add('LampSprite', '灯泡')
    await hand.wire(['L', 'LampSprite.1'], ['N', 'LampSprite.2'])
    await startAt(page, `${app.url}/#/pages/plc-editor/index?dialect=fx`)
    const ladder = page.locator('.render-host')
    // Spread of the grey values: an area of one colour gives 0, and lines or text raise it.
    const marks = async () =>
      (
        await sharp(await ladder.screenshot())
          .greyscale()
          .stats()
      ).channels[0]!.stdev
    await expect.poll(marks, { message: 'the ladder is blank' }).toBeGreaterThan(5)
    expect(failures).toEqual([])
    await page.close()
  })
