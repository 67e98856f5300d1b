/*
 * These tests drive the practice and study pages of the running app in a phone-sized browser, from
 * the list of exercises through the film and the editor and back. Places to tap come from
 * `panelOn`: it gives a function that, each time it is called, reads from the page where terminals
 * and devices lie now. The panels and wires the tests expect come from `EXERCISE_SOURCES`. Those
 * who sign in use a phone number of their own in each test, so a count such as the first run of an
 * exercise starts afresh.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { EXERCISE_SOURCES } from '#content/exercises/sources.ts'
import { DRAFT_KEY } from '#pages/schema-editor/works/draft-form.ts'
import type { Point } from '#view/canvas/index.ts'
import { colourAt, drag, PHONE, press, startAt, tapView, untilOpen, untilTold } from './browser.ts'
import { panelOn } from './panel-on-page.ts'
import { app, browser, openPage, openSignedIn, runApp } from './running-app.ts'
import { signIn, signInAtHome } from './sign-in.ts'
import { readOwn } from './storage.ts'

// Called while the file is being read, so that its hooks have filled `app` and `browser` before
// the first test runs.
runApp()

/** Plays the page's film; it reaches from edge to edge and is seen whole, with nothing over it. */
async function watchFilm(page: Page) {
  const film = page.locator('video')
  await film.scrollIntoViewIfNeeded()
  const { x, y, width, height } = (await film.boundingBox())!
  // Rounded, as a box can lie on a fraction of a pixel. The film must leave more than 100 px of
  // the screen's height free.
  expect([Math.round(x), Math.round(width), height < PHONE.viewport.height - 100]).toEqual([
    0,
    PHONE.viewport.width,
    true,
  ])
  const faster = page.getByRole('button', { name: '1x', exact: true })
  // The button for the speed begins at or below the film's lower edge: a film at y 80 that is 220
  // high needs it at 300 or further down.
  expect((await faster.boundingBox())!.y).toBeGreaterThanOrEqual(y + height)
  // A browser may refuse to play sound that nobody has asked for, so the film is muted first.
  // Returning the promise makes a refused start fail the test.
  await film.evaluate((video: HTMLVideoElement) => {
    video.muted = true
    return video.play()
  })
  // A start that was granted doesn't show yet that pictures arrive; only the time moving on does.
  await expect.poll(() => film.evaluate((video: HTMLVideoElement) => video.currentTime)).toBeGreaterThan(0.2)
}

