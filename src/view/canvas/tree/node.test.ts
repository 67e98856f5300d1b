/*
 * Checks where nodes lie and what a finger finds, with numbers that can be worked out by hand. The
 * first tests convert points and boxes between a node's axes and the space around it. The later
 * ones put nodes in an app and ask its `find` for what lies at a point. No two tests share an app.
 */
import { expect, test } from 'vitest'
import { Box, CanvasApp, CENTRE, Ellipse, Group, Path, PinTable, type Point, Polyline } from '#view/canvas/index.ts'

/**
 * Sines and cosines leave tiny remainders that `toEqual` would count as a difference.
 */
const round = ({ x, y }: Point) => ({ x: Math.round(x * 1000) / 1000, y: Math.round(y * 1000) / 1000 })

test('points convert through zoom and rotation, both ways', () => {
  const app = new CanvasApp({ width: 400, height: 400 })
  app.scene.set({ x: 30, y: 10, scaleX: 2, scaleY: 2 })
  const device = new Box({ x: 50, y: 50, width: 40, height: 20, rotation: 90, pivot: CENTRE })
  const lamp = new Box({ x: 10, y: 0, width: 4, height: 4 })
  app.scene.add(device.add(lamp))
  // The device's middle is (70, 60). The lamp's corner, 10 left of it and 10 above, comes to lie
  // 10 right and 10 above after the quarter turn: (80, 50). The scene then makes it 80 * 2 + 30 =
  // 190 and 50 * 2 + 10 = 110.
  const inPage = lamp.fromLocal({ x: 0, y: 0 }, app.scene)
  expect(round(inPage)).toEqual({ x: 80, y: 50 })
  expect(round(lamp.fromLocal({ x: 0, y: 0 }))).toEqual({ x: 190, y: 110 })
  expect(round(lamp.toLocal({ x: 190, y: 110 }))).toEqual({ x: 0, y: 0 })
})

test('a node moves to the overlay and back without a jump', () => {
  const app = new CanvasApp({ width: 400, height: 400 })
  app.scene.set({ x: 30, y: 10, scaleX: 0.5, scaleY: 0.5 })
  const turned = new Group({ x: 20, y: 5, rotation: 90 })
  const device = new Box({ x: 7, y: 9, width: 40, height: 20, rotation: -30, pivot: CENTRE })
  app.scene.add(turned.add(device))
  const before = round(device.fromLocal({ x: 40, y: 0 }))
  app.overlay.adopt(device)
  expect(round(device.fromLocal({ x: 40, y: 0 }))).toEqual(before)
  expect(device.scaleX).toBeCloseTo(0.5)
  turned.adopt(device)
  // Exact numbers can be expected because `keepPlaceUnder` rounds to millionths.
  expect([device.x, device.y, device.rotation, device.scaleX]).toEqual([7, 9, -30, 1])
})

test('an upright child keeps its angle and its middle when the parent turns', () => {
  const device = new Box({ width: 100, height: 100, pivot: CENTRE })
  const label = new Box({ x: 0, y: 40, width: 30, height: 10, upright: true, pivot: CENTRE })
  device.add(label)
  device.rotation = 90
  // The label's middle (15, 45) turns about (50, 50) to (55, 15); its unturned 30 by 10 box then
  // starts at (40, 10).
  const { x, y, width, height } = label.bounds('world')
  expect([x, y, width, height].map(Math.round)).toEqual([40, 10, 30, 10])
})

/**
 * Tried with a slack of 2. The ellipse's corner point is 11.3 from a middle with radius 10, so it
 * must miss; a spread of 6 moves the box's edge from 20 to 26, past the finger at 25.
 */
const hits: [string, Box | Ellipse | Path | Polyline, Point, boolean][] = [
  ['a filled box inside', new Box({ width: 20, height: 20, fill: 'rgba(0,0,0,0.001)' }), { x: 10, y: 10 }, true],
  ['an empty box inside', new Box({ width: 20, height: 20, stroke: 'red' }), { x: 10, y: 10 }, false],
  ['an empty box on its line', new Box({ width: 20, height: 20, stroke: 'red' }), { x: 20, y: 10 }, true],
  ['an empty box told to catch all', new Box({ width: 20, height: 20, hitArea: 'box' }), { x: 10, y: 10 }, true],
  ['beside a box with spread', new Box({ width: 20, height: 20, fill: 'red', hitSpread: 6 }), { x: 25, y: 10 }, true],
  ['the corner of an ellipse', new Ellipse({ width: 20, height: 20, fill: 'red' }), { x: 2, y: 2 }, false],
  ['near a wire', new Polyline({ points: [0, 0, 20, 0, 20, 20], stroke: 'red' }), { x: 19, y: 10 }, true],
  [
    'inside the bend of a wire',
    new Polyline({ points: [0, 0, 20, 0, 20, 20], stroke: 'red' }),
    { x: 10, y: 10 },
    false,
  ],
  ['in the hole of a path', new Path({ path: 'M0 0H20V20H0Z M5 5V15H15V5Z', fill: 'red' }), { x: 10, y: 10 }, false],
  ['in the bow of an arc', new Path({ path: 'M0 10A10 10 0 0 1 20 10Z', fill: 'red' }), { x: 10, y: 2 }, true],
]
for (const [name, node, point, hit] of hits) {
  test(`hit: ${name}`, () => {
    const app = new CanvasApp({ width: 100, height: 100 })
    app.scene.add(node)
    expect(app.find(point, 2)?.node ?? null).toBe(hit ? node : null)
  })
}

test('children are found outside their parent, but not outside one that clips', () => {
  const app = new CanvasApp({ width: 100, height: 100 })
  const child = new Box({ x: 30, width: 10, height: 10, fill: 'red' })
  const parent = new Box({ width: 20, height: 20 })
  app.scene.add(parent.add(child))
  expect(app.find({ x: 35, y: 5 })?.node).toBe(child)
  parent.clip = true
  expect(app.find({ x: 35, y: 5 })).toBe(null)
})

test('of two neighbours the nearer pin is found, whichever lies on top', () => {
  const app = new CanvasApp({ width: 100, height: 100 })
  const pins = new PinTable()
  const device = (x: number) => new Box({ x, width: 40, height: 40, hitArea: 'box' })
  const [left, right] = [device(0), device(40)]
  app.scene.add(left, right)
  const [a, b] = [pins.add(left, { x: 35, y: 10 }), pins.add(right, { x: 5, y: 10 })]
  // The pins stand at x 35 and 45: at 39 the distances are 4 and 6, at 41 they are 6 and 4.
  const found = [36, 39, 41, 44].map((x) => app.find({ x, y: 10 })?.pin)
  expect(found).toEqual([a, a, b, b])
  // Where one device lies over the other, it hides the pins below.
  right.x = 30
  // Both pins now stand at x 35, so distance can't decide: `right`, added last, is asked first,
  // and the search ends there because the point is in its box.
  expect(app.find({ x: 35, y: 10 })?.pin).toBe(b)
})
