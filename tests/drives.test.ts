import { expect, test } from 'vitest'
import { ControlManager } from '#view/wiring/scene/control-manager.ts'
import { testPanel } from '#view/wiring/testing/test-panel.ts'
import { PHONE, startAt } from './browser.ts'
import { app, browser, runApp } from './running-app.ts'
import { leaveStored, readStored } from './storage.ts'

runApp()

const DRAFT = 'draft_work_1'

/** A drive that is fed, with its motor. */
function motorBehindDrive(): string {
  const panel = testPanel({ VF: 'ACS510Sprite', M: 'ThreePhaseMotorSprite' })
  panel.device('VF').moveTo({ x: 150, y: 60 })
  panel.device('M').moveTo({ x: 180, y: 500 })
  panel.wire('L1', 'VF.#28', 'L2', 'VF.#29', 'L3', 'VF.#30', 'VF.#33', 'M.U', 'VF.#34', 'M.V', 'VF.#35', 'M.W')
  const scene = JSON.parse(new ControlManager(panel.panel).export())
  const supplies = scene.children.filter((node: { data: { isOrigin?: boolean } }) => node.data.isOrigin)
  for (const [at, supply] of supplies.entries()) Object.assign(supply, { x: 10 + 60 * at, y: 670 })
  return JSON.stringify(scene)
}

test('a drive is set and started by its large keypad, and keeps what was set when the page opens again', async () => {
  const page = await browser.newPage(PHONE)
  await page.goto(app.url)
  await page.waitForSelector('main')
  await leaveStored(page, DRAFT, motorBehindDrive())
  const dialog = page.getByRole('dialog', { name: 'VORIVA-ACS510' })
  const openKeypad = async () => {
    await startAt(page, `${app.url}/#/pages/editor/index`)
    await page.getByText('确定', { exact: true }).tap()
    const canvas = (await page.locator('.render-host').boundingBox())!
    // The drive starts up for a second.
    await page.waitForTimeout(2500)
    await page.touchscreen.tap(canvas.x + 250, canvas.y + 135)
    await dialog.waitFor()
  }
  await openKeypad()
  const press = async (...keys: string[]) => {
    for (const key of keys) await dialog.locator('.keys button').getByText(key, { exact: true }).tap()
  }

  await press('▷', '▷', '▷', '▼', '▷', '▲', '▲', '▷')
  await dialog.getByText('参数已保存').waitFor()
  await dialog.getByText('交变宏', { exact: true }).waitFor()
  await press('◁', '◁', '◁')
  await dialog.locator('button', { hasText: 'LOC' }).tap()
  await press('▲', '▲', '▲', 'START')
  await expect.poll(() => dialog.locator('.large').textContent()).toBe('3.0 Hz')
  await press('STOP')
  await expect.poll(() => dialog.locator('.large').textContent()).toBe('0.0 Hz')

  await dialog.getByRole('button', { name: '关闭面板' }).tap()
  await expect.poll(async () => String(await readStored(page, DRAFT))).toContain('"9902":3')
  await openKeypad()
  expect(await dialog.locator('.head').textContent()).toBe('LOCFWD3.0Hz')
})
