import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { JsonCompressor } from '#common/json-compressor.ts'
import { EXERCISES } from '#content/exercises/index.ts'
import { prepareExercise } from '#pages/editor/scene/exercise.ts'
import { mapPoint, type Point } from '#view/canvas/index.ts'
import { TestPage } from '#view/wiring/controller/testing/test-page.ts'
import { colourAt, PHONE, press } from './browser.ts'
import { app, browser, runApp } from './running-app.ts'
import { signIn } from './sign-in.ts'

runApp()

/** Where an opened exercise has its terminals ("SA.1" is the first of SA) and devices: the same view fits the same panel. */
async function placesOn(page: Page, key: string): Promise<(name: string) => Point> {
  const { x, y, width, height } = (await page.locator('.render-host').boundingBox())!
  const { config } = EXERCISES.find((exercise) => exercise.key === key)!
  const { sceneJson } = prepareExercise(JsonCompressor.decompress(config))
  const twin = new TestPage('web')
  twin.room = { width, height }
  await twin.wait()
  await twin.send('scene.load', { sceneJson, fitView: true }).wait()
  const { app: canvas, panel } = twin.view.controller!
  return (name) => {
    const pin = panel.pins.get(name.replace('.', '#'))
    const { bounds } = [...panel.devices()].find(({ alias }) => alias === name) ?? {}
    const at = pin?.centre ?? { x: bounds!.x + bounds!.width / 2, y: bounds!.y + bounds!.height / 2 }
    const seen = mapPoint(canvas.scene.matrix, at)
    return { x: x + seen.x, y: y + seen.y }
  }
}

test('a trainee finds an exercise, wires it, is told which wire is wrong, and gets it right', async () => {
  const page = await browser.newPage(PHONE)
  await page.goto(`${app.url}/#/pages/login/login`)
  await signIn(page, app, '13800000081')
  await page.waitForURL(/pages\/index\/index/)
  await page.getByText('低压实操模拟').click()
  await page.getByText('低压实操', { exact: true }).click()
  await page.getByText('一个开关控制一盏灯').click()
  await press(page, '实操练习')
  await page.waitForURL(/pages\/editor/)
  await page.locator('.editor__wait').waitFor({ state: 'detached' })

  const place = await placesOn(page, 'step-lamp-and-switch')
  const tap = async (...names: string[]) => {
    for (const name of names) await page.touchscreen.tap(place(name).x, place(name).y)
  }
  await tap('QF.2', 'SA.1', 'SA.1', 'EL.1', 'N', 'EL.2')
  await press(page, '校验')
  const findings = page.locator('.findings')
  await findings.getByText('单开单控(SA) 进线端子L 与 灯泡(EL) L 之间接错').waitFor()
  await press(page, '收起')
  // Joining two terminals again takes the wire away.
  await tap('SA.1', 'EL.1', 'SA.2', 'EL.1')
  await press(page, '校验')
  await findings.getByText('接线正确').waitFor()
  await press(page, '收起')
  const bulb = () => colourAt(page, place('EL').x, place('EL').y - 20)
  const dark = await bulb()
  await tap('QF')
  expect(await bulb()).toBe(dark)
  await tap('SA')
  await expect.poll(bulb).toMatch(/^#f/)

  await page.goBack()
  await press(page, '原理学习')
  await page.waitForURL(/pages\/schema-editor/)
  await page.getByRole('button', { name: '分析' }).waitFor()
})
