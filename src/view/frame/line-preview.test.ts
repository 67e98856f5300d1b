import { expect, test, vi } from 'vitest'
import { ManualClock } from '#clock.ts'
import { LinePreview } from './line-preview.ts'

function magnifier(pixelRatio = 3) {
  const clock = new ManualClock()
  const pictures: (number | null)[] = []
  const draw = vi.fn((_area: unknown, _ratio: number) => 'data:image/png;base64,AA')
  const preview = new LinePreview({
    page: { status() {} },
    tell: (shown) => pictures.push(shown.visible ? shown.worldPoint.x : null),
    clock,
    draw,
    toView: (point) => point,
    screen: () => ({ width: 375, pixelRatio }),
  })
  preview.setEnabled(true)
  return { preview, clock, pictures, draw }
}

test('the magnifier shows the latest place, not every place', () => {
  const { preview, clock, pictures, draw } = magnifier()
  const follow = (x: number) => preview.follow({ x, y: 100 })
  for (const x of [100, 110, 120]) follow(x)
  clock.advance(80)
  follow(124)
  clock.advance(80)
  follow(125)
  clock.advance(80)
  expect(pictures).toEqual([120, 125])
  expect(draw).toHaveBeenLastCalledWith({ x: 80, y: 70, width: 90, height: 60 }, 3)
  follow(200)
  preview.follow(null)
  clock.advance(80)
  preview.setEnabled(false)
  follow(300)
  clock.advance(80)
  expect(pictures.slice(2).every((shown) => shown === null)).toBe(true)
})

test('a picture that fails is taken away', () => {
  const { preview, clock, pictures, draw } = magnifier(1)
  draw.mockImplementation(() => {
    throw new Error('no canvas')
  })
  preview.follow({ x: 0, y: 0 })
  clock.advance(80)
  expect(draw.mock.calls[0]![1]).toBe(2)
  expect(pictures).toEqual([null])
})
