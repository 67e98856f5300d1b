/*
 * Drives the wiring editor in a browser as its users do: opening, building, trying, saving and
 * restoring panels, and solving an exercise. Works reach the editor through storage: a test stores
 * one under a hand-off key and then starts the editor at an address whose sceneType suits it. What
 * happens on the canvas is judged by the colour of single pixels, at fixed places for the known
 * panel and at places asked of the trainee helper for panels built by hand. Several tests break
 * the network on purpose with page.route and lift that again, to see whether the work survives.
 */
import type { Page } from 'playwright-core'
import { afterAll, expect, test } from 'vitest'
import { exerciseHandoffKey, wiringHandoffKey } from '#records/hand-overs.ts'
import { colourAt, PHONE, press, startAt, tapView, untilOpen, untilTold } from './browser.ts'
import { openBucket } from './bucket.ts'
import { FIRST_LIGHT } from './fixtures/first-light.ts'
import { ownPhone } from './own-phone.ts'
import { publicWork, savedBy } from './public-work.ts'
import { app, openPage, runApp } from './running-app.ts'
import { signInAtHome } from './sign-in.ts'
import { leaveStored, untilDrafted } from './storage.ts'
import { openBlankPanel, trainee } from './trainee.ts'

// What people upload may lie on another host, and panels with it must still be saved.
const bucket = await openBucket()
// The bucket opens before runApp is called, because the app's settings need its address and keys.
afterAll(bucket.close)
runApp({ fetch, settings: { objectStore: bucket.settings } })

const EDITOR = '#/pages/editor/index'
/** Of terminals, and of a panel where nothing stands. */
const DEAD = '#666666'
const LIVE = '#ff4444'
/**
 * Where a device's picture belongs, this colour means that the picture hasn't been drawn.
 */
const GROUND = '#f4f6f9'

test('a work that another page has left opens; a tap on the breaker lights the lamp; back ends a replay', async () => {
  const page = await openPage(PHONE)
  await page.goto(app.url)
  await page.waitForSelector('main')
  await leaveStored(page, wiringHandoffKey, JSON.stringify(FIRST_LIGHT))
  await startAt(page, `${app.url}/#/pages/editor/index?sceneType=3`)

  const terminal = () => colourAt(page, 31, 436)
  const lamp = () => colourAt(page, 247, 538)
  await expect.poll(terminal).toBe(DEAD)
  // The picture must be there before dark is sampled. Otherwise dark would be the bare ground, and
  // the picture's mere arrival would pass for a lamp that lights up.
  await expect.poll(lamp).not.toBe(GROUND)
  const dark = await lamp()
  await tapView(page, { x: 31, y: 374 })
  await expect.poll(terminal).toBe(LIVE)
  await expect.poll(lamp).not.toBe(dark)

  await press(page, '更多')
  await press(page, '回放')
  await page.getByRole('button', { name: '重播', exact: true }).waitFor()
  // The menu keeps its entries until it has gone.
  expect(await page.locator('.tool-menu').textContent()).toContain('回放')
  // Back must end the replay and stay in the editor, whose button for adding devices returns.
  await page.goBack()
  await page.getByRole('button', { name: '添加', exact: true }).waitFor()
})

/** Contactor, start and stop button, and a lamp that shows whether the contactor holds itself. */
async function buildStarter(page: Page) {
  const hand = trainee(page)
  await hand.add('AcContactorSprite', 'jljcq')
  await hand.add('ComplexSwitchGreenSprite', 'zfwanl')
  await hand.add('ComplexSwitchRedSprite', 'zfwanh')
  await hand.add('GreenLightSprite', '指示灯')
  const [stop, start, coil] = ['ComplexSwitchRedSprite', 'ComplexSwitchGreenSprite', 'AcContactorSprite']
  // Current runs from L through stop and start to the coil and on to N. Terminals 12 and 13 of the
  // contactor bridge the start button, so the coil holds itself once start is let go, while stop,
  // ahead of both paths, cuts either. The lamp lies parallel to the coil.
  await hand.wire(
    ['L', `${stop}.1`],
    [`${stop}.4`, `${start}.2`],
    [`${start}.3`, `${coil}.9`],
    [`${coil}.10`, 'N'],
    [`${start}.2`, `${coil}.12`],
    [`${coil}.13`, `${coil}.9`],
    [`${coil}.9`, 'GreenLightSprite.1'],
    ['GreenLightSprite.2', 'N'],
  )
}

