import { expect, test } from 'vitest'
import type { DeviceType } from '#catalogue/devices/index.ts'
import { press, tapView, untilOpen } from './browser.ts'
import { app, openPage, runApp } from './running-app.ts'
import { readOwn } from './storage.ts'
import { DEAD, wirePanel } from './wired-panel.ts'

runApp()

const LYING_TABLET = { viewport: { width: 1180, height: 820 } }

const LOADS = {
  M: 'ThreePhaseMotorSprite',
  RP: 'PotentiometerSprite',
  H: 'LampSprite',
  SB: 'ThreeSwitchSprite',
} as const

interface Story {
  /** Terminals by their numbers; the drive is VF. The green and the black button start it, the red one stops it. */
  wires: string
  /** Keys on the drive's body. */
  setting: string
  /** In place of the black button: a wire that turns the motor round for as long as it is there. */
  turn?: string
  /** A wire that trips the drive, and the key that resets it once the wire has gone. The lamp tells the fault. */
  trip: string
  reset: string
}

const DRIVES: [DeviceType, Story][] = [
  [
    'V20Sprite',
    {
      wires:
        'L1 VF.2, L2 VF.3, L3 VF.4, VF.25 M.3, VF.26 M.2, VF.27 M.1, VF.5 RP.1, VF.6 RP.2, VF.9 RP.3, ' +
        'VF.16 VF.18, VF.17 SB.9, SB.9 SB.2, SB.2 SB.6, SB.12 VF.12, SB.3 VF.13, SB.7 VF.14, L1 VF.23, VF.21 H.1, H.2 N',
      // 50 Hz; macro 7; then the fourth input trips.
      setting: 'menu menu… menu ok 6*up ok menu… menu ok up ok ok… up 2*ok 7*up 2*ok ok 9*down ok menu…',
      trip: 'VF.17 VF.15',
      reset: 'ok',
    },
  ],
  [
    'MD200Sprite',
    {
      wires:
        'L1 VF.12, L2 VF.13, L3 VF.14, VF.18 M.3, VF.19 M.2, VF.20 M.1, VF.8 RP.1, VF.6 RP.2, VF.9 RP.3, ' +
        'VF.5 SB.9, SB.9 SB.2, SB.2 SB.6, SB.12 VF.3, SB.3 VF.1, SB.7 VF.2, L1 VF.11, VF.10 H.1, H.2 N',
      // Commands by terminals, speed by AI; DI1 to DI3 start and stop it, DI4 trips; three wires.
      setting:
        'program 2*enter up enter up enter 2*up enter program 2*up 2*enter up enter up enter 2*down enter ' +
        'up enter 6*down enter up enter down enter 2*up enter 2*up enter 2*program',
      trip: 'VF.5 VF.4',
      reset: 'stop',
    },
  ],
  [
    'ACS510Sprite',
    {
      wires:
        'L1 VF.28, L2 VF.29, L3 VF.30, VF.33 M.3, VF.34 M.2, VF.35 M.1, VF.4 RP.1, VF.2 RP.2, VF.3 RP.3, ' +
        'VF.11 VF.12, VF.10 SB.9, SB.9 SB.2, SB.2 SB.6, SB.12 VF.15, SB.3 VF.13, SB.7 VF.14, L1 VF.25, VF.26 H.1, H.2 N',
      // The three-wire macro, with a button for each direction; a reset starts nothing; the sixth input trips.
      setting:
        '3*rightSoft down rightSoft up rightSoft leftSoft 3*down 2*rightSoft up rightSoft leftSoft 8*down rightSoft ' +
        '3*down rightSoft up rightSoft leftSoft 3*down rightSoft 2*down rightSoft 6*up rightSoft',
      trip: 'VF.10 VF.18',
      reset: 'leftSoft',
    },
  ],
  [
    'MS300Sprite',
    {
      wires:
        'L1 VF.21, L2 VF.22, L3 VF.23, VF.24 M.3, VF.25 M.2, VF.26 M.1, VF.1 RP.1, VF.3 RP.2, VF.2 RP.3, ' +
        'VF.16 SB.9, SB.9 SB.2, SB.12 VF.11, SB.3 VF.9, L1 VF.8, VF.6 H.1, H.2 N',
      // Speed by AVI, commands by terminals; three wires; the fourth input trips.
      setting: '3*enter 2*up enter up enter up enter mode enter 2*up 2*enter 2*up enter 4*up enter 7*up enter mode',
      turn: 'VF.16 VF.10',
      trip: 'VF.17 VF.12',
      reset: 'stop',
    },
  ],
]

test.each(DRIVES)(
  '%s, wired by hand and set by its own keys, starts, reverses, trips and is reset',

  async (type, { wires, setting, turn, trip, reset }) => {
    const page = await openPage(LYING_TABLET)
    const { wire, tap, colours, keys } = await wirePanel(page, app.url, { VF: type, ...LOADS }, wires)
    await keys(setting)
    const [l1, l2, l3] = await colours('L1', 'L2', 'L3')
    const motor = () => colours('M.3', 'M.2', 'M.1', 'H.1')
    await tap('SB', 'up')
    await expect.poll(motor).toEqual([l1, l2, l3, DEAD])
    await (turn ? wire(turn) : tap('SB', 'mid'))
    await expect.poll(motor).toEqual([l1, l3, l2, DEAD])
    await wire(trip)
    await expect.poll(motor).toEqual([DEAD, DEAD, DEAD, l1])
    await press(page, '后退')
    await keys(reset)
    await expect.poll(motor).toEqual([DEAD, DEAD, DEAD, DEAD])
  },
)

