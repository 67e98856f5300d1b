import { expect, test } from 'vitest'
import { PHONE, startAt } from './browser.ts'
import { app, browser, runApp } from './running-app.ts'
import { signIn } from './sign-in.ts'
import { trainee } from './trainee.ts'

runApp()

test('a phone of 2021 signs in and draws wires', async () => {
  const page = await browser.newPage(PHONE)
  // What its browser doesn't have.
  await page.addInitScript(() => {
    const missing: [object, string][] = [
      ...['at', 'findLast', 'findLastIndex', 'toReversed', 'toSorted', 'toSpliced', 'with'].map(
        (name): [object, string] => [Array.prototype, name],
      ),
      [String.prototype, 'at'],
      [Object, 'hasOwn'],
      [AbortSignal, 'timeout'],
      [CanvasRenderingContext2D.prototype, 'roundRect'],
      [crypto, 'randomUUID'],
      ...['structuredClone', 'BroadcastChannel', 'OffscreenCanvas'].map((name): [object, string] => [globalThis, name]),
    ]
    for (const [owner, name] of missing) Reflect.deleteProperty(owner, name)
  })
  const failures: string[] = []
  page.on('pageerror', ({ message }) => failures.push(message))
  await startAt(page, `${app.url}/#/pages/login/login`)
  await signIn(page, app, '13800000077')
  await expect.poll(() => page.url()).not.toContain('login')
  await startAt(page, `${app.url}/#/pages/editor/index`)
  await page.getByText('点“添加”放上元器件').waitFor()
  const hand = trainee(page)
  await hand.add('LampSprite', '灯泡')
  await hand.wire(['L', 'LampSprite.1'], ['N', 'LampSprite.2'])
  expect(failures).toEqual([])
})
