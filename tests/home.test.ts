import { expect, test } from 'vitest'
import { untilOpen } from './browser.ts'
import { app, openPage, runApp } from './running-app.ts'
import { trainee } from './trainee.ts'

runApp()

test('the app opens on its home page, and asks no other server, not even for icons that a broken line keeps away', async () => {
  const page = await openPage({ serviceWorkers: 'block' })
  const addresses: string[] = []
  page.on('request', (request) => addresses.push(request.url()))
  await page.route(/woff2/, (route) => route.abort())
  await page.goto(app.url)
  await expect.poll(() => page.textContent('main')).toContain('家庭电路工坊')
  await page.evaluate(() => document.fonts.load('16px vant-icon').catch(() => {}))
  expect(addresses).toContainEqual(expect.stringContaining('woff2'))
  expect(addresses.filter((address) => !address.startsWith(app.url))).toEqual([])
})

test('once opened, the app starts without a network too, and its devices can be seen', async () => {
  const page = await openPage()
  await page.goto(app.url)
  await page.waitForFunction(() => navigator.serviceWorker.controller)
  // The worker took over after the tab bar was drawn; its pictures are fetched once more for later.
  const tabIcon = () => caches.match('/static/img/icon/home-select.png').then(Boolean)
  await expect.poll(() => page.evaluate(tabIcon)).toBe(true)
  // So are the icons of pages that weren't opened.
  const icon = () => caches.match('/pages/schema-editor/static/rotate-dark.png').then(Boolean)
  await expect.poll(() => page.evaluate(icon)).toBe(true)
  // Devices that nobody has seen yet are there too, after a while.
  const device = () => caches.match('/sprite/ac-contactor.png').then(Boolean)
  await expect.poll(() => page.evaluate(device)).toBe(true)
  await page.context().setOffline(true)
  await page.reload()
  await expect.poll(() => page.textContent('main')).toContain('家庭电路工坊')
  const drawn = (icon: Element) => (icon as HTMLImageElement).naturalWidth
  await expect.poll(() => page.locator('.tab-bar img').first().evaluate(drawn)).toBeGreaterThan(0)
  // Wires find their way too.
  const worker = page.waitForEvent('worker')
  await page.getByRole('button', { name: '家庭电路工坊' }).click()
  expect((await worker).url()).toMatch(/path-worker$/)
  await untilOpen(page)
  // So do drives, whose code comes only when one is wanted.
  await trainee(page).add('V20Sprite', 'V20')
})
