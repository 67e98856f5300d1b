import { expect, test } from 'vitest'
import { ManualClock } from '#clock.ts'
import { Panel } from '#view/wiring/panel.ts'
import { directRouter } from '#view/wiring/routing/direct-router.ts'
import { loadScene } from './load-scene.ts'
import { readScene } from './read-scene.ts'

test('a panel that has gone while the code of its devices was on its way stays empty', async () => {
  const panel = new Panel({ router: directRouter(), clock: new ManualClock() })
  const children = ['V20Sprite', 'StepperDriverSprite'].map((type) => ({
    id: type,
    x: 0,
    y: 0,
    data: { meta: { type } },
  }))
  const loading = loadScene(panel, readScene(JSON.stringify({ name: 'frame', children })))
  panel.destroy()
  await loading
  expect(panel.items).toHaveLength(0)
})
