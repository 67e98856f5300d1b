/*
 * Follows unsaved work through reloads, sign-outs and failed saves, in a browser against the
 * running app. Each test signs in with phone numbers no other test here uses, so drafts and works
 * don't mix. Some change the app's database directly to end sessions, or to let a code be sent
 * again at once. The two tables below give each editor its own way to add something and to replace
 * the drawing, so that one test body serves all three.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { WORK_KINDS, type WorkKindName } from '#records/work-kinds.ts'
import { pressOnTop as press, startAt, untilOpen, untilTold } from './browser.ts'
import { publicWork } from './public-work.ts'
import { app, openPage, openSignedIn, runApp } from './running-app.ts'
import { signIn, signInAtHome } from './sign-in.ts'
import { draftsOn, readOwn, untilDrafted } from './storage.ts'
import { addDevice, openBlankPanel, untilBlank } from './trainee.ts'

runApp()

/** In each editor something that adds one to what the work is made of. */
const ADD: Readonly<Record<WorkKindName, (page: Page) => Promise<unknown>>> = {
  wiring: (page) => addDevice(page, '蜂鸣器'),
  async schematic(page) {
    await press(page, '添加')
    await press(page, '负载')
    await page.getByRole('button', { name: '指示灯' }).click()
    await press(page, '确定')
    await press(page, '关闭')
  },
  ladder: (page) => press(page, '新增梯级'),
}

/** In each editor something that puts another drawing in the place of the open one. */
const REPLACE: Readonly<Record<WorkKindName, (page: Page) => Promise<unknown>>> = {
  async wiring(page) {
    await press(page, '更多')
    await press(page, '清空')
    await untilBlank(page)
  },
  async schematic(page) {
    await press(page, '更多')
    await press(page, '模板')
    await page.getByText('自锁回路').click()
    await press(page, '继续')
    await page.getByText('是否继续？').waitFor({ state: 'detached' })
  },
  async ladder(page) {
    await press(page, '更多')
    await press(page, '导入示例')
    await page.getByRole('button', { name: /^01 / }).click()
    await untilTold(page, '已导入')
  },
}

// The index becomes the last digit of the phone number, so the three kinds run on accounts ending
// in 60, 61 and 62.
for (const [at, kind] of (['wiring', 'schematic', 'ladder'] as const).entries())
  test(`changes to a work outlive a reload, to somebody else’s and to an own one: ${kind}`, async () => {
    const { square } = WORK_KINDS[kind]
    const page = await openSignedIn(`1380000006${at}`)
    const size = async (id: string) => (await publicWork(app.url, kind, id)).spriteCount
    /** Changes what is open, goes on with it after a reload, and gives what is then sent to the cloud. */
    const changeAndSave = async () => {
      await untilOpen(page)
      await ADD[kind](page)
      await untilDrafted(page)
      await page.reload()
      // "No" means "not now".
      for (const answer of ['打开原作品', '恢复']) {
        await page.getByText('未保存的改动，是否恢复？').waitFor()
        await press(page, answer)
        // The refusal has to take effect before the reload. The draft must survive it, or the
        // question wouldn't come a second time and the wait for it would fail.
        if (answer !== '恢复') await untilOpen(page).then(() => page.reload())
      }
      await untilOpen(page)
      await press(page, '保存')
      await page.locator('.kit-popup input').fill('我的作品')
      // Listening starts before the press, else the request could be gone before anybody waits for
      // it.
      const [request] = await Promise.all([page.waitForRequest(/orks-app/), press(page, '存草稿')])
      // The list of works shows once the save is through; the caller goes on from its first entry.
      await page.locator('article').first().waitFor()
      return request.postDataJSON()
    }

    await startAt(page, `${app.url}/#/${square}`)
    await page.locator('article').first().getByRole('button').first().click()
    await press(page, '引用编辑')
    await page.waitForURL(/editor/)
    // The query stands behind the hash, where the search part of a URL doesn't reach, so it is cut
    // off by hand.
    const id = new URLSearchParams(page.url().split('?')[1]).get('id')!
    const copied = await changeAndSave()
    // The original's size is read only now, after the copy was saved. With 5 in the original the
    // copy has 6; had the save gone into the original as well, this would not add up.
    expect([copied.type, copied.data.spriteCount]).toEqual(['add', (await size(id)) + 1])

    await page.locator('article').first().getByRole('button').first().click()
    await press(page, '编辑')
    await page.waitForURL(/editor/)
    await untilOpen(page)
    // The bar names the work that shows.
    const title = page.locator('.page:not([inert])').getByRole('heading', { name: '我的作品' })
    await title.waitFor()
    // The replacement is left without saving. The name has to vanish with the old drawing and
    // return on going back.
    await REPLACE[kind](page)
    await title.waitFor({ state: 'detached' })
    await press(page, '后退')
    await title.waitFor()
    // What had taken its place leaves nothing that could be taken for the next draft.
    await expect.poll(() => draftsOn(page)).toEqual([])
    const changed = await changeAndSave()
    // One more than the copy, so 7 where the original had 5: the replacement hasn't got into the
    // saved work.
    expect([changed.type, changed.data.spriteCount]).toEqual(['update', copied.data.spriteCount + 1])
    await page.close()
  })

