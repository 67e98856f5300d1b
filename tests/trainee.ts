import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { DEVICES, type DeviceType } from '#catalogue/devices/index.ts'
import type { Pin } from '#catalogue/devices/record.ts'
import { drag } from './browser.ts'
import { readStored } from './storage.ts'

interface Place {
  x: number
  y: number
}
interface Node extends Place {
  id: string
  rotation?: number
  data: { meta: { type: string }; pinType?: number }
}

/** Where a finger finds a supply of a blank panel. */
const SUPPLIES: Readonly<Record<string, number>> = { L: 1, N: 0, PE: 100 }
/** A supply's place is the corner of the area around it. */
const SUPPLY_CENTRE = 12
/** A pin's place is the corner of its dot. */
const PIN_CENTRE = 5

/**
 * A trainee at a blank panel that has not been moved or zoomed. Finds devices by the draft that the editor keeps, and
 * touches them as a finger does.
 */
export function trainee(page: Page, draftKey = 'draft_work_1') {
  const nodes = async (): Promise<Node[]> => {
    const draft = await readStored(page, draftKey)
    return typeof draft === 'string' ? JSON.parse(draft).children : []
  }
  const find = async (type: DeviceType) => (await nodes()).findLast(({ data }) => data.meta.type === type)
  /** From the panel to the screen. */
  const onScreen = async ({ x, y }: Place): Promise<Place> => {
    const panel = (await page.locator('.render-host').boundingBox())!
    return { x: panel.x + x, y: panel.y + y }
  }
  /** A place on a device, which may lie on its side. */
  const on = async (type: DeviceType, { x, y }: Place): Promise<Place> => {
    const device = (await find(type))!
    const turned = device.rotation === -90 ? { x: y, y: -x } : { x, y }
    return onScreen({ x: device.x + turned.x, y: device.y + turned.y })
  }
  const middle = (type: DeviceType) => on(type, { x: DEVICES[type].width / 2, y: DEVICES[type].height / 2 })

  /** "L", or a device's pin by its number from 1. */
  async function terminal(name: string): Promise<Place> {
    const code = SUPPLIES[name]
    if (code !== undefined) {
      const supply = (await nodes()).find(({ data }) => data.pinType === code)!
      return onScreen({ x: supply.x + SUPPLY_CENTRE, y: supply.y + SUPPLY_CENTRE })
    }
    const [type, number] = name.split('.') as [DeviceType, string]
    const pin: Pin = DEVICES[type].pins[Number(number) - 1]!
    return on(type, { x: pin.x + PIN_CENTRE, y: pin.y + PIN_CENTRE })
  }

  return {
    nodes,
    /** Looks a device up in the palette and drags it from where it appears. */
    async add(type: DeviceType, search: string, by: Place) {
      await page.getByRole('button', { name: '添加' }).click()
      await page.getByPlaceholder('搜索元器件').fill(search)
      await page.locator('.devices button').getByText(DEVICES[type].title, { exact: true }).click()
      await expect.poll(() => find(type)).toBeTruthy()
      const from = await middle(type)
      const { x, y } = (await find(type))!
      await drag(page, from, { x: from.x + by.x, y: from.y + by.y })
      await expect.poll(async () => (await find(type))!.x !== x || (await find(type))!.y !== y).toBe(true)
    },
    /** Each wire by a tap on its two ends. */
    async wire(...wires: [start: string, end: string][]) {
      for (const name of wires.flat()) {
        const at = await terminal(name)
        await page.touchscreen.tap(at.x, at.y)
      }
      await expect
        .poll(async () => (await nodes()).filter(({ data }) => data.meta.type === 'Line').length)
        .toBe(wires.length)
    },
    async tap(type: DeviceType) {
      const at = await middle(type)
      await page.touchscreen.tap(at.x, at.y)
    },
    terminal,
  }
}
