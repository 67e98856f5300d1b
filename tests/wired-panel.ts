import type { Page } from 'playwright-core'
import { DEVICES, type DeviceType } from '#catalogue/devices/index.ts'
import { coloursAt, press } from './browser.ts'
import { openBlankPanel, wiresOf } from './trainee.ts'

/** Of a terminal without voltage. */
export const DEAD = '#666666'

/** A panel with three phases in the app at `url`, on which fingers place and wire devices that go by short names. */
export async function wirePanel(
  page: Page,
  url: string,
  devices: Readonly<Record<string, DeviceType>>,
  wiring: string,
) {
  const hand = await openBlankPanel(page, url, 2)
  const wire = (text: string) => hand.wire(...wiresOf(text, devices))
  for (const type of Object.values(devices)) await hand.add(type, DEVICES[type].title)
  await press(page, '收起')
  await wire(wiring)
  return {
    wire,
    tap: (name: string, part?: string) => hand.tap(devices[name]!, part),
    /** On the body of the drive, which is VF: "up 3*ok menu…", of which the last is held. */
    async keys(presses: string) {
      for (const each of presses.split(' ')) {
        const [key = '', count = '1'] = each.split('*').reverse()
        if (key.endsWith('…')) await hand.hold(devices.VF!, key.slice(0, -1))
        else for (let i = 0; i < Number(count); i++) await hand.tap(devices.VF!, key)
      }
    },
    /** A live terminal has the colour of its phase. */
    async colours(...terminals: string[]) {
      const names = wiresOf(terminals.join(', '), devices).flat()
      return coloursAt(page, await Promise.all(names.map(hand.terminal)))
    },
  }
}
