/*
 * Checks the knob's arithmetic without a page: paths of places are fed to `KnobDrag`, and
 * `placeAfter` is given what a drive might tell. The knob is 60 px wide with its centre at 130,
 * 230.
 */
import { expect, test } from 'vitest'
import { KnobDrag, placeAfter } from './knob.ts'

const KNOB = { left: 100, top: 200, width: 60, height: 60 }
/** From the knob's centre, in degrees clockwise from the top. */
const at = (degrees: number, radius = 30) => ({
  x: 130 + radius * Math.sin((degrees * Math.PI) / 180),
  y: 230 - radius * Math.cos((degrees * Math.PI) / 180),
})
/**
 * From the centre in px; a negative `y` is up.
 */
const away = (x: number, y: number) => ({ x: 130 + x, y: 230 + y })

/** Draws a finger over these places; gives the largest step that the knob made on the way, and where it ended. */
function draw(percent: number, [first, ...places]: { x: number; y: number }[]) {
  const drag = new KnobDrag(KNOB, first!, percent)
  let largest = 0
  for (const place of places) {
    const before = drag.percent
    drag.move(place)
    largest = Math.max(largest, Math.abs(drag.percent - before))
  }
  return { largest, percent: drag.percent }
}
const round = (from: number, to: number, steps: number, radius?: number) =>
  Array.from({ length: steps + 1 }, (_, step) => at(from + ((to - from) * step) / steps, radius))

test('a turn is as long slowly as quickly, on the ring and far outside it', () => {
  // 90 of the arc's 270 degrees add 33.33 to 50. In tiny steps the first moves count as a shake,
  // but they are measured from the start and so not lost.
  for (const steps of [1, 2, 9, 60, 2700]) expect(draw(50, round(0, 90, steps)).percent).toBeCloseTo(83.33, 2)
  expect(draw(50, round(0, 90, 90, 150)).percent).toBeCloseTo(83.33, 2)
})

test('over the centre it pulls on and never jumps', () => {
  const slow = draw(50, [at(-90), away(-20, 0), away(-10, 1), away(-4, 1), away(4, 1), away(16, 2), away(26, 0)])
  // The largest step is the pull from x 4 to 16: 12 of 60 px, which is 20 percent.
  expect(slow.largest).toBeLessThan(21)
  expect(slow.percent).toBeGreaterThan(80)
  const quick = draw(50, [at(-90), away(-25, 1), away(25, 1), away(28, 1)])
  expect(quick.largest).toBeLessThan(6)
  const inside = draw(50, [away(0, 5), away(0, 0), away(0, -30)])
  expect(inside.percent).toBe(100)
})

test('a shake turns nothing, and both ends hold', () => {
  expect(draw(50, [at(0), { x: 131, y: 201 }, { x: 128, y: 201 }, { x: 130, y: 203 }]).percent).toBe(50)
  // Turning on beyond 100 is not saved up, so the 27 degrees back take off 10 percent at once.
  expect(draw(50, [at(0), ...round(7, 350, 40), ...round(350, 323, 10)]).percent).toBeCloseTo(90, 5)
})

test.each([
  ['of an older turn', { percent: 20, turn: 6 }, 40.04],
  ['of this one, rounded', { percent: 40, turn: 7 }, 40.04],
  ['of another value', { percent: 60, turn: 7 }, 60],
])('what the drive tells %s', (_name, told, expected) => {
  expect(placeAfter({ percent: 40.04, turn: 7 }, told)).toBe(expected)
})
