/*
 * Lets two users publish, find, like, copy, report and block on a server that runs as a process of
 * its own. `beforeAll` makes the data folder, starts the server on it and reads the address from
 * what it prints. `restart` kills that process and puts another in `app`, over the same folder and
 * port, so helpers must read `app` when they are called and not keep an earlier one. The single
 * test is one long story: its steps build on the works and counts left by those before.
 */
import type { Page } from 'playwright-core'
import { beforeAll, expect, test } from 'vitest'
import { pressOnTop as press, startAt, untilOpen, untilTold } from './browser.ts'
import { openPage, runBrowser } from './running-app.ts'
import { dataFolder, kill, startServer } from './server-process.ts'
import { signIn, signInAtHome } from './sign-in.ts'
import { addDevice, openBlankPanel } from './trainee.ts'

runBrowser()

let folder: string
let app: ReturnType<typeof startServer>
let url: string
beforeAll(async () => {
  folder = await dataFolder()
  app = startServer(folder)
  url = await app.wait(/open at (\S+)/)
})

/** A power cut, after which the server comes back at the same address. */
async function restart() {
  await kill(app.server)
  // The old process has ended by now, as `kill` waits for its exit. Keeping the port leaves `url`
  // and the pages already open valid.
  app = startServer(folder, new URL(url).port)
  // The new process has a printed text of its own, which begins empty, so the line from the first
  // start cannot satisfy this wait.
  await app.wait(/(open at)/)
}

const card = (page: Page, title: string) => page.locator('article').filter({ hasText: title })
const openSquare = (page: Page, square: string) => startAt(page, `${url}/#/pages/workssquare/${square}`)

async function openSignedIn(phoneNumber: string): Promise<Page> {
  const page = await openPage()
  await signInAtHome(page, { url, codes: app.codes }, phoneNumber)
  return page
}

/** Saves what is open for everybody to see, which ends among the user's own works. */
async function publish(page: Page, title: string) {
  await page.getByRole('button', { name: /^保存/ }).click()
  await page.locator('.kit-popup input').fill(title)
  await press(page, '发布')
  await card(page, title).waitFor()
}

/** One of the works that every square begins with. */
const STARTER = '红绿灯'
/**
 * The title is full of characters that mean something in an address, such as `&`, `%`, `#` and
 * `?`; put into a link unescaped, it would arrive cut short or changed.
 */
const PANEL = '电灯 & 100% #1?isRefWork='

