/*
 * These tests draw in the schematic editor by tapping fixed places on a phone's screen. The places
 * hold only for the template as `openTemplate` leaves it and for the view as the steps before have
 * moved it, so a step that is added or left out shifts the later ones. `draftOf` reads the drawing
 * from the page's storage: it shows that the template has arrived, and later serves to compare
 * what was published.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { schematicHandoffKey } from '#records/hand-overs.ts'
import { drag, press, startAt, tapTwice, tapView, untilOpen } from './browser.ts'
import { ownPhone } from './own-phone.ts'
import { publicWork, savedBy } from './public-work.ts'
import { app, openPage, runApp } from './running-app.ts'
import { signInAtHome } from './sign-in.ts'
import { leaveStored, readOwn } from './storage.ts'

runApp()

const EDITOR = '#/pages/schema-editor/index'

/** The fitted template always lies in the same place, and a lamp is added beside it. Places in CSS px. */
const COIL = { x: 134, y: 577 }
const LAMP = { top: { x: 306, y: 144 }, bottom: { x: 306, y: 260 } }
/** The view has moved to show the lamp: the contact's lower terminal, and the neutral once all is seen from afar. */
const CONTACT = { x: 121, y: 422 }
const EMPTY = { x: 200, y: 550 }
const NEUTRAL = { x: 55, y: 607 }
/** The panel with the steps moves the drawing down. */
const BUTTON = { x: 44, y: 581 }

/**
 * Returns only when the question is gone, so that the next tap reaches the drawing.
 */
async function openTemplate(page: Page) {
  await startAt(page, `${app.url}/${EDITOR}`)
  await untilOpen(page)
  await press(page, '更多')
  await press(page, '模板')
  await page.getByText('自锁回路').click()
  await press(page, '继续')
  await page.getByText('是否继续？').waitFor({ state: 'detached' })
}

test('a new user draws with a template and its checker, steps through it, finds it after a crash and publishes it', async () => {
  const phone = await ownPhone()
  let { page } = phone
  await signInAtHome(page, app, '13800000020')
  await openTemplate(page)
  // There is no draft until the editor has stored one, so this is asked again until it has lines.
  await expect.poll(async () => (await draftOf(page))?.lines.length).toBeGreaterThan(0)
  await tapView(page, COIL)
  await press(page, '编辑')
  // Typed in small letters, the tag comes back as "KM2 正转" in the toolbar's name.
  await enterTag(page, 'km2 正转')
  await page.getByRole('toolbar', { name: 'KM2 正转' }).waitFor()

  await press(page, '添加')
  await press(page, '负载')
  await page.getByRole('button', { name: '指示灯' }).click()
  await enterTag(page, 'HL1')
  await press(page, '关闭')
  await drag(page, LAMP.top, CONTACT)
  // This tap begins a line that the tap on the neutral ends; it has to stay under way while the
  // wheel changes the view between them.
  await tapView(page, LAMP.bottom)
  await page.mouse.move(EMPTY.x, EMPTY.y)
  await page.mouse.wheel(0, 400)
  await tapView(page, NEUTRAL)

  // The contact that holds the button still belongs to the contactor's old name.
  await press(page, '检查')
  // Only the coil was renamed, so the contact now names a KM1 that has no coil. The finding's own
  // button leads to the tag to correct.
  await page.locator('article', { hasText: 'KM1 缺少线圈' }).getByRole('button', { name: '编辑编号' }).click()
  await enterTag(page, 'KM2')
  await press(page, '检查')
  await page.getByRole('heading', { name: '原理图检查' }).waitFor()
  expect(await page.getByText('缺少线圈').count()).toBe(0)
  await press(page, '关闭')

  await press(page, '分析')
  await page.getByText('试试点击开关或按钮').waitFor()
  await tapView(page, BUTTON)
  const steps = page.getByRole('region', { name: '动作分解' }).getByRole('listitem')
  await expect.poll(() => steps.locator('p').allInnerTexts()).toEqual(STEPS)
  await press(page, '下一步')
  await steps.nth(1).getByText('当前').waitFor()
  await press(page, '执行到完成')
  await press(page, '退出')

  // Taken before the crash, as the measure for what is restored and published.
  const drawn = await draftOf(page)
  // The crash gives another page, and everything after it has to use that one.
  page = await phone.crash()
  await page.goto(`${app.url}/${EDITOR}`)
  await press(page, '恢复')
  await untilOpen(page)
  await press(page, '保存')
  await page.getByPlaceholder('请输入名称').fill('点动与自锁')
  const id = await savedBy(page, '发布')
  const { title, config, sprites } = await publicWork(app.url, 'schematic', id)
  expect([title, JSON.parse(sprites).lamp]).toEqual(['点动与自锁', { title: 'HL1', num: 1 }])
  const { symbols, lines } = drawn
  // The draft's symbols and lines must arrive unchanged; the published scene may hold more than
  // these.
  expect(JSON.parse(config)).toMatchObject({ symbols, lines })

  // Laid in storage before the editor is opened with this id.
  await leaveStored(page, schematicHandoffKey, { id, config })
  await startAt(page, `${app.url}/${EDITOR}?id=${id}&sceneType=3&workName=${title}`)
  await page.getByRole('heading', { name: title }).waitFor()
  await untilOpen(page)
  await press(page, '保存')
  // `savedBy` accepts an added work as well as a changed one, so the same id is what shows that no
  // second work was made.
  expect(await savedBy(page, '存草稿')).toBe(id)
})