/** A tap on start must hold, and one on stop end it. */
async function tryStarter(page: Page) {
  const hand = trainee(page)
  // Reads the lamp's live terminal, not its glass, and asks for its place anew each time.
  const lamp = async () => {
    const { x, y } = await hand.terminal('GreenLightSprite.1')
    return colourAt(page, x, y)
  }
  expect(await lamp()).toBe(DEAD)
  await hand.tap('ComplexSwitchGreenSprite')
  await expect.poll(lamp).toBe(LIVE)
  // A circuit that fails to hold itself would be dead again by now.
  await page.waitForTimeout(300)
  expect(await lamp()).toBe(LIVE)
  await hand.tap('ComplexSwitchRedSprite')
  await expect.poll(lamp).toBe(DEAD)
}

test('a new user builds a starter, finds it again after a crash, publishes it, and opens it again', async () => {
  const phone = await ownPhone()
  // Replaced after the crash; helpers bound to the old page are of no use from then on.
  let { page } = phone
  await signInAtHome(page, app, '13800000011')

  await openBlankPanel(page, app.url)
  await buildStarter(page)
  await tryStarter(page)
  page = await phone.crash()
  await page.goto(`${app.url}/${EDITOR}`)
  await page.getByText('是否恢复上次未保存的作品？').waitFor()
  await press(page, '确定')
  await untilOpen(page)

  await press(page, '添加')
  await press(page, '文字图片')
  // The wait for the file chooser starts before the press, or its event could be missed.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), press(page, '图片')])
  const picture = await page.screenshot()
  await chooser.setFiles({ name: 'workshop.png', mimeType: 'image/png', buffer: picture })
  await press(page, '收起')
  // Deleted and brought back by one step of undo: the count of children below includes the
  // picture.
  await press(page, '删除')
  await press(page, '后退')

  await press(page, '保存')
  await page.getByPlaceholder('请输入作品标题').waitFor()
  // Back closes the save sheet alone; the editor stays, and saving can be asked for again.
  await page.goBack()
  await page.getByPlaceholder('请输入作品标题').waitFor({ state: 'detached' })
  await press(page, '保存')
  await page.getByPlaceholder('请输入作品标题').fill('自锁电路')
  const unheard = await saveUnheard(page, '发布')
  await press(page, '保存')
  const id = await savedBy(page, '发布')
  // The first attempt did reach the cloud, so the second must update that work and not create
  // another.
  expect(id).toBe(unheard)
  const { title, config } = await publicWork(app.url, 'wiring', id)
  const { children } = JSON.parse(config)
  // Four devices, eight wires and one picture are added by this test; the other three children
  // come with the panel.
  expect([title, children.length]).toEqual(['自锁电路', 3 + 4 + 8 + 1])
  const { imgUrl } = children.find(({ data }: { data: { imgUrl?: string } }) => data.imgUrl).data
  // A PNG was chosen, yet a JPEG is served.
  expect((await fetch(app.url + imgUrl)).headers.get('content-type')).toBe('image/jpeg')

  await leaveStored(page, wiringHandoffKey, config)
  await startAt(page, `${app.url}/${EDITOR}?id=${id}&sceneType=3&workName=${title}`)
  await untilOpen(page)
  await press(page, '保存')
  // The title comes from workName in the address, and the id there makes the draft overwrite the
  // work.
  expect(await page.getByPlaceholder('请输入作品标题').inputValue()).toBe(title)
  expect(await savedBy(page, '存草稿')).toBe(id)
})

/** The cloud saves the work, but its answer is lost on the way. */
async function saveUnheard(page: Page, button: string): Promise<string> {
  // Filled in by the route's handler, which reads the real answer before it aborts; the page
  // therefore can't report the failure before id is set.
  let id = ''
  await page.route(
    /works-app/,
    async (route) => {
      id = (await (await route.fetch()).json()).data.id
      await route.abort()
    },
    { times: 1 },
  )
  // The route is in place before the press and serves a single request, so the next save gets
  // through.
  await press(page, button)
  await untilTold(page, '保存失败')
  await page.getByPlaceholder('请输入作品标题').waitFor({ state: 'detached' })
  return id
}

test('what a tap on a device brings up stays there, to choose from', async () => {
  const page = await openPage(PHONE)
  const hand = await openBlankPanel(page, app.url)
  await hand.add('OnDelayTimeRelaySprite', '延时')
  // The tap that opens the choices must not close them or pick one as the finger lifts.
  await hand.tap('OnDelayTimeRelaySprite')
  await page.getByText('8秒', { exact: true }).click()
  await press(page, '确定')
  await expect.poll(() => hand.look('OnDelayTimeRelaySprite')).toMatchObject({ data: { delayTime: 8 } })
})

