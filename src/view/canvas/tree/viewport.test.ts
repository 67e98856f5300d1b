/*
 * Checks how a view on a 400 x 800 canvas fits, zooms, pans and reports its moves. Most cases
 * build a scene around one box, send it a few calls and compare scale and offset with values
 * worked out by hand. Offsets carry over from call to call, so the order within a case matters.
 */
import { expect, test } from 'vitest'
import { Box, CanvasApp, type ViewSettings } from '#view/canvas/index.ts'

const view = (settings: Partial<ViewSettings>, width = 1000, height = 2000) => {
  const { scene } = new CanvasApp({ width: 400, height: 800, view: settings })
  scene.add(new Box({ width, height }))
  return scene
}

test('fits the page or its width into the room that the paddings leave', () => {
  const scene = view({ minScale: 0.1, maxScale: 4 })
  // Room is 370 x 780, so the scale is min(370 / 1000, 780 / 2000) = 0.37; the 40 px left in
  // height are halved above and below.
  scene.fit('page', [0, 20, 20, 10])
  expect([scene.scale, scene.x, scene.y]).toEqual([0.37, 10, 20])
  scene.fit('width', [18, 10, 92, 10])
  expect([scene.scale, scene.x, scene.y]).toEqual([0.38, 10, 18])
})

test('zooms within its limits and keeps the given point in place', () => {
  const scene = view({ minScale: 0.3, maxScale: 2 })
  scene.zoomTo(5, { x: 100, y: 50 })
  // 5 is clamped to 2, and doubling about (100, 50) shifts the origin by just that much.
  expect([scene.scale, scene.x, scene.y]).toEqual([2, -100, -50])
  scene.configure({ maxScale: 1 })
  expect(scene.scale).toBe(1)
})

test('however far a free view is pushed, a part of its content stays in it', () => {
  const scene = view({ keepInSight: 80 })
  scene.panBy(-50, 9000)
  expect([scene.x, scene.y]).toEqual([-50, 800 - 80])
  scene.panBy(-9000, -9000)
  expect([scene.x, scene.y]).toEqual([80 - 1000, 80 - 2000])
})

test('a free view keeps in sight what is drawn, not the empty ground between; whoever pulls on gets across', () => {
  const scene = view({ keepInSight: 80 }, 100, 100)
  scene.add(new Box({ x: 3000, width: 100, height: 100 }))
  const seen = () => [scene.x, scene.y]
  scene.panBy(-1000, 0)
  expect(seen()).toEqual([80 - 100, 0])
  scene.panBy(10, 0)
  // Turning back drops the 980 px of pull that had no effect, so these 10 px count at once.
  expect(seen()).toEqual([90 - 100, 0])
  // The unspent pull adds up: the fourth swipe wants -1610, nearer to the far box's -2680 than to
  // -20.
  for (let swipe = 0; swipe < 4; swipe++) scene.panBy(-400, 0)
  expect(seen()).toEqual([320 - 3000, 0])
  scene.panBy(-10, 0)
  expect(seen()).toEqual([310 - 3000, 0])
})

test('scrolls a limited view within its content, with room below only', () => {
  const scene = view({ limited: true, pan: 'y', roomBelow: 64, minScale: 1, maxScale: 1 })
  scene.panBy(-50, -5000)
  expect([scene.x, scene.y]).toEqual([0, 800 - 2000 - 64])
  scene.panBy(0, 9000)
  expect(scene.y).toBe(0)
})

test('tells when it has moved, but not when things come, grow and go on it', () => {
  const app = new CanvasApp({ width: 400, height: 800 })
  let moves = 0
  app.on('view', () => moves++)
  const box = new Box({ width: 10, height: 10 })
  // The second value is the running total of moves, since the counter is never reset.
  const steps: [() => void, number][] = [
    [() => app.scene.add(box), 0],
    [() => box.set({ width: 500 }), 0],
    [() => box.remove(), 0],
    [() => app.scene.panBy(5, 0), 1],
  ]
  for (const [step, expected] of steps) {
    step()
    app.advance(16)
    expect(moves).toBe(expected)
  }
})
