/*
 * Checks by numbers how a Glance moves the view and takes it back, and how keepSightInTurns does
 * the same when the app is resized.
 */
import { expect, test } from 'vitest'
import { Box, CanvasApp } from '#view/canvas/index.ts'
import { areaInSight, Glance, keepSightInTurns } from './sight.ts'

const UPPER_HALF = { width: 400, height: 300 }

test('what a sheet covers comes into sight by the shortest way; what is too large gets smaller', () => {
  const { scene } = new CanvasApp({ width: 400, height: 600 })
  const glance = new Glance(scene)
  glance.at({ x: 100, y: 500, width: 50, height: 50 }, UPPER_HALF)
  // The box ends at 550 and the room at 300, so the view moves by 250 and no further.
  expect(areaInSight(scene, UPPER_HALF)).toEqual({ x: 0, y: 250, ...UPPER_HALF })
  glance.at({ x: 20, y: 300, width: 50, height: 50 }, UPPER_HALF)
  expect(areaInSight(scene, UPPER_HALF)).toEqual({ x: 0, y: 250, ...UPPER_HALF })
  glance.at({ x: -100, y: 0, width: 100, height: 600 }, UPPER_HALF)
  // 600 units in a room 300 px high need half the scale, at which the room spans 800 x 600.
  expect(areaInSight(scene, UPPER_HALF)).toMatchObject({ y: 0, width: 800, height: 600 })
  glance.end()
  expect([scene.x, scene.y, scene.scale]).toEqual([0, 0, 1])
})

test('where the user went while something was shown, the view stays', () => {
  const { scene } = new CanvasApp({ width: 400, height: 600 })
  const glance = new Glance(scene)
  glance.at({ x: 500, y: 0, width: 50, height: 50 })
  scene.panBy(30, 40)
  glance.end()
  // The glance moved x by 400 - 550 = -150; the user's 30 and 40 come on top and are kept.
  expect([scene.x, scene.y]).toEqual([-120, 40])
})

test('a turn of the phone keeps in sight what was there, and one back brings the old view', () => {
  const app = new CanvasApp({ width: 390, height: 700 })
  const { scene } = app
  keepSightInTurns(app)
  scene.add(new Box({ x: 20, y: 20, width: 300, height: 600 }))
  app.resize(780, 350)
  expect(areaInSight(scene).y).toBeCloseTo(20)
  expect(areaInSight(scene).height).toBeCloseTo(600)
  app.resize(390, 700)
  expect([scene.x, scene.y, scene.scale]).toEqual([0, 0, 1])
  scene.zoomTo(2, { x: 0, y: 0 })
  app.resize(780, 350)
  const seen = areaInSight(scene)
  // At scale 2 the upright view reached down to 700 / 2 = 350, so 20 to 350 of the box was in
  // sight: 330 units.
  expect([seen.y, seen.height].map(Math.round)).toEqual([20, 330])
  scene.panBy(0, -5000)
  // The pan took the box out of sight and counts as a move by the user, so this turn brings the
  // box back instead of the old view.
  app.resize(390, 700)
  expect(areaInSight(scene).y).toBeLessThan(600)
  // A keyboard that opens is no turn.
  const before = scene.matrix
  app.resize(390, 300)
  expect(scene.matrix).toEqual(before)
})
