/*
 * Drives LinePreview by a clock advanced by hand and records what the page is told, as the x of
 * the place shown or null for a hidden picture, along with what the draw mock was asked for.
 */
import { expect, test, vi } from 'vitest'
import { ManualClock } from '#clock.ts'
import { LinePreview } from './line-preview.ts'

function magnifier(scale = 1, pixelRatio = 3) {
  const clock = new ManualClock()
  const pictures: (number | null)[] = []
  const draw = vi.fn((_area: unknown, _pixels: unknown) => 'data:image/png;base64,AA')
  const preview = new LinePreview({
    page: { status() {} },
    tell: (shown) => pictures.push(shown.visible ? shown.worldPoint.x : null),
    clock,
    draw,
    toView: (point) => point,
    scale: () => scale,
    pixelRatio: () => pixelRatio,
  })
  // A new preview starts switched off, and follow would then show nothing.
  preview.setEnabled(true)
  return { preview, clock, pictures, draw }
}

test('the magnifier shows the latest place, not every place', () => {
  const { preview, clock, pictures, draw } = magnifier()
  const follow = (x: number) => preview.follow({ x, y: 100 })
  for (const x of [100, 110, 120]) follow(x)
  clock.advance(80)
  // 124 is only 4 away from the 120 just shown, under the least move of 5, so no timer starts; 125
  // is just far enough.
  follow(124)
  clock.advance(80)
  follow(125)
  clock.advance(80)
  expect(pictures).toEqual([120, 125])
  // At scale 1 things are drawn twice as large, so 180 x 120 px cover 90 x 60 units around (125,
  // 100); the pixel ratio of 3 counts as 2.
  expect(draw).toHaveBeenLastCalledWith({ x: 80, y: 70, width: 90, height: 60 }, { width: 360, height: 240 })
  follow(200)
  preview.follow(null)
  clock.advance(80)
  preview.setEnabled(false)
  follow(300)
  clock.advance(80)
  expect(pictures.slice(2).every((shown) => shown === null)).toBe(true)
})

test('a picture that fails is taken away', () => {
  const { preview, clock, pictures, draw } = magnifier()
  draw.mockImplementation(() => {
    throw new Error('no canvas')
  })
  preview.follow({ x: 0, y: 0 })
  clock.advance(80)
  expect(pictures).toEqual([null])
})

test('it shows twice the size of the view, and never less than the usual one', () => {
  const cases = [
    [2, 45, 30],
    [0.6, 150, 100],
    [0.3, 180, 120],
  ] as const
  // Twice 0.3 is 0.6, which is raised to 1, so the last area is as large as the picture.
  for (const [scale, width, height] of cases) {
    const { preview, clock, draw } = magnifier(scale, 1)
    preview.follow({ x: 0, y: 0 })
    clock.advance(80)
    expect(draw.mock.calls).toEqual([
      [
        { x: -width / 2, y: -height / 2, width, height },
        { width: 180, height: 120 },
      ],
    ])
  }
})
