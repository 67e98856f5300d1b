import { expect, test } from 'vitest'
import type { Rect } from '#view/canvas/index.ts'
import { freePlace } from './free-place.ts'

const SEEN = { x: 100, y: 0, width: 400, height: 300 }
const size = { width: 100, height: 80 }

test('devices that are added one after the other fill the rows in sight and never touch', () => {
  const taken: Rect[] = []
  for (let device = 0; device < 7; device++) {
    const { x, y } = freePlace({ x: 280, y: 60, ...size }, taken, SEEN)
    taken.push({ x, y, ...size })
  }
  expect(taken.map(({ x, y }) => [x, y])).toEqual([
    [280, 60],
    [140, 60],
    [140, 170],
    [260, 170],
    [380, 170],
    [140, 280],
    [260, 280],
  ])
})

test('what is too wide for the view starts at its edge, under what stands there', () => {
  const wide = { x: 280, y: 60, width: 600, height: 80 }
  expect(freePlace(wide, [], SEEN)).toEqual({ x: 140, y: 60 })
  expect(freePlace(wide, [{ x: 400, y: 100, ...size }], SEEN)).toEqual({ x: 140, y: 210 })
})