test('a Chinese keyboard takes in its letters before Enter confirms the tag', async () => {
  const page = await openPage()
  await openTemplate(page)
  await tapView(page, COIL)
  await press(page, '编辑')
  await page.getByLabel('编号', { exact: true }).click()
  const keyboard = await page.context().newCDPSession(page)
  // Imitates the input method: letters still being composed, an Enter with key code 229, which
  // marks a key the input method handles itself, and then the finished text.
  await keyboard.send('Input.imeSetComposition', { text: 'km', selectionStart: 2, selectionEnd: 2 })
  await keyboard.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', key: 'Enter', windowsVirtualKeyCode: 229 })
  await keyboard.send('Input.insertText', { text: 'km7' })
  // Only this Enter may confirm. If the first had closed the field, KM7 would not come about.
  await page.keyboard.press('Enter')
  await page.getByRole('toolbar', { name: 'KM7' }).waitFor()
  await page.close()
})

test('a thumb that taps twice on the templates has chosen none', async () => {
  const page = await openPage()
  await startAt(page, `${app.url}/${EDITOR}`)
  await untilOpen(page)
  await press(page, '更多')
  const entry = page.getByRole('button', { name: '模板', exact: true })
  // Once it no longer moves.
  await entry.tap({ trial: true })
  const { x, y, width, height } = (await entry.boundingBox())!
  const template = page.getByRole('dialog', { name: '加载标准模板' }).getByRole('button').last()
  // The trial waits until a template could take a tap, without tapping it.
  await tapTwice(page, { x: x + width / 2, y: y + height / 2 }, () => template.tap({ trial: true }))
  await press(page, '关闭')
  await press(page, '更多')
  await page.close()
})

/**
 * The full text of the steps in their order: the lamp lights before the contact closes, and
 * letting go of the button is a step too.
 */
const STEPS = ['SB2 按下', 'KM2 线圈得电', 'HL1 点亮', 'KM2 常开触点后闭合', 'SB2 复位', '动作演示完成']

/**
 * The draft is stored as JSON text; as long as there is none, this gives null.
 */
async function draftOf(page: Page) {
  const draft = await readOwn(page, 'schema-editor:draft')
  return typeof draft === 'string' ? JSON.parse(draft).scene : null
}

async function enterTag(page: Page, tag: string) {
  const field = page.getByLabel('编号', { exact: true })
  await field.fill(tag)
  await press(page, '确定')
  // The field has to be gone before the caller goes on, or it could cover what is pressed next.
  await field.waitFor({ state: 'detached' })
}
