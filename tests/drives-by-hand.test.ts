import { expect, test } from 'vitest'
import type { DeviceType } from '#catalogue/devices/index.ts'
import { coloursAt, PHONE, press, startAt } from './browser.ts'
import { app, browser, runApp } from './running-app.ts'
import { trainee } from './trainee.ts'

runApp()

const TABLET = { ...PHONE, viewport: { width: 1024, height: 768 }, deviceScaleFactor: 1 }

/** Of a terminal without voltage. */
const DEAD = '#666666'

const LOADS: Readonly<Record<string, [DeviceType, search: string]>> = {
  M: ['ThreePhaseMotorSprite', '三相电机'],
  RP: ['PotentiometerSprite', '电位器'],
  H: ['LampSprite', '灯泡'],
  SB: ['ThreeSwitchSprite', '按钮盒'],
}

interface Story {
  search: string
  /** Terminals by their numbers; the drive is VF. The green and the black button start it, the red one stops it. */
  wires: string
  /** Keys on the drive's body; "menu…" is held. */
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
]

test.each(DRIVES)(
  '%s, wired by hand and set by its own keys, starts, reverses, trips and is reset',
  { timeout: 120_000 },
  async (type, { search, wires, setting, trip, reset }) => {
    const page = await browser.newPage(TABLET)
    await startAt(page, `${app.url}/#/pages/editor/index?id=&sceneType=2`)
    const hand = trainee(page, 'draft_work_2')
    const typeOf = (name: string) => LOADS[name]?.[0] ?? type
    const wiresOf = (text: string) =>
      text.split(', ').map((wire) => wire.replace(/(\w+)\./g, (_, name) => `${typeOf(name)}.`).split(' '))
    const colours = async (...ends: string[]) =>
      coloursAt(page, await Promise.all(wiresOf(ends.join(', ')).map(([end]) => hand.terminal(end!))))
    const keys = async (presses: string) => {
      for (const each of presses.split(' ')) {
        const [key = '', count = '1'] = each.split('*').reverse()
        if (key.endsWith('…')) await hand.hold(type, key.slice(0, -1))
        else for (let i = 0; i < Number(count); i++) await hand.tap(type, key)
      }
    }

    for (const device of [[type, search] as const, ...Object.values(LOADS)]) await hand.add(...device)
    await press(page, '收起')
    await hand.wire(...(wiresOf(wires) as [string, string][]))
    await keys(setting)
    const [l1, l2, l3] = await colours('L1', 'L2', 'L3')
    const motor = () => colours('M.3', 'M.2', 'M.1', 'H.1')
    await hand.tap('ThreeSwitchSprite', 'up')
    await expect.poll(motor).toEqual([l1, l2, l3, DEAD])
    await hand.tap('ThreeSwitchSprite', 'mid')
    await expect.poll(motor).toEqual([l1, l3, l2, DEAD])
    await hand.wire(...(wiresOf(trip) as [string, string][]))
    await expect.poll(motor).toEqual([DEAD, DEAD, DEAD, l1])
    await press(page, '后退')
    await keys(reset)
    await expect.poll(motor).toEqual([DEAD, DEAD, DEAD, DEAD])
  },
)
