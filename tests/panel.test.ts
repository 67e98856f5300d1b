import type { Browser, Page } from 'playwright-core'
import sharp from 'sharp'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openBrowser, PHONE } from './browser.ts'
import { openCanvasPage } from './bundle.ts'

const node = (id: string, type: string, x: number, y: number) => ({ id, x, y, data: { meta: { type } } })
/** A breaker feeds a motor; the wires have no routes yet. */
const SCENE = {
  name: 'frame',
  children: [
    { ...node('Q', 'Air3PSwitchSprite', 0, 0), children: [4, 5, 6].map((pin) => ({ id: `Q${pin}` })) },
    { ...node('M', 'ThreePhaseMotorSprite', 200, 400), children: [1, 2, 3].map((pin) => ({ id: `M${pin}` })) },
    ...[1, 2, 3].map((pin) => ({
      id: `w${pin}`,
      data: { meta: { type: 'Line' }, start: `Q${pin + 3}`, end: `M${pin}` },
    })),
  ],
}

let browser: Browser
let page: Page

beforeAll(async () => {
  browser = await openBrowser()
  page = await browser.newPage(PHONE)
  await openCanvasPage(page, 'tests/panel-page.ts')
})
afterAll(() => browser?.close())

const panel = <Answer>(call: string, ...args: unknown[]): Promise<Answer> =>
  page.evaluate(`panel.${call}(${args.map((arg) => JSON.stringify(arg)).join(', ')})`)

test('a panel is opened, zoomed and exported as a picture, and reads back as it was', async () => {
  await panel('load', JSON.stringify(SCENE))
  const before = await panel<string>('snapshot')
  await panel('zoom', 1.5)
  const { dataUrl, dataLength, message } = await panel<{ dataUrl: string; dataLength: number; message?: string }>(
    'exportPng',
    1.2,
  )
  expect([message, dataLength]).toEqual([undefined, dataUrl.length])
  const picture = sharp(Buffer.from(dataUrl.split(',')[1]!, 'base64'))
  const { width = 0, height = 0 } = await picture.metadata()
  // All of the panel, whatever the view shows of it.
  expect([width / 1.2, height / 1.2].map((length) => Math.round(length / 100))).toEqual([3, 5])
  const [red] = (await picture.stats()).channels
  expect(red!.stdev).toBeGreaterThan(20)

  expect(await panel('snapshot')).toBe(before)
  await panel('load', before)
  expect(await panel('snapshot')).toBe(before)
})
