/*
 * Plays saving, publishing and reopening of works in browser pages against one running app, then
 * reads back what the app holds. The id that publishing returns carries the proof: an equal id
 * means the same work was updated, another id means a new one was made. Each test signs in with a
 * number of its own, so their works stay apart although the app is shared.
 */
import type { Page, Route } from 'playwright-core'
import { expect, test } from 'vitest'
import type { DeviceType } from '#catalogue/devices/index.ts'
import { wiringHandoffKey } from '#records/hand-overs.ts'
import { press, pressOnTop, startAt, untilOpen, untilTold } from './browser.ts'
import { publicWork, savedBy } from './public-work.ts'
import { app, openPage, openSignedIn, runApp } from './running-app.ts'
import { signIn } from './sign-in.ts'
import { leaveStored, untilDrafted } from './storage.ts'
import { addDevice, openBlankPanel, untilBlank } from './trainee.ts'

runApp()

/** Publishes what stands on the panel; gives the title that was offered and the work's id. */
async function publish(page: Page, title: string): Promise<{ offered: string; id: string }> {
  await press(page, '保存')
  return publishAs(page, title)
}
/**
 * Needs the title dialog to be open already, as it is right after a guest has signed in on the way
 * to saving. The offered title is read first because filling the field overwrites it.
 */
async function publishAs(page: Page, title: string): Promise<{ offered: string; id: string }> {
  const field = page.getByPlaceholder('请输入作品标题')
  const offered = await field.inputValue()
  await field.fill(title)
  const id = await savedBy(page, '发布')
  await untilTold(page, '发布成功')
  return { offered, id }
}

/** A published work's title and devices, as any visitor gets them. */
async function published(id: string): Promise<[title: string, ...devices: string[]]> {
  const { title, config } = await publicWork(app.url, 'wiring', id)
  const types: string[] = JSON.parse(config).children.map(
    ({ data }: { data: { meta: { type: string } } }) => data.meta.type,
  )
  // Other children of the drawing are dropped, so a panel with one lamp gives its title and
  // LampSprite.
  return [title, ...types.filter((type) => type.endsWith('Sprite'))]
}

/**
 * The type and the search text belong together. The text alone, as the last test gives it to
 * addDevice, brings a DpdtSwitchSprite instead.
 */
const LAMP: [DeviceType, string] = ['LampSprite', 'dp']
const BREAKER = '空气开关'

test('a saved work is opened from the square, and an emptied panel is another work', async () => {
  // A guest, who thinks about it, and signs in on the way.
  const page = await openPage()
  await (await openBlankPanel(page, app.url)).add(...LAMP)
  await press(page, '收起')
  await press(page, '保存')
  await page.getByText('欢迎使用Voltrune').waitFor()
  await page.goBack()
  await page.getByText('欢迎使用Voltrune').waitFor({ state: 'detached' })
  // count() doesn't wait, so the sign-in page must be gone before this looks. Giving up the
  // sign-in must not lead on to the title dialog.
  expect(await page.getByPlaceholder('请输入作品标题').count()).toBe(0)
  await press(page, '保存')
  await signIn(page, app, '13800000021')
  const lamp = await publishAs(page, '电灯')
  await press(page, '管理作品')
  await page.getByRole('menuitem', { name: '取消发布' }).click()
  await page.getByText('元器件： 1').waitFor()

  await press(page, '电灯')
  await press(page, '编辑')
  await page.locator('.page:not([inert])').getByRole('heading', { name: '电灯' }).waitFor()
  await untilOpen(page)
  await press(page, '更多')
  await press(page, '清空')
  await untilBlank(page)
  await addDevice(page, BREAKER)
  const breaker = await publish(page, '开关')
  expect(breaker.offered).toBe('')
  // Emptying the panel cuts its tie to the opened work: no title is offered, and saving leaves the
  // lamp's work as it was.
  expect(breaker.id).not.toBe(lamp.id)
  await press(page, '草稿')
  await page.getByText('元器件： 1').waitFor()
  // Without a network nothing is deleted, and a thumb that slipped is forgiven.
  const remove = async () => {
    await press(page, '管理作品')
    await page.getByRole('menuitem', { name: '删除' }).last().click()
  }
  await page.context().setOffline(true)
  await remove()
  await untilTold(page, '操作失败')
  await page.context().setOffline(false)
  await remove()
  await page.getByText('已删除“电灯”').waitFor()
  await press(page, '撤销')
  await page.getByText('元器件： 1').waitFor()

  // What was changed and never saved would be missing from what is published.
  await press(page, '电灯')
  await press(page, '编辑')
  await addDevice(page, BREAKER)
  // The page is loaded anew next, so the change has to be stored as a draft before that.
  await untilDrafted(page)
  await startAt(page, `${app.url}/#/pages/workssquare/works-square?productType=2&productStatus=created`)
  await press(page, '管理作品')
  await page.getByRole('menuitem', { name: '发布' }).click()
  await page.getByText('还有未保存的改动').waitFor()

  // What was saved leaves no draft behind.
  await openBlankPanel(page, app.url)
  expect(await page.getByRole('alertdialog').count()).toBe(0)
})

