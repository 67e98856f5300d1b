/*
 * Plays a newcomer's first circuit in the real editor and gives it as shots for the cutter: two
 * devices are added, three wires join them to the supply, and the switch is closed. The stage acts
 * on the page and gathers the shots, while look reads anew where things are, which is needed after
 * each change to the panel. A missing wire or a dark lamp throws, so no film shows a failed
 * attempt.
 */
import type { Page } from 'playwright-core'
import { startAt, untilOpen } from '../browser.ts'
import { panelOn } from '../panel-on-page.ts'
import { cameraAt, SHOWN_HEIGHT, TOP_BAR } from './camera.ts'
import { PAGE_WIDTH, type Shot } from './cutter.ts'
import { Stage } from './stage.ts'

/** The editor's tools are seen, its bar isn't. */
export const GUIDE_PAGE = { width: PAGE_WIDTH, height: Math.round(SHOWN_HEIGHT) + TOP_BAR }

/** Shows newcomers their first lamp. */
export async function giveGuide(page: Page, url: string): Promise<Shot[]> {
  await page.goto(url)
  await page.clock.install()
  await startAt(page, `${url}/#/pages/editor/index?id=&sceneType=1`)
  await untilOpen(page)
  const look = await panelOn(page)
  const stage = await Stage.open(page)
  stage.view = { x: 0, y: TOP_BAR, width: PAGE_WIDTH, height: SHOWN_HEIGHT }

  const middleOf = async (text: string) => {
    // Finds words on the page or a field by its placeholder; of several matches, the last in the
    // document counts.
    const place = page.getByText(text, { exact: true }).or(page.getByPlaceholder(text)).last()
    const { x, y, width, height } = (await place.boundingBox())!
    return { x: x + width / 2, y: y + height / 2 }
  }
  const tap = async (text: string) => {
    await stage.tap(await middleOf(text), 0.7)
    await stage.watch()
  }
  const add = async (search: string, title: string, type: string, to: { x: number; y: number }) => {
    await tap('添加')
    await tap('搜索元器件，如 jcq')
    for (const sign of search) {
      await page.keyboard.insertText(sign)
      await stage.watch()
    }
    await tap(title)
    // The device has only just been added, so its place is read now, not before.
    await stage.drag((await look()).device(type), to, 0.8)
  }

  stage.say('三步点亮一盏灯')
  stage.read()
  stage.say('① 添加元件，拖到合适的位置')
  await add('空气开关', '空气开关(1P)', 'AirSwitchSprite', { x: 110, y: 250 })
  await add('灯泡', '灯泡', 'LampSprite', { x: 240, y: 400 })

  // The app has told how devices are chosen, and the film has no time to read that.
  while ((await page.locator('.how').count()) > 0) await stage.pass(500)
  await stage.look()
  stage.say('② 先点一个端子，再点另一个，线就接好了')
  // Read after both devices have been moved: the camera and all taps on terminals rely on these
  // places.
  const panel = await look()
  stage.view = cameraAt(panel).whole
  const wires = ['L AirSwitchSprite.1', 'AirSwitchSprite.2 LampSprite.1', 'LampSprite.2 N']
  for (const wire of wires) {
    // A wire is written as its two ends: "L AirSwitchSprite.1" means a tap on L, then one on the
    // switch's terminal 1.
    for (const end of wire.split(' ')) await stage.tap(panel.terminal(end), 0.8)
    stage.glow = (await look()).wire(wire)
    if (!stage.glow) throw new Error(`The wire ${wire} is missing`)
    await stage.watch()
    stage.hold(0.3)
  }
  stage.away()
  stage.read()

  stage.glow = undefined
  stage.say('③ 合上空气开关，通电！')
  await stage.tap(panel.device('AirSwitchSprite'), 1)
  stage.away()
  await stage.watch()
  if ((await look()).state('LampSprite') !== 'on') throw new Error('The lamp stays dark')
  stage.read()
  stage.say('灯亮了。你也来试试吧')
  stage.hold(3)
  return stage.shots
}
