import type { Page } from 'playwright-core'
import { DEVICES, type DeviceType } from '#catalogue/devices/index.ts'
import { distance, type ImageNode, mapPoint, type Point, type Rect } from '#view/canvas/index.ts'
import type { WiringEditorController } from '#view/wiring/controller/wiring-editor-controller.ts'
import { pinMarked } from '#view/wiring/testing/test-panel.ts'
import { POTENTIAL, SOURCES } from '#view/wiring/wires/potentials.ts'

/** Terminals that lie so far from a finger, on the panel, can still be read; closer than the second it may touch them. */
const CLEAR = [42, 16]

/** In the page. Whatever is being edited is done first, and every picture that its devices may show is there. */
async function describe(this: Pick<WiringEditorController, 'app' | 'panel' | 'scenes'>) {
  const { app, panel, scenes } = this
  const parts = Array.from(panel.devices(), ({ node }) => node.children).flat()
  const pictures = parts.filter((part): part is ImageNode => 'urls' in part)
  await app.images.ready(pictures.flatMap(({ urls }) => urls))
  return scenes.look(() => ({
    matrix: app.scene.matrix,
    supplies: Array.from(panel.sources(), ({ id, pinType, centre }) => ({ id, code: pinType, centre })),
    devices: Array.from(panel.devices(), ({ alias, type, state, bounds, nameBox, pins }) => ({
      name: alias || type,
      type: type as DeviceType,
      state,
      bounds,
      nameBox,
      pins: pins.map(({ id, label, centre, pinType }) => ({ id, label, centre, code: pinType })),
    })),
    wires: Array.from(panel.lines.lineMap.values(), ({ start, end, points }) => ({ ends: [start.id, end.id], points })),
  }))
}

/**
 * Asks the panel that a page shows for what stands where and what it does. The app keeps no door for that: the browser's
 * own tools find the panel among all that the page remembers.
 */
export async function panelOn(page: Page) {
  const { x, y } = (await page.locator('.render-host').boundingBox())!
  const devtools = await page.context().newCDPSession(page)
  const { result } = await devtools.send('Runtime.evaluate', { expression: 'Object.prototype' })
  const { objects } = await devtools.send('Runtime.queryObjects', { prototypeObjectId: result.objectId! })
  const found = await devtools.send('Runtime.callFunctionOn', {
    objectId: objects.objectId!,
    functionDeclaration: `function () {
      return this.find((one) => ['app', 'panel', 'scenes'].every((name) => Object.hasOwn(one, name)) && one.app.container.isConnected)
    }`,
  })

  return async () => {
    const asked = await devtools.send('Runtime.callFunctionOn', {
      objectId: found.result.objectId!,
      functionDeclaration: String(describe),
      awaitPromise: true,
      returnByValue: true,
    })
    const { matrix, supplies, devices, wires } = asked.result.value as Awaited<ReturnType<typeof describe>>
    const seen = (at: Point) => {
      const place = mapPoint(matrix, at)
      return { x: x + place.x, y: y + place.y }
    }
    const seenBox = ({ x, y, width, height }: Rect) => ({
      ...seen({ x, y }),
      width: width * matrix.a,
      height: height * matrix.a,
    })
    const named = (name: string) => {
      const device = devices.find((device) => device.name === name)
      if (!device) throw new Error(`No device is called ${name}`)
      return device
    }
    const pin = (terminal: string) => {
      const supply = SOURCES.find(({ marker }) => marker === terminal)
      if (supply) return supplies.find(({ code }) => code === supply.code)!
      const [name = '', ...mark] = terminal.split('.')
      const { type, pins } = named(name)
      return pinMarked(pins, DEVICES[type], mark.join('.'))!
    }
    return {
      /** Pixels to a unit of the panel. */
      scale: matrix.a,
      /** All that stands on the panel. */
      bounds: [
        ...devices.map(({ bounds }) => seenBox(bounds)),
        ...supplies.map(({ centre }) => ({ ...seen(centre), width: 0, height: 0 })),
      ],
      /** Corners of all wires. */
      ways: wires.flatMap(({ points }) => points.map(seen)),
      /** "SA.L", or a supply. */
      terminal: (name: string) => seen(pin(name).centre),
      /** Whether a supply reaches it now. */
      isLive: (name: string) => ![POTENTIAL.none, POTENTIAL.earth].some((code) => code === pin(name).code),
      /** The name that stands beside the terminal's device. */
      nameBeside(name: string) {
        const box = devices.find((device) => device.name === name.split('.')[0])?.nameBox
        return box && seenBox(box)
      },
      /** The way of "QF.2 KM.1", whichever end it was drawn from. */
      wire(name: string) {
        const [start, end] = name.split(' ').map((terminal) => pin(terminal).id)
        return wires.find(({ ends }) => ends.includes(start!) && ends.includes(end!))?.points.map(seen)
      },
      state: (name: string) => named(name).state,
      /** Where a finger operates it: as near its middle as its terminals stay clear, on a button's cap. */
      device(name: string) {
        const { bounds, pins } = named(name)
        const middle = { x: bounds.x + bounds.width / 2, y: bounds.y + bounds.height / 2 }
        const places = [0, 0.1, 0.2, 0.3, 0.4].flatMap((part) =>
          [-part, part].flatMap((down) => [
            { x: middle.x, y: middle.y + down * bounds.height },
            { x: middle.x + down * bounds.width, y: middle.y },
          ]),
        )
        const [place = middle] = CLEAR.flatMap((room) =>
          places.filter((at) => pins.every(({ centre }) => distance(at, centre) > room)),
        )
        return seen(place)
      },
    }
  }
}
