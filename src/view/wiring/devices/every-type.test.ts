/*
 * Builds one device of each type, using the type as its id, and takes the panel through export and
 * load to show that nothing is lost on the way.
 */
import { expect, test } from 'vitest'
import { DEVICES } from '#catalogue/devices/index.ts'
import { ControlManager } from '#view/wiring/scene/control-manager.ts'
import { testPanel } from '#view/wiring/testing/test-panel.ts'
import { deviceTypes } from './index.ts'

test('every type in the catalogue can be built, stored and built again', async () => {
  expect(deviceTypes().sort()).toEqual(Object.keys(DEVICES).sort())
  const { panel } = testPanel(Object.fromEntries(deviceTypes().map((type) => [type, type])))
  const facts = () =>
    Array.from(panel.devices(), ({ id, type, state, caption, pins }) => ({
      id,
      type,
      state,
      caption,
      pins: pins.map(({ id, label, x, y }) => ({ id, label, x, y })),
    }))
  const [built, scenes] = [facts(), new ControlManager(panel)]
  const text = scenes.export()
  expect(await scenes.load(text)).toBe(0)
  // These facts were copied as plain values before the load, so loading can't alter them.
  expect(facts()).toEqual(built)
  expect(scenes.export()).toBe(text)
})
