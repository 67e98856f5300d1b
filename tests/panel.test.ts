/*
 * Drives the panel's view without the app around it: a small page plays the host, and the tests
 * send it named commands and wait for the events that answer. The tests share one page, opened
 * once, so what one leaves behind is there for the next. Each of them therefore loads its own
 * scene first.
 */
import type { Page } from 'playwright-core'
import sharp from 'sharp'
import { beforeAll, expect, test } from 'vitest'
import type { Commands, Events } from '#view/wiring/commands.ts'
import { colourAt, PHONE } from './browser.ts'
import { openCanvasPage } from './bundle.ts'
import { FIRST_LIGHT } from './fixtures/first-light.ts'
import { openPage, runBrowser } from './running-app.ts'

runBrowser()

let page: Page
beforeAll(async () => {
  page = await openPage(PHONE)
  await openCanvasPage(page, 'tests/panel-page.ts')
  // The text evaluates to a promise, which evaluate waits for: no command goes out before the view
  // has reported that it is ready.
  await page.evaluate('panel.ready')
})

/**
 * The call is built as text. Without a payload the last part joins as nothing, as in
 * panel.ask("scene.loaded","scene.load",), and the trailing comma is legal, so the payload arrives
 * as undefined.
 */
const ask = <Answer extends keyof Events, Type extends keyof Commands>(
  answer: Answer,
  type: Type,
  payload?: Commands[Type],
): Promise<Events[Answer]> =>
  page.evaluate(`panel.ask(${[answer, type, payload].map((part) => JSON.stringify(part)).join()})`)

const load = (scene: object) => ask('scene.loaded', 'scene.load', { sceneJson: JSON.stringify(scene) })
const snapshot = async () =>
  (await ask('scene.snapshot.result', 'scene.snapshot.request', { requestId: 'snapshot' })).sceneJson
/**
 * A child counts as a wire when its data has a start. Every child needs a data object, or the
 * filter throws.
 */
const wiresIn = (sceneJson: string) =>
  JSON.parse(sceneJson).children.filter(({ data }: { data: { start?: string } }) => data.start)
const exportPng = async (request: Partial<Commands['export.png']> = {}) => {
  // A message is expected to be absent; if there is one, the failed assertion shows its text.
  const { dataUrl, message } = await ask('export.png.result', 'export.png', { requestId: 'png', ...request })
  expect(message).toBeUndefined()
  return sharp(Buffer.from(dataUrl.split(',')[1]!, 'base64'))
}

test('a panel is opened, zoomed and exported as a picture, and reads back as it was', async () => {
  await load(FIRST_LIGHT)
  // Taken from the view, not from the fixture: later snapshots are compared as text, where even
  // the order of keys counts.
  const before = await snapshot()
  await ask('runtime.status', 'viewport.zoom', { scale: 1.5 })
  const { width = 0, height = 0 } = await (await exportPng({ pixelRatio: 1.2 })).metadata()
  // All of the panel, whatever the view shows of it.
  expect([width / 1.2, height / 1.2].map((length) => Math.round(length / 100))).toEqual([2, 4])

  // Neither the zoom nor the export may leave a trace in the scene.
  expect(await snapshot()).toBe(before)
  await load(JSON.parse(before))
  expect(await snapshot()).toBe(before)
})

test('a finger draws the wire that is missing: the checker agrees, a replay brings it back, undo takes it away', async () => {
  await ask('runtime.ready', 'runtime.init')
  // Data of all the wires, read before one is left out below: this is what the checker compares
  // with.
  const originalLines = wiresIn(JSON.stringify(FIRST_LIGHT)).map(({ data }: { data: unknown }) => data)
  await load({ ...FIRST_LIGHT, children: FIRST_LIGHT.children.filter(({ id }) => id !== 'wireHLN') })
  const check = async () =>
    (await ask('editor.verify.result', 'editor.verify.run', { originalLines, pinToComponentMap: {} })).result
  expect(await check()).toMatchObject({ missing: 1 })

  // The mouse does what a finger does, and can be slow.
  await page.mouse.move(233, 337)
  await page.mouse.down()
  // Ten moves on the way, so that the view sees a drag rather than one jump.
  await page.mouse.move(285, 45, { steps: 10 })
  await page.mouse.up()
  await expect.poll(check).toMatchObject({ missing: 0, details: [] })

  // Not awaited yet: the waiter must stand before the replay can report, and the rate is changed
  // meanwhile.
  const replayed = ask('editor.line.stats', 'editor.traceback.start')
  await ask('editor.traceback.state', 'editor.traceback.rate.set', { rate: 50 })
  expect(await replayed).toMatchObject({ reason: 'editor.traceback.replay', lineCount: 3 })
  await ask('editor.traceback.state', 'editor.traceback.stop')
  await ask('editor.history.restored', 'history.undo')
  // Undo takes the drawn wire from the three again, which leaves the two that were loaded.
  expect(wiresIn(await snapshot())).toHaveLength(2)
})

test('on iOS an export draws the pictures that the page read, and leaves switches as they are', async () => {
  await ask('runtime.ready', 'runtime.init', { runtimePlatform: 'ios' })
  await load(FIRST_LIGHT)
  const terminalOfLamp = () => colourAt(page, 191, 356)
  await expect.poll(terminalOfLamp).toBe('#666666')
  // Operates the switch: the lamp's terminal goes from grey to red once the supply reaches it.
  await page.touchscreen.tap(65, 160)
  await expect.poll(terminalOfLamp).toBe('#ff4444')

  const pixels = await (await exportPng()).removeAlpha().raw().toBuffer()
  let green = 0
  // Without alpha a pixel takes three bytes, so the step is 3; red must be 0 and green 255, while
  // blue isn't looked at.
  for (let at = 0; at < pixels.length; at += 3) if (pixels[at] === 0 && pixels[at + 1] === 255) green++
  // The page made every picture green: both devices cover a good part of the panel.
  expect(green / (pixels.length / 3)).toBeGreaterThan(0.1)
  // Still red: the export has not put the switch back.
  await expect.poll(terminalOfLamp).toBe('#ff4444')
})
