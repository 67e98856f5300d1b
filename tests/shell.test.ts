/*
 * Walks through what surrounds the editors in a real browser: the home page, the account pages,
 * the way back after a reload, update prompts, a slow device storage and addresses carried in
 * links. The tests share the app that `runApp` provides, except the forced update, which starts a
 * second one with settings of its own. Where storage or the installed version matters, a script is
 * planted with `addInitScript`, which takes effect at the next load, so it has to be added before
 * the navigation that it is meant for.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { operate } from '#server/operator/commands.ts'
import { pressOnTop as press, startAt, untilTold } from './browser.ts'
import { app, openPage, openSignedIn, runApp } from './running-app.ts'
import { startApp } from './server.ts'
import { signIn } from './sign-in.ts'
import { leaveStored, readStored } from './storage.ts'
import { addDevice, openBlankPanel } from './trainee.ts'

runApp()

test('the home page leads to the panel at once, to a film and to what others have built', async () => {
  const page = await openPage()
  await page.goto(app.url)
  await press(page, /^工业电路工坊/)
  await page.waitForURL(/editor\/index\?id=&sceneType=2$/)
  await page.goBack()

  // Whether it plays is up to the browser: not each can read the format that phones do.
  const video = page.waitForResponse(/guide.*\.mp4$/)
  // The wait for the response is set up before the press and awaited after it; a response that
  // arrived before anyone listened would be missed.
  await press(page, '实物接线教学视频')
  expect((await video).ok()).toBe(true)
  // It falls silent at once, and goes with its card.
  const isSilent = await page
    .getByRole('button', { name: '关闭', exact: true })
    .evaluate(async (button: HTMLElement) => {
      // Click and look happen inside the page, one animation frame apart. With a round trip
      // between them the card might already be gone, and then `querySelector` finds no video, the
      // result is undefined and the check for true fails.
      button.click()
      await new Promise(requestAnimationFrame)
      return document.querySelector('video')?.paused
    })
  expect(isSilent).toBe(true)
  await expect.poll(() => page.locator('video').count()).toBe(0)

  await press(page, /^接线圈/)
  await page.getByRole('tab', { name: '热门', selected: true }).waitFor()
})

test('a trainee finds their account, the releases and the small print under 我的', async () => {
  const page = await openPage()
  await page.goto(app.url)
  await press(page, '我的')
  await page.getByText('更多功能登录后体验').waitFor()
  // `count` does not wait, so the line above first makes sure that the signed-out page is there;
  // on a page still loading, 0 would prove nothing.
  expect(await page.getByText('账号设置').count()).toBe(0)
  await press(page, /^检查更新/)
  await untilTold(page, '已经是最新版')

  // What needs an account leads to the login page, and from there on to what was asked for.
  await press(page, /^更新日志/)
  await signIn(page, app, '13800000011')
  await page.getByRole('heading', { name: 'Voltrune 0.1' }).waitFor()
  await page.getByText('已经到底了').waitFor()
  await page.goBack()
  await page.getByText('账号设置').waitFor()

  await press(page, /^帮助中心/)
  await press(page, /^怎样删除一根线/)
  await press(page, /^怎样删除元件/)
  await page.getByText('点一下这根线').waitFor()
  await page.goBack()

  await press(page, /^关于/)
  await press(page, /^隐私政策/)
  // The policy is a document of its own in an iframe, so its heading is sought there, while the
  // title checked next belongs to the page around it.
  await page.frameLocator('iframe').getByRole('heading', { name: 'Voltrune 隐私政策' }).waitFor()
  expect(await page.title()).toBe('隐私政策')
})

// Each row holds a route, the tab to open there, and a selector for things on that tab that lead
// to another page.
test.each([
  ['pages/practice/practice', '低压实操', '.practice-card__text'],
  ['pages/index/study-index', '元件百科', '.study__components button'],
  ['pages/workssquare/works-square', '发现', '.pager button'],
])('after a reload the way back to %s leads to the tab that was open: %s', async (path, name, items) => {
  const page = await openPage()
  await startAt(page, `${app.url}/#/${path}`)
  await page.getByRole('tab', { name }).click()
  const tab = page.getByRole('tab', { name, selected: true })
  await tab.waitFor()
  // Matches inside an inert part are passed over, so the click falls on something that can be
  // used.
  await page.locator(items).and(page.locator(':not([inert] *)')).first().click()
  // The reload has to hit the page that was opened, not the list; it drops what the list held in
  // memory, and the tab must still come back.
  await expect.poll(() => page.url()).not.toContain(path)
  await page.reload()
  await page.locator('.page').first().waitFor()
  await page.goBack()
  await tab.waitFor()
})

test('a trainee whose account gets a school’s code finds its exercises on the home page', async () => {
  const page = await openSignedIn('13800000012')
  await page.getByText('低压实操模拟').waitFor()
  // The command works on the same database as the running server, so a reload of the page is
  // enough to show the result.
  await operate(app.db, ['channel', 'demo', '13800000012'])
  await page.reload()
  await press(page, /^示例班级实操模拟/)
  await page.waitForURL(/practice\?channel_code=demo$/)
})

test('a forced update is offered until it is installed', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'voltrune-releases-'))
  const releasesFile = join(folder, 'releases.json')
  // Version code 99 is above the 1 that the page claims below to have installed, so there is
  // something to offer.
  const release = { platform: 'android', mode: 'native', versionCode: 99, versionName: '9.9', forceUpdate: true }
  await writeFile(
    releasesFile,
    JSON.stringify([{ ...release, packageUrl: `${app.url.replace('http', 'https')}/store` }]),
  )
  const updating = await startApp({ fetch, settings: { releasesFile } })
  const page = await openPage()
  // Only installed apps are offered packages.
  await page.addInitScript("window.nativeHost = { package: { appId: 'voltrune', version: '1.0', versionCode: 1 } }")
  await page.goto(updating.url)
  await page.getByText('发现新版本 9.9').waitFor()
  expect(await page.getByText('稍后更新').count()).toBe(0)
  const store = page.context().waitForEvent('page')
  await page.getByRole('button', { name: '立即更新' }).click()
  await (await store).close()
  // Going to the store closes the prompt, but the installed version is still 1, so the next visit
  // to the home page has to bring it back.
  await page.getByText('发现新版本 9.9').waitFor({ state: 'detached' })
  await press(page, '我的')
  await press(page, '首页')
  await page.getByText('发现新版本 9.9').waitFor()
  await updating.close()
  await rm(folder, { recursive: true })
})

test('a storage that does not answer at first holds nobody up, and no draft that lies there is lost', async () => {
  const page = await openPage()
  await page.goto(app.url)
  await page.getByText('家庭电路工坊').waitFor()
  // The app must have started once before this: `leaveStored` opens the database as it finds it
  // and creates no object store.
  await leaveStored(page, 'draft_work_1', 'an older drawing')
  await page.addInitScript(() => {
    const open = indexedDB.open.bind(indexedDB)
    const silent = { storage: true }
    Object.assign(globalThis, { silent })
    // A bare object stands in for the request: neither its success nor its error handler is ever
    // called, so whoever waits for it gets no answer. The flag sits on `globalThis` so that the
    // test can turn it off later.
    indexedDB.open = (...wanted) => (silent.storage ? ({} as IDBOpenDBRequest) : open(...wanted))
  })
  await openBlankPanel(page, app.url)
  await addDevice(page, '插座')
  await page.evaluate(() => Object.assign((globalThis as unknown as { silent: object }).silent, { storage: false }))
  await expect.poll(() => readStored(page, 'draft_work_1')).toContain('ReceptacleSprite')
  // The new drawing has taken the key `draft_work_1`, and the older one must have moved to
  // `draft_work_1_2` by the time the new one can be read there.
  expect(await readStored(page, 'draft_work_1_2')).toBe('an older drawing')
})

test('a start whose first question to the storage is lost asks again before it goes on without', async () => {
  const page = await openPage()
  await page.goto(app.url)
  await page.getByText('家庭电路工坊').waitFor()
  await leaveStored(page, 'draft_work_1', 'an older drawing')
  await page.addInitScript(() => {
    const open = indexedDB.open.bind(indexedDB)
    let asked = 0
    // `asked++` gives 0 for the first call, which gets a request that never answers; from the
    // second call on, the real `open` runs.
    indexedDB.open = (...wanted) => (asked++ ? open(...wanted) : ({} as IDBOpenDBRequest))
  })
  await startAt(page, `${app.url}/#/pages/editor/index?sceneType=1`)
  await page.getByText('是否恢复上次未保存的作品？').waitFor()
})

test('a link to the app cannot make it show somebody else’s page or picture', async () => {
  const page = await openPage()
  const legal = `${app.url}/legal/privacy.html`
  // Nothing, another host, then the app's own document with a query, with a stray percent sign,
  // and with a user name before the host. Encoding below keeps each intact on its way through the
  // link.
  for (const url of ['', 'https://example.com/', `${legal}?x=1`, `${legal}%`, legal.replace('//', '//user@')]) {
    await startAt(page, `${app.url}/#/pages/webview/index?title=Bank&url=${encodeURIComponent(url)}`)
    await untilTold(page, '页面地址无效')
    expect(await page.locator('iframe').count()).toBe(0)
  }
  await page.getByText('家庭电路工坊').waitFor()

  const asked: string[] = []
  page.on('request', (request) => asked.push(request.url()))
  const foreign = `http://localhost:1/picture.png`
  await startAt(page, `${app.url}/#/pages/workssquare/personal-homepage?userName=Li&avatar=${foreign}`)
  await page.getByText('Li', { exact: true }).waitFor()
  // In CSS, `\72` is an escape for the letter r, so the value reads as `url(...)` to a style sheet
  // although the text does not contain that word.
  const escaped = encodeURIComponent(`u\\72l(${foreign})`)
  await startAt(page, `${app.url}/#/pages/workssquare/work-detail?id=none&cycleColor=${escaped}`)
  await untilTold(page, '获取作品详情失败')
  expect(asked.filter((url) => !url.startsWith(app.url))).toEqual([])
})
