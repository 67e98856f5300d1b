/*
 * Checks where freePlace puts new boxes on a grid of 10; the place helper adds each answer to the
 * devices, so each expected point depends on those before it.
 */
import { expect, test } from 'vitest'
import type { Rect, Size } from '#view/canvas/index.ts'
import { freePlace } from './free-place.ts'

const SEEN = { x: 0, y: 0, width: 400, height: 300 }
const supplies = [{ x: 23, y: 33, width: 24, height: 24 }]

function place(sizes: readonly Size[], seen: Rect = SEEN) {
  const devices: Rect[] = []
  for (const size of sizes) devices.push({ ...freePlace(size, { devices, supplies, seen, cell: 10 }), ...size })
  return devices.map(({ x, y }) => [x, y])
}

test('devices stand in rows below the supplies, on whole cells, and fill the gaps that others left', () => {
  const tall = { width: 114, height: 160 }
  const small = { width: 51, height: 85 }
  // The supply ends at 57, and 57 + 60 = 117 rounds up to the first row at 120. The second box
  // could start no further right than 400 - 60 - 201 = 139, so it opens a row at 120 + 160 + 60 =
  // 340.
  expect(place([tall, { width: 201, height: 90 }, small, tall, small])).toEqual([
    [40, 120],
    [40, 340],
    [220, 120],
    [40, 490],
    [220, 490],
  ])
})

test('what is too wide for the view begins at its edge, under what stands there', () => {
  const wide = { width: 600, height: 80 }
  expect(place([wide, wide])).toEqual([
    [40, 120],
    [40, 260],
  ])
})

test('what just fits into the view is seen whole', () => {
  expect(place([{ width: 352, height: 276 }], { ...SEEN, width: 390 })).toEqual([[20, 120]])
})

test('where the user has moved the view, devices land in sight', () => {
  const device = { width: 100, height: 80 }
  expect(place([device, device], { ...SEEN, x: 1003, y: 2004 })).toEqual([
    [1050, 2050],
    [1210, 2050],
  ])
})

test('a text stands clear of wires too', () => {
  const devices = [{ x: 40, y: 120, width: 60, height: 80 }]
  const wires = [{ x: 165, y: 0, width: 0, height: 200 }]
  const text = { width: 40, height: 20 }
  // The device pushes the text to 160, where the wire at 165 is in its way; 165 + 10 = 175 then
  // rounds up to 180.
  expect(freePlace(text, { devices, supplies, wires, seen: SEEN, cell: 10 })).toEqual({ x: 180, y: 120 })
})