test('a device whose code went with an update of the app comes after a fresh start, and the work is still there', async () => {
  // A service worker could answer requests itself, and page.route would not see them.
  const page = await openPage({ serviceWorkers: 'block' })
  const DRIVES = /assets\/drives-/
  await page.route(DRIVES, (route) => route.fulfill({ status: 404 }))
  const hand = await openBlankPanel(page, app.url)
  await hand.add('GreenLightSprite', '指示灯')
  // Picked without waiting for a device on the panel, since its code can't load; what comes is a
  // notice.
  await page.getByPlaceholder('搜索元器件').fill('V20')
  await page.locator('.devices button').first().click()
  await page.getByText('应用可能已更新').waitFor()
  // Lifted before the reload, so that the fresh start finds the drives' code.
  await page.unroute(DRIVES)
  await press(page, '重新载入')
  await press(page, '确定')
  await untilOpen(page)
  await hand.add('V20Sprite', 'V20')
  expect(await hand.look('GreenLightSprite')).toBeTruthy()
})

test('devices that were opened while the server was away show themselves once it is back, untouched, as does the palette', async () => {
  const page = await openPage({ ...PHONE, serviceWorkers: 'block' })
  await page.goto(app.url)
  await page.waitForSelector('main')
  await leaveStored(page, wiringHandoffKey, JSON.stringify(FIRST_LIGHT))
  await page.route(/sprite.*png/, (route) => route.abort())
  await startAt(page, `${app.url}/${EDITOR}?sceneType=3`)
  // Terminals show without the picture files, so this tells that the panel has opened.
  await expect.poll(() => colourAt(page, 31, 436)).toBe(DEAD)
  const lamp = () => colourAt(page, 247, 538)
  await press(page, '添加')
  const picture = page.locator('.tile img').first()
  // decode rejects for a picture that failed to load, and waits for one still loading; if it
  // succeeds, the result is undefined and the check fails.
  expect(await picture.evaluate((image: HTMLImageElement) => image.decode().catch(() => 'none'))).toBe('none')
  await press(page, '收起')
  await expect.poll(lamp).toBe(GROUND)
  await page.unroute(/sprite.*png/)
  // Nothing is tapped or reloaded in between: the canvas has to fetch the picture again by itself.
  await expect.poll(lamp).not.toBe(GROUND)
  await press(page, '添加')
  // A broken image has a natural width of 0.
  await expect.poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0)
})

test('an exercise tells which wire is wrong and which is missing, also after a reload, until all are right', async () => {
  const page = await openPage(PHONE)
  await page.goto(app.url)
  await page.waitForSelector('main')
  await leaveStored(page, exerciseHandoffKey, { title: '第一盏灯', conf: JSON.stringify(FIRST_LIGHT) })
  await startAt(page, `${app.url}/${EDITOR}?id=&sceneType=4&practiceMode=1`)
  await page.getByRole('heading', { name: '第一盏灯' }).waitFor()

  // The fitted panel always lies in the same place.
  const L = [32, 198] as const
  const N = [359, 198] as const
  const breaker = [[32, 310] as const, [32, 436] as const]
  const lamp = [[215, 659] as const, [281, 631] as const]
  // Ends are taken in pairs, one wire for every two taps, so their number must be even.
  const wire = async (...ends: (readonly [number, number])[]) => {
    for (const [x, y] of ends) await tapView(page, { x, y })
  }
  await expect.poll(() => colourAt(page, lamp[1]![0], lamp[1]![1])).not.toBe(GROUND)
  await wire(L, lamp[1]!)
  // Reloading before the draft is written would lose the wrong wire, and with it the finding
  // expected below.
  await untilDrafted(page)
  await page.reload()
  await press(page, '恢复')
  await page.getByText('是否恢复').waitFor({ state: 'detached' })
  await untilOpen(page)
  await press(page, '校验')
  const findings = page.locator('.findings')
  await findings.getByText('L 与 灯泡 N 之间接错').click()
  expect(await findings.getByText('少接').count()).toBeGreaterThan(0)

  await press(page, '收起')
  // Joining two terminals again takes the wire away.
  await wire(L, lamp[1]!)
  // Three wires: L to the breaker, the breaker to the lamp, and N to the lamp's other terminal.
  await wire(L, breaker[0]!, breaker[1]!, lamp[0]!, N, lamp[1]!)
  await press(page, '校验')
  await findings.getByText('接线正确').waitFor()
  // A solved exercise is left without a question, and begins anew for whoever wants that.
  await press(page, '收起')
  await page.goBack()
  await page.waitForURL(/pages\/index/)
  await startAt(page, `${app.url}/${EDITOR}?id=&sceneType=4&practiceMode=1`)
  await press(page, '重新开始')
  await untilOpen(page)
  await press(page, '校验')
  // Wires are missing once more, so the solved state was not carried over.
  await findings.getByText('少接').first().waitFor()
})
