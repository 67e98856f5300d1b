import type { Page } from 'playwright-core'
import { ControlManager } from '#view/wiring/scene/control-manager.ts'
import { testPanel } from '#view/wiring/testing/test-panel.ts'
import { startAt, tapView, untilOpen } from './browser.ts'
import { leaveStored, readOwn } from './storage.ts'

const DRAFT = 'draft_work_1'

/**
 * A drive by its type, what its large keypad is called, its terminals: three inputs, then three outputs. `screen`: where a
 * finger finds the small keypad's display, in CSS px.
 */
export type DriveOnPanel = [type: string, name: string, terminals: readonly number[], screen?: { x: number; y: number }]

/** Such a drive that is fed, with its motor. */
export function motorBehindDrive(type: string, terminals: readonly number[]): string {
  const panel = testPanel({ VF: type, M: 'ThreePhaseMotorSprite' })
  panel.device('VF').moveTo({ x: 150, y: 60 })
  panel.device('M').moveTo({ x: 180, y: 500 })
  for (const [at, end] of ['L1', 'L2', 'L3', 'M.U', 'M.V', 'M.W'].entries()) panel.wire(end, `VF.#${terminals[at]}`)
  const scene = JSON.parse(new ControlManager(panel.panel).export())
  const supplies = scene.children.filter((node: { data: { isOrigin?: boolean } }) => node.data.isOrigin)
  for (const [at, supply] of supplies.entries()) Object.assign(supply, { x: 10 + 60 * at, y: 670 })
  return JSON.stringify(scene)
}

/** The editor of the app at `url` with such a drive, and its large keypad. */
export async function openDrive(page: Page, url: string, ...drive: DriveOnPanel) {
  const [type, name, terminals, screen = { x: 250, y: 70 }] = drive
  await page.goto(url)
  await page.waitForSelector('main')
  await leaveStored(page, DRAFT, motorBehindDrive(type, terminals))
  const dialog = page.getByRole('dialog', { name })
  return {
    dialog,
    draft: async () => String(await readOwn(page, DRAFT)),
    async openKeypad() {
      await startAt(page, `${url}/#/pages/editor/index`)
      await page.getByText('确定', { exact: true }).tap()
      await untilOpen(page)
      const canvas = (await page.locator('.render-host').boundingBox())!
      await tapView(page, { x: canvas.x + screen.x, y: canvas.y + screen.y })
      await dialog.waitFor()
      // One of the drives starts up for a second, and hears no key so long.
      await dialog.getByText('初始化中').waitFor({ state: 'hidden' })
    },
    async press(...keys: string[]) {
      for (const key of keys) await dialog.locator('.keys button').getByText(key, { exact: true }).tap()
    },
    close: () => dialog.getByRole('button', { name: '关闭面板' }).tap(),
  }
}
