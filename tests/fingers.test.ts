/*
 * Sends touches to a wiring page in a phone-sized browser and reads the outcome from the scene
 * itself: how many wires there are, where the lamp is and how large the panel is drawn. The
 * gestures run on one panel, so each count builds on the one before.
 */
import { expect, test } from 'vitest'
import type { Point } from '#view/canvas/index.ts'
import type { Wiring } from './bench/wiring-page.ts'
import { drag, fingersOn, PHONE } from './browser.ts'
import { openCanvasPage } from './bundle.ts'
import { FIRST_LIGHT } from './fixtures/first-light.ts'
import { openPage, runBrowser } from './running-app.ts'

declare const wiring: Wiring

runBrowser()

test('fingers on a real screen part and join two pins, carry a device and pinch the panel', async () => {
  const page = await openPage(PHONE)
  await openCanvasPage(page, 'tests/bench/wiring-page.ts')
  await page.evaluate((scene) => wiring.load(scene), JSON.stringify(FIRST_LIGHT))
  const carry = async (from: Point, to: Point) => {
    await drag(page, from, to)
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
  const [out, into] = before.pins as [Point, Point]
  await carry(out, into)
  expect((await look()).wires).toBe(2)
  // The same two pins in the opposite direction give another wire rather than being refused.
  await carry(into, out)
  expect((await look()).wires).toBe(3)

  const { x, y, width } = before.lamp
  // Gripped 20 px below its upper edge. The finger then rises by 100 px, of which the lamp must
  // follow more than 70.
  const top = { x: x + width / 2, y: y + 20 }
  await carry(top, { x: top.x - 40, y: top.y - 100 })
  const moved = (await look()).lamp
  expect(moved.y).toBeLessThan(y - 70)

  const touch = await fingersOn(page)
  await touch('touchStart', { x: 150, y: 100 }, { x: 250, y: 100 })
  // The fingers go from 100 px apart to 160, a factor of 1.6; more than 1.3 is asked for.
  await touch('touchMove', { x: 120, y: 100 }, { x: 280, y: 100 })
  await touch('touchEnd')
  await expect.poll(async () => (await look()).scale).toBeGreaterThan(before.scale * 1.3)
})