test('why a small key was refused doesn’t lie over the large keypad', async () => {
  const page = await openPage()
  const { keys } = await wirePanel(page, app.url, { VF: 'V20Sprite' }, 'L1 VF.2, L2 VF.3, L3 VF.4')
  await keys('run')
  const toast = page.locator('.toast:not(.toast-leave-active)').getByText('点显示屏可打开大键盘')
  await toast.waitFor()
  await keys('screen')
  await page.getByRole('dialog', { name: 'VORIVA-V20' }).waitFor()
  expect(await toast.count()).toBe(0)
})

test('the ACS510 holds a pressure by its transmitter, and calls a second pump if need be', async () => {
  const page = await openPage(LYING_TABLET)
  // It runs as usual, and can be skipped.
  await page.clock.install()
  const { wire, tap, colours, keys } = await wirePanel(
    page,
    app.url,
    {
      VF: 'ACS510Sprite',
      M: 'ThreePhaseMotorSprite',
      RP: 'PotentiometerSprite',
      PT: 'PressureTransmitterSprite',
      KM: 'AcNoContactorSprite',
      M2: 'AsyncMotorSprite',
      AUTO: 'SelfLockSwitchBlackSprite',
      START: 'SelfLockSwitchGreenSprite',
    },
    // Mains and pump; the wanted pressure; the measured one; inputs that enable, choose the controller, and start.
    'L1 VF.28, L2 VF.29, L3 VF.30, VF.33 M.3, VF.34 M.2, VF.35 M.1, VF.4 RP.1, VF.2 RP.2, VF.3 RP.3, ' +
      'VF.10 PT.1, VF.11 PT.2, VF.5 PT.3, VF.6 PT.2, ' +
      'VF.11 VF.12, VF.10 VF.17, VF.10 AUTO.2, AUTO.3 VF.14, AUTO.2 START.2, START.3 VF.18',
  )
  const [live] = await colours('L1')
  /** Whether each of the pumps turns a minute later. */
  const pumps = async () => {
    await page.clock.fastForward(60_000)
    return (await colours('M.3', 'M2.3')).map((colour) => colour === live)
  }
  const measure = async (pressure: string) => {
    await tap('PT')
    await page.getByText(pressure).click()
    await press(page, '确定')
  }

  await keys('voltage2 3*rightSoft down rightSoft 5*up rightSoft')
  await tap('AUTO')
  await tap('START')
  // It measures 30 MPa where 25 are wanted.
  expect(await pumps()).toEqual([false, false])
  await measure('20MPa')
  await expect.poll(pumps).toEqual([true, false])

  await tap('START')
  await keys('rightSoft up rightSoft')
  await wire(
    'VF.10 VF.15, L1 VF.25, VF.27 KM.9, KM.10 N, L1 KM.4, L2 KM.3, L3 KM.2, KM.5 M2.3, KM.6 M2.2, KM.7 M2.1, M2.5 M2.6, M2.6 M2.7',
  )
  await tap('START')
  await expect.poll(pumps).toEqual([true, true])
  await measure('30MPa')
  await expect.poll(pumps).toEqual([false, false])
})

test('the plain drive is played by its keys, and keeps the macro that its dialog sets', async () => {
  const page = await openPage()
  const { tap, colours, keys } = await wirePanel(
    page,
    app.url,
    {
      VF: 'VFDSprite',
      M: 'ThreePhaseMotorSprite',
      RP: 'PotentiometerSprite',
      H: 'LampSprite',
      S: 'SelfLockSwitchGreenSprite',
    },
    'L1 VF.U1, L2 VF.V1, L3 VF.W1, VF.U2 M.U, VF.V2 M.V, VF.W2 M.W, VF.+10V RP.+10V, VF.AI1 RP.OUT, VF.AGND RP.GND, ' +
      'VF.GND VF.DCOM, VF.+24V VF.DI6, VF.+24V S.23/NO, S.24/NO VF.DI2, L1 VF.RO3C, VF.RO3A VF.RO3B, VF.RO3B H.1, H.2 N',
  )
  const [l1, l2, l3] = await colours('L1', 'L2', 'L3')
  const motor = () => colours('M.U', 'M.V', 'M.W', 'H.1')
  await keys('up start')
  await expect.poll(motor).toEqual([l1, l2, l3, DEAD])
  // It misses its braking resistor.
  await keys('stop')
  await expect.poll(motor).toEqual([DEAD, DEAD, DEAD, l1])
  await keys('leftSoft')
  await expect.poll(motor).toEqual([DEAD, DEAD, DEAD, DEAD])
  await keys('direction start')
  await expect.poll(motor).toEqual([l1, l3, l2, DEAD])

  const settings = page.getByRole('dialog', { name: '参数设置' })
  const macro = settings.getByRole('button', { name: '参数值' })
  await keys('rightSoft')
  await macro.tap()
  await page.getByText('交变宏', { exact: true }).tap()
  await page.locator('.van-picker__confirm').tap()
  await expect.poll(() => macro.textContent()).toContain('交变宏')
  await press(page, '确定')
  await settings.waitFor({ state: 'detached' })
  // No input is closed: the terminals stop it.
  await keys('control')
  await expect.poll(motor).toEqual([DEAD, DEAD, DEAD, l1])
  await keys('leftSoft')
  await tap('S')
  await expect.poll(motor).toEqual([l1, l3, l2, DEAD])

  await expect.poll(async () => String(await readOwn(page, 'draft_work_2'))).toContain('"9902":"3"')
  await page.reload()
  await press(page, '确定')
  await untilOpen(page)
  // All of the panel is in sight now: this is where its key for settings has moved.
  await tapView(page, { x: 213, y: 299 })
  await expect.poll(() => macro.textContent()).toContain('交变宏')
})
