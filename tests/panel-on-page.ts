import type { Page } from 'playwright-core'
import { DEVICES, type DeviceType } from '#catalogue/devices/index.ts'
import { distance, mapPoint, type Point } from '#view/canvas/index.ts'
import type { WiringEditorController } from '#view/wiring/controller/wiring-editor-controller.ts'
import { pinMarked } from '#view/wiring/testing/test-panel.ts'
import { SOURCES } from '#view/wiring/wires/potentials.ts'

/** A finger finds a terminal from so far, on the panel. */
const CLEAR = 16

/** In the page. Whatever is being edited is done first. */
function describe(this: Pick<WiringEditorController, 'app' | 'panel' | 'scenes'>) {
  const { app, panel, scenes } = this
  return scenes.look(() => ({
    matrix: app.scene.matrix,
    supplies: Array.from(panel.sources(), ({ id, pinType, centre }) => ({ id, code: pinType, centre })),
    devices: Array.from(panel.devices(), ({ alias, type, state, bounds, pins }) => ({
      name: alias || type,
      type: type as DeviceType,
      state,
      bounds,
      pins: pins.map(({ id, label, centre }) => ({ id, label, centre })),
    })),
    wires: Array.from(panel.lines.lineMap.values(), ({ start, end }) => [start.id, end.id]),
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
      /** Corners of all that stands on the panel. */
      corners: devices
        .flatMap(({ bounds: { x, y, width, height } }) => [
          { x, y },
          { x: x + width, y: y + height },
        ])
        .concat(supplies.map(({ centre }) => centre))
        .map(seen),
      /** "SA.L", or a supply. */
      terminal: (name: string) => seen(pin(name).centre),
      /** "QF.2 KM.1", whichever end it was drawn from. */
      hasWire(wire: string) {
        const [start, end] = wire.split(' ').map((name) => pin(name).id)
        return wires.some((ends) => ends.includes(start!) && ends.includes(end!))
      },
      state: (name: string) => named(name).state,
      /** Where a finger operates it: as near its middle as it meets no terminal. */
      device(name: string) {
        const { bounds, pins } = named(name)
        const middle = { x: bounds.x + bounds.width / 2, y: bounds.y + bounds.height / 2 }
        const places = [0, 0.1, 0.2, 0.3, 0.4].flatMap((part) =>
          [-part, part].flatMap((down) => [
            { x: middle.x, y: middle.y + down * bounds.height },
            { x: middle.x + down * bounds.width, y: middle.y },
          ]),
        )
        return seen(places.find((at) => pins.every(({ centre }) => distance(at, centre) > CLEAR)) ?? middle)
      },
    }
  }
}
