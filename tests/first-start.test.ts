/*
 * Builds the app with its opening slides switched on, serves that build and checks the slides in a
 * browser. One test measures whether their content fits small screens; the other swipes through
 * them and follows the requests, to see that the rest of the app waits until they're finished.
 */
import { mkdtempSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { build } from 'vite'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { app, openPage, runApp } from './running-app.ts'

/** The app as it is built for those who want their users to see the slides first. */
const folder = mkdtempSync(join(tmpdir(), 'voltrune-app-'))
// The inner quotes are needed because Vite puts the defined text into the code as an expression.
// The output goes to a temporary folder, which is removed afterwards.
beforeAll(() =>
  build({
    logLevel: 'warn',
    define: { 'import.meta.env.VITE_ONBOARDING': '"true"' },
    build: { outDir: folder, copyPublicDir: false },
  }),
)
afterAll(() => rm(folder, { recursive: true, force: true }))
runApp(undefined, folder)

test.each([
  ['upright', 360, 640],
  ['lying', 568, 320],
  ['lying, under a browser’s bar', 640, 280],
])('on a small phone, %s, all that a slide tells is in sight', async (_how, width, height) => {
  const page = await openPage({ serviceWorkers: 'block', viewport: { width, height } })
  await page.goto(app.url)
  await page.getByText('通电运行').waitFor()
  const sides = (name: string) =>
    page.locator(name).evaluateAll((all) => all.map((one) => one.getBoundingClientRect().toJSON() as DOMRect))
  const [scenes, labels] = [await sides('.slide__scene'), await sides('.slide__chip')]
  expect(labels).toHaveLength(3)
  // Each label must begin at or below the lower edge of the scene with the same index, so the two
  // lists have to be in the same order.
  for (const [at, { top }] of labels.entries()) expect(top).toBeGreaterThanOrEqual(scenes[at]!.bottom)
  const [inside] = await sides('.onboarding__window')
  for (const { bottom } of await sides('.slide li')) expect(bottom).toBeLessThanOrEqual(inside!.bottom)
})

test('the slides come once, before everything else', async () => {
  // Without a service worker, requests can't be answered out of sight of the listener below.
  const page = await openPage({ serviceWorkers: 'block' })
  const asked: string[] = []
  page.on('request', (request) => asked.push(request.url()))
  await page.goto(app.url)
  await page.getByText('通电运行').waitFor()
  expect(await page.locator('.tab-bar').count()).toBe(0)

  const swipe = async (from: number, to: number) => {
    await page.mouse.move(from, 400)
    await page.mouse.down()
    await page.mouse.move(to, 400, { steps: 4 })
    await page.mouse.up()
  }
  const dots = page.getByLabel('引导页进度').locator('i')
  const current = () => dots.evaluateAll((all) => all.findIndex((dot) => dot.className.includes('on')))
  // A swipe to the right on the first slide has nowhere to go.
  await swipe(100, 300)
  expect(await current()).toBe(0)
  for (const slide of [1, 2, 3]) {
    await swipe(300, 60)
    await expect.poll(current).toBe(slide)
  }
  expect(await page.getByRole('button', { name: '跳过' }).count()).toBe(0)
  // The update is asked for once the slides are done, and then just once.
  expect(asked.filter((url) => url.includes('app-update'))).toEqual([])
  await page.getByRole('button', { name: '开始使用' }).click()

  await page.locator('.tab-bar').waitFor()
  await expect.poll(() => asked.filter((url) => url.includes('app-update')).length).toBe(1)
  // After a reload the home page's button can be clicked without passing the slides again.
  await page.reload()
  await page.getByRole('button', { name: '家庭电路工坊' }).click()
  await page.waitForURL(/editor\/index\?id=&sceneType=1/)
})
