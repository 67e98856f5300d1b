import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { DEVICES, type DeviceType } from '#catalogue/devices/index.ts'
import type { DeviceRecord, Pin } from '#catalogue/devices/record.ts'
import type { Point } from '#view/canvas/index.ts'
import { drag, hold, pressOnTop, startAt, tapView, untilOpen } from './browser.ts'
import { readOwn } from './storage.ts'

interface Node extends Point {
  id: string
  rotation?: number
  data: { meta: { type: string }; pinType?: number }
}

/** Where a finger finds a supply of a blank panel. */
const SUPPLIES: Readonly<Record<string, number>> = { L: 1, L1: 1000, L2: 2000, L3: 3000, N: 0, PE: 100 }
/** A supply's place is the corner of the area around it. */
const SUPPLY_CENTRE = 12
/** A pin's place is the corner of its dot. */
const PIN_CENTRE = 5

/** The panel is there, and nothing stands on it. */
export const untilBlank = (page: Page) => page.getByText('点“添加”放上元器件').waitFor()

/** Starts the app at a blank panel, of a household unless told otherwise, and gives the hands that work on it. */
export async function openBlankPanel(page: Page, url: string, sceneType = 1) {
  await startAt(page, `${url}/#/pages/editor/index?sceneType=${sceneType}`)
  await untilOpen(page)
  await untilBlank(page)
  return trainee(page, `draft_work_${sceneType}`)
}

/** Puts the first device that a search finds on the open panel, wherever that finds room for it. */
export async function addDevice(page: Page, search: string) {
  await untilOpen(page)
  await pressOnTop(page, '添加')
  await page.getByPlaceholder('搜索元器件').fill(search)
  await page.locator('.devices button').first().click()
  await pressOnTop(page, '收起')
}

/**
 * A trainee at a blank panel that has not been moved or zoomed. Finds devices by the draft that the editor keeps, and
 * touches them as a finger does.
 */
export function trainee(page: Page, draftKey = 'draft_work_1') {
  const nodes = async (): Promise<Node[]> => {
    const draft = await readOwn(page, draftKey)
    return typeof draft === 'string' ? JSON.parse(draft).children : []
  }
  const find = async (type: DeviceType) => (await nodes()).findLast(({ data }) => data.meta.type === type)

  /** From the panel to the screen. */
  const onScreen = async ({ x, y }: Point): Promise<Point> => {
    const panel = (await page.locator('.page:not([inert]) .render-host').boundingBox())!
    return { x: panel.x + x, y: panel.y + y }
  }
  /** Of the device, or of the part of it that its record gives this name. */
  const middleOf = async (type: DeviceType, part = '') => {
    const record: DeviceRecord = DEVICES[type]
    const { x, y, width, height } = record.taps?.[part] ?? { x: 0, y: 0, ...record }
    return onScreen(placeOn((await find(type))!, { x: x + width / 2, y: y + height / 2 }))
  }
  const tapAt = (at: Point) => tapView(page, at)

  return {
    /** Looks a device up in the palette. It stays where it appears, or is dragged from there. */
    async add(type: DeviceType, search: string, by?: Point) {
      const field = page.getByPlaceholder('搜索元器件')
      if (!(await field.isVisible())) await page.getByRole('button', { name: '添加' }).click()
      await field.fill(search)
      await page.locator('.devices button').getByText(DEVICES[type].title, { exact: true }).first().click()
      await expect.poll(() => find(type)).toBeTruthy()
      if (!by) return
      const { x, y } = (await find(type))!
      const from = await middleOf(type)
      await drag(page, from, { x: from.x + by.x, y: from.y + by.y })
      await expect.poll(() => find(type)).not.toMatchObject({ x, y })
    },

    /** Each wire by a tap on its two ends: "L", or a device's pin by its number from 1 or by its marking. */
    async wire(...wires: [start: string, end: string][]) {
      const present = await nodes()
      for (const name of wires.flat()) await tapAt(await onScreen(terminal(name, present)))
      await expect.poll(async () => linesOf(await nodes())).toBe(linesOf(present) + wires.length)
    },

    /** The device as it would be saved. */
    look: find,
    tap: async (type: DeviceType, part?: string) => tapAt(await middleOf(type, part)),
    hold: async (type: DeviceType, part?: string) => hold(page, await middleOf(type, part)),
    terminal: async (name: string) => onScreen(terminal(name, await nodes())),
  }
}

const linesOf = (nodes: readonly Node[]) => nodes.filter(({ data }) => data.meta.type === 'Line').length

/** "L KM.A1, KM.A2 N" as wires, with the devices' types in place of their short names. */
export const wiresOf = (text: string, devices: Readonly<Record<string, DeviceType>>) =>
  text
    .replace(/\w+(?=\.)/g, (name) => devices[name] ?? name)
    .split(', ')
    .map((wire) => wire.split(' ') as [start: string, end: string])

/** A place on a device, which may lie on its side. */
function placeOn({ x, y, rotation }: Node, at: Point): Point {
  return rotation === -90 ? { x: x + at.y, y: y - at.x } : { x: x + at.x, y: y + at.y }
}

function terminal(name: string, present: Node[]): Point {
  const code = SUPPLIES[name]
  if (code !== undefined) {
    const { x, y } = present.find(({ data }) => data.pinType === code)!
    return { x: x + SUPPLY_CENTRE, y: y + SUPPLY_CENTRE }
  }
  const [type, mark] = [name.slice(0, name.indexOf('.')) as DeviceType, name.slice(name.indexOf('.') + 1)]
  const pins: readonly Pin[] = DEVICES[type].pins
  const pin = pins[Number(mark) - 1] ?? pins.find((pin) => pin.mark === mark || pin.label === mark)!
  const device = present.find(({ data }) => data.meta.type === type)!
  return placeOn(device, { x: pin.x + PIN_CENTRE, y: pin.y + PIN_CENTRE })
}