// One page serves all three kinds. Each round ends on the list, where the next round looks for its
// tab.
test('a trainee wires an exercise of each kind, is told which wire is wrong, and gets it right', async () => {
  const page = await openSignedIn('13800000081', PHONE)
  await page.getByText('低压实操模拟').click()
  for (const [kind, key] of [
    ['新规实操', 'exam-meter-and-light'],
    ['低压实操', 'step-lamp-and-switch'],
    ['常用电路', 'common-lamp'],
  ] as const) {
    // `mistake` holds two wires: the one that belongs to the panel, and the one that is drawn in
    // its stead.
    const { title, panel, mistake } = EXERCISE_SOURCES.find((source) => source.key === key)!
    await page.getByRole('tab', { name: kind }).click()
    await page.getByText(title, { exact: true }).click()
    await watchFilm(page)
    await press(page, '实操练习')
    await page.waitForURL(/pages\/editor/)
    await untilOpen(page)
    // The film waits on its page for whoever comes back.
    expect(await page.locator('video').evaluate((video: HTMLVideoElement) => video.paused)).toBe(true)

    // Read once for the whole exercise, so the taps below hit their terminals only as long as the
    // drawing isn't moved or scaled.
    const { terminal, device } = await (await panelOn(page))()
    const tap = (at: Point) => tapView(page, at)
    // A wire is the names of its two terminals with a space between: for "a b", a is tapped and
    // then b, one after the other.
    const join = async (wire: string) => {
      for (const end of wire.split(' ')) await tap(terminal(end))
    }
    const question = page.getByText('画好的接线不会保留')
    // Goes back and declines, so the wiring stays for the steps that follow. The question must be
    // hidden before the next tap, or it would lie over the panel.
    const triesToLeave = async () => {
      await page.goBack()
      await question.waitFor()
      await press(page, '取消')
      await question.waitFor({ state: 'hidden' })
    }
    const [right, wrong] = mistake
    for (const wire of panel.wires) {
      // The wrong wire takes the place of the right one, so the number of wires is correct and
      // only one of them is misplaced.
      await join(wire === right ? wrong : wire)
      if (wire === panel.wires[0]) await triesToLeave()
    }
    await press(page, '校验')
    const findings = page.locator('.findings')
    await findings.getByText('之间接错').waitFor()
    const sheet = page.getByLabel('接线校验')
    const told = await sheet.textContent()
    await press(page, '收起')
    // It can be read until it has gone.
    expect(await sheet.textContent()).toBe(told)
    // Joining two terminals again takes the wire away.
    await join(wrong)
    // With the wrong wire gone the panel is one short, and leaving is still asked about.
    await triesToLeave()
    await join(right)
    await press(page, '校验')
    await findings.getByText('接线正确').waitFor()
    await press(page, '收起')
    // The sheet lies over the lamp until it has closed.
    await findings.waitFor({ state: 'hidden' })
    // Takes the colour 20 px above the lamp's middle, anew at each call, so it can be compared and
    // polled.
    const bulb = () => colourAt(page, device('EL').x, device('EL').y - 20)
    const dark = await bulb()
    // The first switch alone must leave the lamp as it was. With the second one closed too, the
    // red part of its colour begins with f, which is 240 or more of 255.
    await tap(device('QF'))
    expect(await bulb()).toBe(dark)
    await tap(device('SA'))
    await expect.poll(bulb).toMatch(/^#f/)
    // Nobody answers a question here, so a finished exercise has to let go at once.
    await page.goBack()
    await page.getByText('电路原理图：').waitFor()
    // The run is counted, there and in the list.
    await page.locator('.detail').getByText('演练 1').waitFor()
    await page.goBack()
    // Found by its exact title, since another card may show the same count.
    const card = page.locator('.practice-card', { has: page.getByText(title, { exact: true }) })
    await card.getByText('演练 1').waitFor()
  }
})

test('each of two windows keeps its exercise through a reload', async () => {
  const phone = await browser.newContext(PHONE)
  // Both pages belong to one context, so signing in on the first counts for the second as well.
  // Storage of the session is still separate for each page.
  const [first, second] = [await phone.newPage(), await phone.newPage()]
  await signInAtHome(first, app, '13800000083')
  const open = async (page: Page, title: string) => {
    await page.goto(`${app.url}/#/pages/practice/practice`)
    await page.getByText(title, { exact: true }).click()
    await page.getByRole('heading', { name: title, exact: true }).waitFor()
  }
  await open(first, '单相电能表带照明灯')
  await open(second, '三相异步电动机正反转')
  // The second window has opened its exercise later. Were the choice kept in common, the first
  // would come back with the wrong title.
  await first.reload()
  await first.getByRole('heading', { name: '单相电能表带照明灯', exact: true }).waitFor()
  await phone.close()
})

test('an exercise’s address opens it after signing in, whatever was open here before; an unknown one leads to the list', async () => {
  const page = await openPage()
  const detail = `${app.url}/#/pages/practice/practice-detail`
  // The address comes before the sign-in, which then has to lead on to the exercise and not to the
  // home page.
  await startAt(page, `${detail}?id=common-hold`)
  await signIn(page, app, '13800000084')
  await page.getByRole('heading', { name: '自锁控制', exact: true }).waitFor()
  await startAt(page, `${detail}?id=common-jog`)
  await page.getByRole('heading', { name: '点动控制', exact: true }).waitFor()
  // An editor's address doesn't name the exercise.
  const editor = `${app.url}/#/pages/editor/index?id=&sceneType=4&practiceMode=1`
  // No id, an id that no exercise has, and an editor opened without its exercise all end on the
  // list with the same message.
  for (const lost of [detail, `${detail}?id=common-lost`, editor]) {
    await startAt(page, lost)
    await page.waitForURL(/practice\/practice$/)
    await untilTold(page, '练习不存在')
  }
})

test('who turns the phone before the first wire gets the panel that suits it, and the given wires come back', async () => {
  const page = await openPage()
  await page.goto(`${app.url}/#/pages/practice/practice-detail?id=step-jog`)
  await signIn(page, app, '13800000085')
  await press(page, '实操练习')
  await untilOpen(page)
  let panel = await panelOn(page)
  const { width, height } = PHONE.viewport
  const turn = (isLying: boolean) =>
    page.setViewportSize(isLying ? { width: height, height: width } : { width, height })
  /** Whether the panel is wider than high. */
  const isBroad = async () => {
    // Compares how far the corners reach: x from 0 to 300 and y from 0 to 200 gives 300 > 200, so
    // the panel is broad. It reads `panel` when called and so follows the later assignment.
    const { bounds } = await panel()
    const spread = (places: number[]) => Math.max(...places) - Math.min(...places)
    return spread(bounds.map(({ x }) => x)) > spread(bounds.map(({ y }) => y))
  }
  for (const isLying of [true, false, true]) {
    await turn(isLying)
    await expect.poll(isBroad).toBe(isLying)
  }
  // The view takes its new room once the phone lies still.
  await page.waitForTimeout(500)
  const lying = await panelOn(page)
  // `scale` and `ways` are kept from before the first wire, to compare with after the turns and
  // the reset.
  const { terminal, ways, scale } = await lying()
  const given = EXERCISE_SOURCES.find(({ key }) => key === 'step-jog')!.panel
  for (const end of given.wires[0]!.split(' ')) await tapView(page, terminal(end))
  await expect.poll(async () => (await panel()).wire(given.wires[0]!)).toBeTruthy()
  // What was begun stays as it stands.
  await turn(false)
  // The panel stays broad on the upright screen, so it has to shrink to fit; turned back, it must
  // have exactly its former scale.
  await expect.poll(async () => (await panel()).scale).toBeLessThan(scale)
  await page.waitForTimeout(500)
  expect(await isBroad()).toBe(true)
  await turn(true)
  await expect.poll(async () => (await panel()).scale).toBe(scale)
  await press(page, '更多')
  await press(page, '重置接线')
  await expect.poll(async () => (await panel()).wire(given.wires[0]!)).toBeUndefined()
  await expect.poll(async () => (await lying()).ways).toEqual(ways)
  // A demonstration goes on in the other arrangement.
  await press(page, '返回')
  await press(page, '接线演示')
  await untilOpen(page)
  await press(page, '完成')
  // The demonstration is complete before the phone is turned, so each of its wires has to be found
  // again in the upright arrangement.
  await turn(false)
  panel = await panelOn(page)
  await expect.poll(isBroad).toBe(false)
  for (const wire of given.wires) await expect.poll(async () => (await panel()).wire(wire)).toBeTruthy()
})

test('a guest opens a course by its link and watches the film of a lesson', async () => {
  const page = await openPage()
  await page.goto(`${app.url}/#/pages/study-center/study-detail?id=4000`)
  // Set before the lesson is opened, so that the film's first request already fails.
  await page.route(/mp4/, (route) => route.abort())
  await page.getByText('094.自锁控制').click()
  // The refused start is swallowed and not waited for; the test looks for the message on the page
  // instead.
  await page.locator('video').evaluate((video: HTMLVideoElement) => void video.play().catch(() => {}))
  await page.getByText('视频加载失败').waitFor()
  // Lifted before the retry, or that would fail too.
  await page.unroute(/mp4/)
  await press(page, '视频加载失败，点此重试')
  await watchFilm(page)
})

test('what there is to study: all circuits of the list, a demonstration, a schematic that leaves no draft, a component', async () => {
  const page = await openSignedIn('13800000082', PHONE)
  await press(page, '常用电路')
  const last = page.getByText('自动往返', { exact: true })
  const swipe = () => drag(page, { x: 200, y: 700 }, { x: 200, y: 150 })
  // Gives true once the entry is there; otherwise it swipes up by 550 px and gives undefined, so
  // the poll goes on. An entry counts as visible even off the screen, so this swipes only until
  // the list has drawn it.
  await expect.poll(async () => (await last.isVisible()) || void (await swipe())).toBe(true)
  await last.click()

  await press(page, '接线演示')
  await press(page, '完成')
  await page.getByRole('button', { name: '暂停' }).waitFor({ state: 'detached' })
  await press(page, '退出')

  await press(page, '原理学习')
  await page.waitForURL(/schema-editor/)
  // What is asked of a drawing that isn't there yet gets no answer.
  await untilOpen(page)
  await press(page, '分析')
  await page.getByText('等待触发').first().waitFor()
  await page.goBack()
  await page.getByText('电路原理图：').waitFor()
  // Read after the editor was left, when a draft would have had its chance to be stored.
  expect(await readOwn(page, DRAFT_KEY)).toBeUndefined()

  await page.goBack()
  await page.getByRole('tab', { name: '元件百科' }).click()
  await page.getByText('空气开关(3P)').click()
  await page.getByRole('heading', { name: '接线端子' }).waitFor()
})
