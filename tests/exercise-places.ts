import type { Page } from 'playwright-core'
import { JsonCompressor } from '#common/json-compressor.ts'
import { EXERCISES } from '#content/exercises/index.ts'
import { prepareExercise } from '#pages/editor/scene/exercise.ts'
import { distance, mapPoint, type Point } from '#view/canvas/index.ts'
import { TestPage } from '#view/wiring/controller/testing/test-page.ts'
import { loadTestPanel } from '#view/wiring/testing/test-panel.ts'

/** A finger finds a terminal from so far, on the panel. */
const CLEAR = 16

/** Where an opened exercise has its terminals ("SA.L") and devices: the same view fits the same panel. */
export async function placesOn(page: Page, key: string) {
  const { x, y, width, height } = (await page.locator('.render-host').boundingBox())!
  const { config } = EXERCISES.find((exercise) => exercise.key === key)!
  const { sceneJson } = prepareExercise(JsonCompressor.decompress(config))
  const twin = new TestPage('web')
  twin.room = { width, height }
  await twin.wait()
  await twin.send('scene.load', { sceneJson, fitView: true }).wait()
  const { scene } = twin.view.controller!.app
  const seen = (at: Point) => {
    const place = mapPoint(scene.matrix, at)
    return { x: x + place.x, y: y + place.y }
  }
  const panel = await loadTestPanel(sceneJson)
  return {
    /** Pixels to a unit of the panel. */
    scale: scene.matrix.a,
    /** Corners of all that stands on the panel. */
    corners: [...panel.panel.devices()]
      .flatMap(({ bounds: { x, y, width, height } }) => [
        { x, y },
        { x: x + width, y: y + height },
      ])
      .concat(Array.from(panel.panel.sources(), ({ x, y }) => ({ x, y })))
      .map(seen),
    terminal: (name: string) => seen(panel.pin(name).centre),
    /** As wires name the terminal that they begin or end at. */
    pinId: (name: string) => panel.pin(name).id,
    /** Where a finger operates it: as near its middle as it meets no terminal. */
    device(name: string) {
      const { bounds, pins } = panel.device(name)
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
