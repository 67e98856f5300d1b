import type { Browser, Page } from 'playwright-core'
import sharp from 'sharp'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { colourAt, openBrowser, PHONE } from './browser.ts'
import { openCanvasPage } from './bundle.ts'
import { FIRST_LIGHT } from './fixtures/first-light.ts'

const SCENE = JSON.stringify(FIRST_LIGHT)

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

interface Picture {
  dataUrl: string
  dataLength: number
  message?: string
}
const pictureIn = ({ dataUrl }: Picture) => sharp(Buffer.from(dataUrl.split(',')[1]!, 'base64'))

test('a panel is opened, zoomed and exported as a picture, and reads back as it was', async () => {
  await panel('load', SCENE)
  const before = await panel<string>('snapshot')
  await panel('zoom', 1.5)
  const exported = await panel<Picture>('exportPng', 1.2)
  expect([exported.message, exported.dataLength]).toEqual([undefined, exported.dataUrl.length])
  const { width = 0, height = 0 } = await pictureIn(exported).metadata()
  // All of the panel, whatever the view shows of it.
  expect([width / 1.2, height / 1.2].map((length) => Math.round(length / 100))).toEqual([2, 4])

  expect(await panel('snapshot')).toBe(before)
  await panel('load', before)
  expect(await panel('snapshot')).toBe(before)
})

test('on iOS an export draws the pictures that the page read, and leaves switches as they are', async () => {
  await panel('restartOnIos')
  await panel('load', SCENE)
  const terminalOfLamp = () => colourAt(page, 191, 356)
  await expect.poll(terminalOfLamp).toBe('#666666')
  await page.touchscreen.tap(65, 160)
  await expect.poll(terminalOfLamp).toBe('#ff4444')

  const { data } = await pictureIn(await panel('exportPng', 1))
    .removeAlpha()
    .raw()
    .toBuffer({ resolveWithObject: true })
  let green = 0
  for (let at = 0; at < data.length; at += 3) if (data[at] === 0 && data[at + 1] === 255) green++
  // The page made every picture green: both devices cover a good part of the panel.
  expect(green / (data.length / 3)).toBeGreaterThan(0.1)
  await expect.poll(terminalOfLamp).toBe('#ff4444')
})
