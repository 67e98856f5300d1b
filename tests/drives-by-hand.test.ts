import { expect, test } from 'vitest'
import type { DeviceType } from '#catalogue/devices/index.ts'
import { coloursAt, PHONE, press, startAt } from './browser.ts'
import { app, browser, runApp } from './running-app.ts'
import { trainee } from './trainee.ts'

runApp()

const TABLET = { ...PHONE, viewport: { width: 1180, height: 820 }, deviceScaleFactor: 1 }

/** Of a terminal without voltage. */
const DEAD = '#666666'

type Devices = Readonly<Record<string, readonly [DeviceType, search: string]>>

/**
 * A new panel on which fingers place these devices and wire their terminals, named as VF.28. The drive is VF. Time runs
 * as usual, and can be skipped.
 */
async function wirePanel(devices: Devices & { VF: Devices[string] }, wires: string) {
  const page = await browser.newPage(TABLET)
  await page.clock.install()
  await startAt(page, `${app.url}/#/pages/editor/index?id=&sceneType=2`)
  const hand = trainee(page, 'draft_work_2')
  const typeOf = (name: string) => devices[name]![0]
  const wiresOf = (text: string) =>
    text.split(', ').map((wire) => wire.replace(/(\w+)\./g, (_, name) => `${typeOf(name)}.`).split(' '))
  const wire = (text: string) => hand.wire(...(wiresOf(text) as [string, string][]))

  for (const device of Object.values(devices)) await hand.add(...device)
  await press(page, '收起')
  await wire(wires)
  return {
    page,
    wire,
    tap: (name: string, part?: string) => hand.tap(typeOf(name), part),
    colours: async (...ends: string[]) =>
      coloursAt(page, await Promise.all(wiresOf(ends.join(', ')).map(([end]) => hand.terminal(end!)))),
    /** On the drive's body: "up 3*ok menu…", of which the last is held. */
    async keys(presses: string) {
      for (const each of presses.split(' ')) {
        const [key = '', count = '1'] = each.split('*').reverse()
        if (key.endsWith('…')) await hand.hold(typeOf('VF'), key.slice(0, -1))
        else for (let i = 0; i < Number(count); i++) await hand.tap(typeOf('VF'), key)
      }
    },
  }
}

const LOADS: Devices = {
  M: ['ThreePhaseMotorSprite', '三相电机'],
  RP: ['PotentiometerSprite', '电位器'],
  H: ['LampSprite', '灯泡'],
  SB: ['ThreeSwitchSprite', '按钮盒'],
}

interface Story {
  search: string
  /** Terminals by their numbers; the drive is VF. The green and the black button start it, the red one stops it. */
  wires: string
  /** Keys on the drive's body. */
  setting: string
  /** A wire that trips the drive, and the key that resets it once the wire has gone. The lamp tells the fault. */
  trip: string
  reset: string
}

const DRIVES: [DeviceType, Story][] = [
  [
    'V20Sprite',
    {
      search: 'V20',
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
      search: 'MD200',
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
      search: 'acs510',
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
]

test.each(DRIVES)(
  '%s, wired by hand and set by its own keys, starts, reverses, trips and is reset',
  { timeout: 120_000 },
  async (type, { search, wires, setting, trip, reset }) => {
    const { page, wire, tap, colours, keys } = await wirePanel({ VF: [type, search], ...LOADS }, wires)
    await keys(setting)
    const [l1, l2, l3] = await colours('L1', 'L2', 'L3')
    const motor = () => colours('M.3', 'M.2', 'M.1', 'H.1')
    await tap('SB', 'up')
    await expect.poll(motor).toEqual([l1, l2, l3, DEAD])
    await tap('SB', 'mid')
    await expect.poll(motor).toEqual([l1, l3, l2, DEAD])
    await wire(trip)
    await expect.poll(motor).toEqual([DEAD, DEAD, DEAD, l1])
    await press(page, '后退')
    await keys(reset)
    await expect.poll(motor).toEqual([DEAD, DEAD, DEAD, DEAD])
  },
)

test('the ACS510 holds a pressure by its transmitter, and calls a second pump when it can do no more', {
  timeout: 120_000,
}, async () => {
  const { page, wire, tap, colours, keys } = await wirePanel(
    {
      VF: ['ACS510Sprite', 'acs510'],
      M: ['ThreePhaseMotorSprite', '三相电机'],
      RP: ['PotentiometerSprite', '电位器'],
      PT: ['PressureTransmitterSprite', '压力变送器'],
      KM: ['AcNoContactorSprite', '常开交流接触器'],
      M2: ['AsyncMotorSprite', '异步电机'],
      AUTO: ['SelfLockSwitchBlackSprite', '自锁按钮'],
      START: ['SelfLockSwitchGreenSprite', '自锁按钮'],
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
