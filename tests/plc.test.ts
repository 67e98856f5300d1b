import { expect, test } from 'vitest'
import { colourAt, PHONE, press, startAt } from './browser.ts'
import { app, browser, runApp } from './running-app.ts'
import { signIn } from './sign-in.ts'
import { trainee } from './trainee.ts'

runApp()

test('a PLC runs a program from the ladder editor against its wires, and shows how it runs', {
  timeout: 120_000,
}, async () => {
  const page = await browser.newPage({ ...PHONE, deviceScaleFactor: 1 })
  await page.goto(`${app.url}/#/pages/login/login`)
  await signIn(page, app, '13800000041')
  await page.waitForURL(/pages\/index\/index/)
  await startAt(page, `${app.url}/#/pages/editor/index`)
  await page.getByText('点“添加”放上元器件').waitFor()
  const hand = trainee(page)
  await hand.add('Plc3umrSprite', 'fx3u48mr')
  await hand.add('GreenLightSprite', '指示灯')
  await press(page, '收起')
  const [plc, lamp] = ['Plc3umrSprite', 'GreenLightSprite']
  await hand.wire(
    ['L', `${plc}.16`],
    ['N', `${plc}.17`],
    ['L', `${plc}.44`],
    [`${plc}.31`, `${lamp}.1`],
    [`${lamp}.2`, 'N'],
  )
  const output = async () => {
    const { x, y } = await hand.terminal(`${lamp}.1`)
    return colourAt(page, x, y)
  }
  expect(await output()).toBe('#666666')

  await hand.tap('Plc3umrSprite', 'download')
  await press(page, '新建程序')
  await page.getByRole('button', { name: '新增梯级' }).waitFor()
  await press(page, '更多')
  await press(page, '导入示例')
  // Its output is on while the input isn't.
  await page.getByRole('button', { name: /^02 / }).click()
  await press(page, '保存')
  await press(page, '仅下载')
  await page.getByText('下载成功').waitFor()
  await expect.poll(output).toBe('#ff4444')

  await hand.tap('Plc3umrSprite', 'monitor')
  await press(page, '设备监控')
  await page.getByText('Y000').waitFor()
  await press(page, '关闭')
})
