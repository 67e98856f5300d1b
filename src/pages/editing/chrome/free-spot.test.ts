import { expect, test } from 'vitest'
import { freeSpot } from './free-spot.ts'

const ROOM = { x: 8, y: 8, width: 374, height: 640 }
const BAR = { x: 155, y: 600, width: 80, height: 48 }
const device = (x: number, y: number, width = 100, height = 150) => ({ x, y, width, height })

test('a bar keeps its usual place while that is free, else takes the nearest one, or none', () => {
  expect(freeSpot(BAR, ROOM, [device(20, 100), device(150, 440)])).toMatchObject({ x: 155, y: 600 })
  const [left, middle] = [device(20, 500), device(130, 500)]
  expect(freeSpot(BAR, ROOM, [left, middle])).toEqual({ x: 240, y: 600 })
  expect(freeSpot(BAR, ROOM, [device(0, 470, 390, 200)])).toEqual({ x: 152, y: 416 })
  expect(freeSpot(BAR, ROOM, [device(0, 0, 390, 656)])).toBe(null)
})
