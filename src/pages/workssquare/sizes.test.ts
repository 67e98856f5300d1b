import { expect, test } from 'vitest'
import { columnCount, inColumns } from './columns.ts'
import { fitPicture } from './fitting.ts'
import { markBelow, placeOnCard, timelineSize } from './share-image.ts'

test.each([
  [767, 5, 2],
  [768, 5, 3],
  [1199, 5, 3],
  [1200, 5, 4],
  [1440, 5, 5],
  [1440, 3, 3],
  [1440, 1, 2],
])('a window of %i px with at most %i columns has %i', (width, most, count) => {
  expect(columnCount(width, most)).toBe(count)
})

test('cards fill the columns row by row', () => {
  expect(inColumns([1, 2, 3, 4, 5, 6, 7], 3)).toEqual([
    [1, 4, 7],
    [2, 5],
    [3, 6],
  ])
  expect(inColumns([1], 2)).toEqual([[1]])
})

test.each([
  ['wide on a phone', [1000, 500], 390, 800, [390, 195]],
  ['tall on a phone', [600, 1200], 390, 800, [280, 560]],
  ['on a tablet', [2000, 1000], 800, 1000, [800, 400]],
  ['small on a desktop', [600, 300], 1200, 900, [600, 300]],
] as const)('a picture fits its page: %s', (_, [width, height], windowWidth, safeHeight, fitted) => {
  const size = fitPicture({ width, height }, windowWidth, safeHeight)
  expect([size.width, size.height]).toEqual(fitted.map((side) => expect.closeTo(side)))
})

test('a shared picture keeps its shape, and its mark stands below it', () => {
  const photo = { width: 1600, height: 900 }
  expect(timelineSize(photo)).toEqual({ width: 1280, height: 720 })
  expect(timelineSize({ width: 400, height: 300 })).toEqual({ width: 400, height: 300 })
  expect(placeOnCard(photo)).toEqual({ x: 0, y: 119, width: 1000, height: 563 })
  expect(placeOnCard({ width: 500, height: 2000 })).toEqual({ x: 400, y: 0, width: 200, height: 800 })
  const tall = { width: 500, height: 2000 }
  const { strip } = markBelow(timelineSize(tall))
  expect(timelineSize(tall, strip).height + strip).toBe(1280)
  for (const size of [timelineSize(photo), { width: 400, height: 300 }, { width: 128, height: 1280 }]) {
    const { fontSize, strip, text } = markBelow(size)
    expect(text.y - fontSize / 2).toBeGreaterThan(size.height)
    expect(text.y + fontSize / 2).toBeLessThan(size.height + strip)
    expect(text.x).toBeLessThan(size.width)
  }
})
