import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { WORK_KINDS, type WorkKindName } from '#records/work-kinds.ts'
import { pressOnTop as press, startAt } from './browser.ts'
import { publicWork } from './public-work.ts'
import { app, openSignedIn, runApp } from './running-app.ts'

runApp()

const ready = (page: Page) => page.locator('.editor__wait').waitFor({ state: 'detached' })

/** In each editor something that adds one to what the work is made of. */
const ADD: Readonly<Record<WorkKindName, (page: Page) => Promise<unknown>>> = {
  async wiring(page) {
    await press(page, '添加')
    await page.getByPlaceholder('搜索元器件').fill('蜂鸣器')
    await page.locator('.devices button').first().click()
    await press(page, '收起')
  },
  async schematic(page) {
    await press(page, '添加')
    await press(page, '负载')
    await page.getByRole('button', { name: '指示灯' }).click()
    await press(page, '确定')
    await press(page, '关闭')
  },
  ladder: (page) => press(page, '新增梯级'),
}

/** The phone takes the page away soon after the last touch, and brings it back. */
async function reload(page: Page) {
  await page.waitForTimeout(1500)
  await page.reload()
}

for (const [at, kind] of (['wiring', 'schematic', 'ladder'] as const).entries())
  test(`changes to a work outlive a reload, to somebody else’s and to an own one: ${kind}`, {
    timeout: 90_000,
  }, async () => {
    const { square } = WORK_KINDS[kind]
    const page = await openSignedIn(`1380000006${at}`)
    const size = async (id: string) => (await publicWork(app.url, kind, id)).spriteCount
    /** Changes what is open, goes on with it after a reload, and gives what is then sent to the cloud. */
    const changeAndSave = async () => {
      await ready(page)
      await ADD[kind](page)
      await reload(page)
      await page.getByText('未保存的改动，是否恢复？').waitFor()
      await press(page, '恢复')
      await ready(page)
      await press(page, '保存')
      await page.locator('.kit-popup input').fill('我的作品')
      const [request] = await Promise.all([page.waitForRequest(/orks-app/), press(page, '存草稿')])
      await page.locator('article').first().waitFor()
      return request.postDataJSON()
    }

    await startAt(page, `${app.url}/#/${square}`)
    await page.locator('article').first().getByRole('button').first().click()
    await press(page, '引用编辑')
    await page.waitForURL(/editor/)
    const id = new URLSearchParams(page.url().split('?')[1]).get('id')!
    const copied = await changeAndSave()
    expect([copied.type, copied.data.spriteCount]).toEqual(['add', (await size(id)) + 1])

    await page.locator('article').first().getByRole('button').first().click()
    await press(page, '编辑')
    await page.waitForURL(/editor/)
    const changed = await changeAndSave()
    expect([changed.type, changed.data.spriteCount]).toEqual(['update', copied.data.spriteCount + 1])
    await page.close()
  })
