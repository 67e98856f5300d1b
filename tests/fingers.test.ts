import type { Browser } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Wiring } from './bench/wiring-page.ts'
import { openBrowser, PHONE } from './browser.ts'
import { openCanvasPage } from './bundle.ts'
import { FIRST_LIGHT } from './fixtures/first-light.ts'

declare const wiring: Wiring

let browser: Browser
beforeAll(async () => {
  browser = await openBrowser()
})
afterAll(() => browser?.close())

interface Place {
  x: number
  y: number
}

test('fingers on a real screen part and join two pins, carry a device and pinch the panel', async () => {
  const page = await browser.newPage(PHONE)
  await openCanvasPage(page, 'tests/bench/wiring-page.ts')
  await page.evaluate((scene) => wiring.load(scene), JSON.stringify(FIRST_LIGHT))
  const devtools = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: Place[]) =>
    devtools.send('Input.dispatchTouchEvent', { type, touchPoints: touchPoints.map((at, id) => ({ ...at, id })) })
  const drag = async (from: Place, to: Place) => {
    await touch('touchStart', from)
    for (let step = 1; step <= 5; step++)
      await touch('touchMove', { x: from.x + ((to.x - from.x) * step) / 5, y: from.y + ((to.y - from.y) * step) / 5 })
    await touch('touchEnd')
    await page.evaluate(() => wiring.scenes.snapshot())
  }
  const look = () =>
    page.evaluate(() => ({
      wires: wiring.panel.lines.lineMap.size,
      lamp: wiring.panel.device('theLamp')!.node.bounds(),
      scale: wiring.app.scene.scale,
      pins: ['qf1pin2', 'hl1pin1'].map((id) => wiring.app.scene.fromLocal(wiring.panel.pins.get(id)!.centre)),
    }))

  const before = await look()
  const [out, into] = before.pins as [Place, Place]
  await drag(out, into)
  expect((await look()).wires).toBe(2)
  await drag(into, out)
  expect((await look()).wires).toBe(3)

  const { x, y, width } = before.lamp
  const top = { x: x + width / 2, y: y + 20 }
  await drag(top, { x: top.x - 40, y: top.y - 100 })
  const moved = (await look()).lamp
  expect(moved.y).toBeLessThan(y - 70)

  await touch('touchStart', { x: 150, y: 100 }, { x: 250, y: 100 })
  await touch('touchMove', { x: 120, y: 100 }, { x: 280, y: 100 })
  await touch('touchEnd')
  expect((await look()).scale).toBeGreaterThan(before.scale * 1.3)
})