test('pupils who share a tablet each find their own drawing, also when another device has signed one of them out', async () => {
  const [first, second] = ['13800000064', '13800000065']
  const page = await openPage()
  const panel = `${app.url}/#/pages/editor/index`
  // Counts in the stored draft itself, not on the screen. No draft, or one without devices, gives
  // 0.
  const question = page.getByText('是否恢复上次未保存的作品？')
  const devices = async () =>
    (await readOwn(page, 'draft_work_1'))?.toString().match(/"type":"\w+Sprite"/g)?.length ?? 0

  // A guest draws, and signs in over it.
  await openBlankPanel(page, app.url)
  await ADD.wiring(page)
  await expect.poll(devices).toBe(1)
  await page.evaluate(() => {
    location.hash = '#/pages/login/login'
  })
  await signIn(page, app, first)
  await page.waitForURL(/editor/)
  await expect.poll(devices).toBe(1)

  // Another device signs the account out, and somebody else signs in over the drawing.
  await app.db.query(`update sessions set state = 'replaced'`)
  await press(page, '保存')
  await page.locator('.kit-popup input').fill('我的作品')
  await press(page, '存草稿')
  await press(page, '重新登录')
  await signIn(page, app, second)
  await page.waitForURL(/pages\/index\/index/)
  await startAt(page, panel)
  await untilOpen(page)
  // Counting doesn't wait for the question to appear, so the editor has to be open before.
  expect([await question.count(), await devices()]).toEqual([0, 0])
  // Two devices against the first pupil's one, so that the count tells whose drawing is found.
  await ADD.wiring(page)
  await ADD.wiring(page)
  await expect.poll(devices).toBe(2)

  // Codes aren't sent that soon again.
  await app.db.query(`delete from phone_flows`)
  await signInAtHome(page, app, first)
  await startAt(page, panel)
  await question.waitFor()
  // Still 1: the second pupil's two devices haven't replaced the first one's draft.
  expect(await devices()).toBe(1)
  await page.close()
})

test('whoever signs in after another sees none of that one’s saved works, and both find their own changes', async () => {
  const [first, second] = ['13800000067', '13800000068']
  const page = await openSignedIn(first)
  await startAt(page, `${app.url}/#/pages/editor/index`)
  await untilOpen(page)
  await ADD.wiring(page)
  await press(page, '保存')
  await page.locator('.kit-popup input').fill('我的作品')
  await press(page, '存草稿')
  await page.locator('article').first().getByRole('button').first().click()
  await press(page, '编辑')
  await page.waitForURL(/editor/)
  await untilOpen(page)
  await ADD.wiring(page)
  await untilDrafted(page)
  // Keeps the address of the saved work, which is opened again later under both accounts.
  const work = page.url()

  await app.db.query(`update sessions set state = 'replaced'`)
  await press(page, '保存')
  await press(page, '存草稿')
  await press(page, '重新登录')
  await signIn(page, app, second)
  await page.waitForURL(/pages\/index\/index/)
  await startAt(page, work)
  await page.getByText('作品不存在或未公开').waitFor()
  // Deleted this time, not marked as replaced: after the reload nobody is signed in, and the page
  // asks for that instead of saying the work doesn't exist.
  await app.db.query(`delete from sessions`)
  await page.reload()
  await page.getByText('请登录后打开').waitFor()

  await app.db.query(`delete from phone_flows`)
  await signInAtHome(page, app, first)
  await startAt(page, work)
  // The first pupil's added device was never saved, so the question shows that the draft outlived
  // the other's visit.
  await page.getByText('未保存的改动，是否恢复？').waitFor()
  await page.close()
})

test('who could not save leaves the page, and finds the work again', async () => {
  const page = await openSignedIn('13800000066')
  const openPanel = () => page.getByRole('button', { name: /^家庭电路工坊/ }).click()
  await openPanel()
  await untilOpen(page)
  await ADD.wiring(page)
  // The line breaks while the work is on its way.
  await page.route(/api.storage/, (route) => route.abort())
  await press(page, '保存')
  await page.locator('.kit-popup input').fill('我的作品')
  await press(page, '存草稿')
  await untilTold(page, '失败')
  await page.goBack()
  await press(page, '退出')
  await openPanel()
  // No step above waits for a draft to be stored: after the failed save, leaving must not lose it.
  await page.getByText('是否恢复上次未保存的作品？').waitFor()
  await page.close()
})