test('what one user publishes from each editor another finds, runs, keeps and builds upon, until they block its maker; all of it outlives a power cut', async () => {
  const maker = await openSignedIn('13800000051')
  await (await openBlankPanel(maker, url)).add('LampSprite', 'dp')
  // `add` leaves the palette open, unlike `addDevice`, so it is closed here before publishing.
  await press(maker, '收起')
  await publish(maker, PANEL)
  await startAt(maker, `${url}/#/pages/schema-editor/index`)
  await untilOpen(maker)
  await publish(maker, '电动机')
  await startAt(maker, `${url}/#/pages/plc-editor/index?dialect=fx`)
  await untilOpen(maker)
  await press(maker, '更多')
  await press(maker, '导入示例')
  await maker.locator('.examples .item').first().click()
  await untilTold(maker, '已导入')
  await publish(maker, '第一个程序')

  // Somebody who only looks around signs in to like a work.
  const visitor = await openPage()
  await openSquare(visitor, 'works-square')
  await visitor.getByRole('tab', { name: '我的' }).click()
  await visitor.getByRole('button', { name: '去登录' }).waitFor()
  await visitor.getByRole('tab', { name: '热门' }).click()
  await card(visitor, PANEL).getByRole('button').first().click()
  await press(visitor, '点赞')
  await signIn(visitor, app, '13800000052')
  // 点赞 is not pressed again after signing in: the press made before it has to count, and bring the
  // number to 1.
  await expect.poll(() => visitor.locator('.work__mark').first().innerText()).toBe('1')

  await openSquare(visitor, 'ladder-logic-square')
  await card(visitor, '第一个程序').getByText('三菱风格').click()
  await press(visitor, '引用编辑')
  await untilOpen(visitor)
  await press(visitor, '调试')
  await press(visitor, '运行')
  await press(visitor, '设备监控')
  await visitor.locator('.cell').filter({ hasText: 'X000' }).click()
  // Tapping input X000 has to switch output Y000 on, which shows that the copied program really
  // runs.
  await expect.poll(() => visitor.locator('.cell').filter({ hasText: 'Y000' }).locator('b').innerText()).toBe('1')

  await openSquare(visitor, 'works-square')
  await card(visitor, PANEL).getByRole('button').first().click()
  await press(visitor, '收藏')
  // The marks stand in the order of likes, keeps and shares; the last still shows its label
  // instead of a number.
  await expect.poll(() => visitor.locator('.work__mark').allInnerTexts()).toEqual(['1', '1', '分享'])
  await press(visitor, '引用编辑')
  await addDevice(visitor, '蜂鸣器')
  await publish(visitor, '会响的电灯')
  await visitor.locator('.page:not([inert]) nav').getByText('收藏').click()
  await card(visitor, PANEL).waitFor()

  // The copy is the visitor's own; the maker's work is as it was.
  await openSquare(maker, 'works-square')
  await card(maker, '会响的电灯').waitFor()
  await card(maker, PANEL).getByRole('button', { name: '收藏' }).getByText('1').waitFor()

  await card(visitor, PANEL).getByRole('button').first().click()
  await press(visitor, '作品操作')
  await press(visitor, '举报作品')
  await press(visitor, '提交举报')
  // The first attempt gives no reason and has to be turned down; the same form is then filled in
  // and sent.
  await visitor.getByText('请选择举报原因').waitFor()
  await press(visitor, '侵权或抄袭')
  await visitor.getByLabel('举报内容').fill('这是我的电灯')
  await visitor.getByLabel('联系方式').fill('13800000052')
  await press(visitor, '提交举报')
  await untilTold(visitor, '举报已提交')

  await press(visitor, '作品操作')
  await press(visitor, '屏蔽该用户')
  await visitor.getByRole('button', { name: '确认屏蔽' }).click()
  // The app has gone back to the square, in the browser's history too.
  await visitor.waitForURL(/works-square\?/)
  await expect.poll(() => card(visitor, PANEL).count()).toBe(0)
  await expectMakerGone(visitor)

  await restart()
  // Nobody signs in again after the restart, so the visitor's session has to survive along with
  // the block.
  await expectMakerGone(visitor)
  await startAt(visitor, `${url}/#/pages/user/blocked-users`)
  await visitor.getByRole('button', { name: '解除屏蔽' }).waitFor()
  await openSquare(maker, 'works-square')
  await card(maker, '会响的电灯').waitFor()
  await card(maker, PANEL).getByRole('button', { name: '收藏' }).getByText('1').waitFor()
  await card(maker, PANEL).getByRole('button').first().click()
  await expect.poll(() => maker.locator('.work__mark').allInnerTexts()).toEqual(['1', '1', '分享'])
})

/** In no list, while other works are. */
async function expectMakerGone(visitor: Page) {
  for (const [square, left] of [
    ['works-square', '会响的电灯'],
    ['ladder-logic-square', STARTER],
  ] as const) {
    await openSquare(visitor, square)
    await visitor.getByRole('tab', { name: '发现' }).click()
    // A work that must remain is awaited first. The counts below are taken once, and in a list
    // that has not loaded yet they would be 0 for the wrong reason.
    await card(visitor, left).locator('visible=true').first().waitFor()
    for (const gone of [PANEL, '第一个程序']) expect(await card(visitor, gone).count()).toBe(0)
  }
}
