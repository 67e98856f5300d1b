import { expect, test } from 'vitest'
import { magnifierSpot } from './magnifier-spot.ts'

const PICTURE = { width: 180, height: 120 }

test('the magnifier keeps clear of the finger and within the view', () => {
  const cases: [finger: [number, number], room: [number, number], spot: [number, number]][] = [
    [
      [200, 400],
      [390, 700],
      [110, 230],
    ],
    [
      [380, 400],
      [390, 700],
      [210, 230],
    ],
    [
      [300, 100],
      [390, 700],
      [70, 40],
    ],
    [
      [40, 20],
      [390, 700],
      [90, 0],
    ],
    [
      [195, 100],
      [390, 700],
      [105, 150],
    ],
    [
      [600, 100],
      [780, 340],
      [370, 40],
    ],
  ]
  for (const [[x, y], [width, height], [left, top]] of cases)
    expect(magnifierSpot({ x, y }, PICTURE, { width, height })).toEqual({ x: left, y: top })
})
