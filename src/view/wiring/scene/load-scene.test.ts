/*
 * Covers a panel destroyed while `loadScene` still waits for device code, and the points read from
 * an older wire's path text.
 */
import { expect, test } from 'vitest'
import { ManualClock } from '#clock.ts'
import { Panel } from '#view/wiring/panel.ts'
import { directRouter } from '#view/wiring/routing/direct-router.ts'
import { loadScene } from './load-scene.ts'
import { pathsOfWires, readScene } from './read-scene.ts'

test('a panel that has gone while the code of its devices was on its way stays empty', async () => {
  const panel = new Panel({ router: directRouter(), clock: new ManualClock() })
  const children = ['V20Sprite', 'StepperDriverSprite'].map((type) => ({
    id: type,
    x: 0,
    y: 0,
    data: { meta: { type } },
  }))
  const loading = loadScene(panel, readScene(JSON.stringify({ name: 'frame', children })))
  // The load has run only to its first await, so this comes before anything is cleared or built.
  panel.destroy()
  await loading
  expect(panel.items).toHaveLength(0)
})

test('an older wire runs where its path text says, also where a place is nearly nought', () => {
  // Cut at the exponent, the text would give 1.42 and -14 as a first point and shift the rest.
  const data = { meta: { type: 'Line' }, start: 'a', end: 'b', path: 'M 1.42e-14 -20.5 L 30 -20.5' }
  const [way] = pathsOfWires([{ id: 'w', data }])
  expect(way).toEqual([
    { x: 1.42e-14, y: -20.5 },
    { x: 30, y: -20.5 },
  ])
})