test('a window that starts anew shows its own work, whatever another one has opened since', async () => {
  const page = await openSignedIn('13800000022')
  await (await openBlankPanel(page, app.url)).add(...LAMP)
  await press(page, '收起')
  const { id } = await publish(page, '电灯')

  const other = JSON.stringify({ name: 'frame', children: [] })
  // Leaves an empty drawing of another work where the editor's hand-over is kept. If the window
  // took it instead of the work named in its address, the lamp would be missing at the end.
  await leaveStored(page, wiringHandoffKey, { id: 'another', config: other })
  await startAt(page, `${app.url}/#/pages/editor/index?id=${id}&sceneType=3&workName=电灯`)
  await page.getByRole('heading', { name: '电灯' }).waitFor()
  await untilOpen(page)
  // The cloud saves it, but its answer is lost: the next try finds nobody else's drawing there.
  const answerLost = async (route: Route) => {
    await route.fetch()
    await route.abort()
  }
  // Only the first matching request loses its answer, so the second publishing goes through.
  await page.route(/works-app/, answerLost, { times: 1 })
  await press(page, '保存')
  await press(page, '发布')
  await untilTold(page, '保存失败')
  // Publishing again fills the title field, so the old dialog has to be gone first.
  await page.getByPlaceholder('请输入作品标题').waitFor({ state: 'detached' })
  expect((await publish(page, '电灯')).id).toBe(id)
  expect(await published(id)).toEqual(['电灯', 'LampSprite'])
})

test('two phones with the same work: neither drawing replaces the other unasked', async () => {
  const OWNER = '13800000023'
  const phone = await openSignedIn(OWNER)
  await (await openBlankPanel(phone, app.url)).add(...LAMP)
  const { id } = await publish(phone, '电灯')
  const openAndAdd = async (page: Page, search: string) => {
    await startAt(page, `${app.url}/#/pages/editor/index?id=${id}&sceneType=3&workName=电灯`)
    await addDevice(page, search)
  }
  await openAndAdd(phone, BREAKER)
  app.pass(60_000)
  const other = await openSignedIn(OWNER)
  await openAndAdd(other, LAMP[1])
  // This phone saves first, so the drawing open on the other one now rests on an outdated version.
  await publish(other, '电灯')

  // The other device has taken over the account as well.
  await press(phone, '保存')
  await press(phone, '发布')
  app.pass(60_000)
  await press(phone, '重新登录')
  await signIn(phone, app, OWNER)
  const save = async () => {
    await pressOnTop(phone, '保存')
    await pressOnTop(phone, '发布')
    await phone.getByText('作品已有更新的版本').waitFor()
  }
  await save()
  await press(phone, '关闭')
  // Closing the notice decides nothing: the next attempt is stopped by the same question.
  await save()
  await press(phone, '另存为新作品')
  await untilTold(phone, '发布成功')
  // The copy was created last, so the newest row is the one.
  const [separate] = await app.db.query<{ id: string }>('select id from works order by created_at desc limit 1')
  // The first work keeps the switch added on the second phone, and the copy holds the breaker
  // added on the first. Both still have the lamp they started from.
  expect([await published(id), await published(separate!.id)]).toEqual([
    ['电灯', 'LampSprite', 'DpdtSwitchSprite'],
    ['电灯', 'LampSprite', 'AirSwitchSprite'],
  ])
})
