/*
 * Wires a PLC to a frequency drive and a motor, downloads an example program through the editor,
 * and follows what happens by the colours of terminals. A test first reads the colours of the
 * three supply phases; the motor runs when its terminals show the same, and stands when they are
 * dead. The program must be downloaded before the switches are tapped, since it is the PLC that
 * gives the drive its command.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { press, TABLET, untilTold } from './browser.ts'
import { app, openSignedIn, runApp } from './running-app.ts'
import { DEAD, wirePanel } from './wired-panel.ts'

runApp()

/** From the open download menu of a PLC to an example that runs in it. */
async function downloadExample(page: Page, number: string) {
  await press(page, '新建程序')
  await press(page, '更多')
  await press(page, '导入示例')
  // The space after the number keeps a search for 4 from matching 40.
  await page.getByRole('button', { name: new RegExp(`^${number} `) }).click()
  await press(page, '保存')
  await press(page, '仅下载')
  await untilTold(page, '下载成功')
  // The sheet must be gone before the next tap, or it would still cover the panel.
  await page.getByText('仅下载').waitFor({ state: 'hidden' })
}

test('a PLC with transistors starts a drive, and drops its command when the drive trips', async () => {
  // Programs are downloaded for users only.
  const page = await openSignedIn('13800000061', TABLET)
  const { tap, colours, keys } = await wirePanel(
    page,
    app.url,
    {
      ...{ A: 'Plc3umtSprite', VF: 'VFDSprite', M: 'ThreePhaseMotorSprite', RP: 'PotentiometerSprite' },
      ...{ S1: 'ComplexSwitchGreenSprite', S2: 'SelfLockSwitchRedSprite' },
    },
    // The second button takes away the signal.
    'L1 VF.U1, L2 VF.V1, L3 VF.W1, VF.U2 M.U, VF.V2 M.V, VF.W2 M.W, ' +
      'VF.+10V RP.+10V, VF.AGND RP.GND, VF.AI1 S2.11/NC, S2.12/NC RP.OUT, L1 A.L, N A.N, A.0V A.S/S, ' +
      'A.24V S1.23/NO, S1.24/NO A.X0, A.24V VF.RO3C, VF.RO3A A.X2, A.24V A.+V0, A.Y0 VF.DI1, A.0V VF.DCOM',
  )
  const motor = () => colours('M.U', 'M.V', 'M.W')
  // Order matters: L1, L2 and L3 are wired through the drive to U, V and W, so equal lists mean
  // that each phase arrives at its own terminal.
  const turning = await colours('L1', 'L2', 'L3')
  await tap('A', 'download')
  await downloadExample(page, '40')
  await keys('control')
  await tap('S1')
  await expect.poll(motor).toEqual(turning)
  // Opens contact 11/12, through which the potentiometer's signal reaches AI1. The drive trips and
  // tells the PLC by its relay RO3 on X2.
  await tap('S2')
  await expect.poll(motor).toEqual([DEAD, DEAD, DEAD])
  // A tripped drive stops the motor by itself; a dead DI1 shows that the PLC has also withdrawn
  // Y0.
  await expect.poll(() => colours('VF.DI1')).toEqual([DEAD])
  // The signal comes back first, then the drive's key is pressed, and only then is S1 tapped to
  // start again.
  await tap('S2')
  await keys('leftSoft')
  await tap('S1')
  await expect.poll(motor).toEqual(turning)
})

test('a PLC with relays takes a drive from one speed to the next', async () => {
  const page = await openSignedIn('13800000062', TABLET)
  const { tap, colours, keys } = await wirePanel(
    page,
    app.url,
    {
      ...{ A: 'Plc2Sprite', VF: 'V20Sprite', M: 'ThreePhaseMotorSprite' },
      ...{ S1: 'ComplexSwitchGreenSprite', S2: 'ComplexSwitchYellowSprite', S3: 'ComplexSwitchRedSprite' },
    },
    'L1 VF.L1, L2 VF.L2, L3 VF.L3, VF.U M.U, VF.V M.V, VF.W M.W, L1 A.L1, N A.N, A.M A.1M, ' +
      'A.L+ S1.23/NO, S1.24/NO A.I0.0, A.L+ S2.23/NO, S2.24/NO A.I0.1, A.L+ S3.23/NO, S3.24/NO A.I0.3, ' +
      // From the drive's own 24 V to its inputs DI1 and DI2, and from their common back to it.
      'VF.17 A.1L, A.Q0.0 VF.12, A.Q0.1 VF.13, VF.16 VF.18',
  )
  const motor = () => colours('M.U', 'M.V', 'M.W')
  const turning = await colours('L1', 'L2', 'L3')
  await tap('A', 'download')
  await downloadExample(page, '37')

  // 50 Hz; then macro 4: the inputs choose fixed frequencies, and any of these starts the motor.
  await keys('menu menu… menu ok 3*up ok menu…')
  const keypad = page.getByRole('dialog', { name: 'VORIVA-V20' })
  // Colours tell whether the motor is fed, not how fast it turns, so the frequency is read from
  // the drive's keypad. It is closed again and waited for until it has left the page, because the
  // switches are tapped next.
  const look = async (frequency: string) => {
    await keys('screen')
    await expect.poll(() => keypad.locator('.main').textContent()).toBe(frequency)
    await press(page, '关闭面板')
    await keypad.waitFor({ state: 'detached' })
  }

  await tap('S1')
  await expect.poll(motor).toEqual(turning)
  await look('10.00')
  // S1 was tapped before and not again: the PLC has to take the drive from 10.00 to 15.00 by its
  // outputs to DI1 and DI2.
  await tap('S2')
  await look('15.00')
  await tap('S3')
  // S3 takes the command away, and the motor's three terminals go dead.
  await expect.poll(motor).toEqual([DEAD, DEAD, DEAD])
})
