/*
 * Checks that an open app notices a new release, using a small proxy, `door`, in front of the real
 * server. Setting `renewed` makes the proxy mark file names with `~` and refuse the unmarked ones,
 * which looks to the browser like a new build. Two windows of one browser context then show that
 * one moves to the new files while the other keeps working with the old.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { text } from 'node:stream/consumers'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { noteToasts, PHONE, pressOnTop as press, untilTold } from './browser.ts'
import { app, browser, runApp } from './running-app.ts'

runApp()

/** Passes on what the server has. Once it is renewed, all files have other names, and those of before are gone. */
let renewed = false
const SLOW_MS = 4000
const door = createServer(async (request, answer) => {
  const { url = '/', method = 'GET' } = request
  if (renewed && url === '/') await new Promise((resolve) => setTimeout(resolve, SLOW_MS))
  // A script or style sheet is gone when its mark does not fit the state: names with `~` before
  // the renewal, names without it afterwards.
  const isGone = /^\/assets\/.*\.(js|css)$/.test(url) && url.includes('~') !== renewed
  const body = method === 'GET' ? undefined : await text(request)
  const found = await fetch(app.url + (isGone ? '/gone' : url.replace('~', '')), { method, body })
  const type = found.headers.get('content-type') ?? ''
  const content = Buffer.from(await found.arrayBuffer())
  // `index-AbCd1234.js` becomes `index-AbCd1234~.js`, and `app-` followed by twelve hex digits
  // gets the mark after its hyphen. The request above strips the mark again, as the real server
  // does not know it.
  const rename = (code: string) =>
    code.replace(/(-[\w-]{8})\.(js|css)\b/g, '$1~.$2').replace(/\bapp-(?=[0-9a-f]{12}\b)/, 'app-~')
  answer.writeHead(found.status, { 'content-type': type, 'cache-control': 'no-store' })
  answer.end(renewed && /html|script|css/.test(type) ? rename(content.toString()) : content)
})
beforeAll(() => new Promise<void>((resolve) => void door.listen(0, resolve)))
afterAll(() => void door.close())

test('an app that was opened before its server was renewed is opened anew, also on a slow line', async () => {
  const phone = await browser.newContext({ ...PHONE, deviceScaleFactor: 1 })
  await phone.addInitScript(noteToasts)
  const page = await phone.newPage()
  await page.goto(`http://localhost:${(door.address() as AddressInfo).port}`)
  // Once a service worker controls the page, the app can be served without the network, which the
  // offline reload at the end depends on.
  await page.waitForFunction(() => navigator.serviceWorker.controller)
  const other = await phone.newPage()
  await other.goto(page.url())
  await press(page, '我的')
  await press(page, /^检查更新/)
  await untilTold(page, '已经是最新版')

  renewed = true
  await press(page, /^检查更新/)
  await press(page, '稍后更新')
  await press(page, /^检查更新/)
  await press(page, '立即更新')
  await page.locator('script[src*="~"]').waitFor({ state: 'attached' })
  await press(page, /^检查更新/)
  await untilTold(page, '已经是最新版')

  // The other window goes on with what it has, which the server has no more.
  await press(other, '我的')
  await press(other, /^帮助中心/)
  await press(other, /^怎样删除一根线/)
  expect(await other.locator('script[src*="~"]').count()).toBe(0)

  await phone.setOffline(true)
  await page.reload()
  await page.getByText('检查更新').waitFor()
})
