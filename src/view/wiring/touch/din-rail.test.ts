/*
 * Checks the snap by geometry alone. Each row gives a rail, a dropped device and the expected
 * shift in x and y, or null where it stays free; the same neighbour is passed in every row.
 */
import { expect, test } from 'vitest'
import { findDinRailSnap, type SnapItem } from './din-rail.ts'

const item = (id: string, x: number, y: number, width: number, height: number, more: Partial<SnapItem> = {}) => ({
  id,
  bounds: { x, y, width, height },
  rotation: 0,
  ...more,
})

/** A level rail from x 100 to 500, its middle at y 200; a device of 60 by 100 sits on it from x 200 to 260. */
const rail = item('rail', 100, 185, 400, 30)
/**
 * With a gap of 1 a device may start at 261 on its right or, 60 wide, at 139 on its left. From 265
 * that is -4, from 136 it is 3; from 272 it would be -11, beyond the pull of 8.
 */
const sitting = item('sitting', 200, 150, 60, 100, { dinRailId: 'rail' })

test.for<[string, SnapItem, SnapItem, [number, number] | null]>([
  ['a device 30 above the middle is centred', rail, item('d', 300, 120, 60, 100), [0, 30]],
  ['one whose middle is 80 away is not', rail, item('d', 300, 70, 60, 100), null],
  ['5 beside a neighbour it closes up to 1', rail, item('d', 265, 150, 60, 100), [-4, 0]],
  ['on its left side too', rail, item('d', 136, 150, 60, 100), [3, 0]],
  ['12 beside it stays there', rail, item('d', 272, 150, 60, 100), [0, 0]],
  ['with less than a quarter over the rail it stays free', rail, item('d', 490, 150, 60, 100), null],
  ['the neighbour has no room at its rail end', item('r', 140, 185, 200, 30), item('d', 136, 150, 60, 100), [0, 0]],
  [
    'a rail turned by 270 degrees is upright',
    item('r', 285, 0, 30, 400, { rotation: 270 }),
    item('d', 250, 150, 60, 100),
    [20, 0],
  ],
])('%s', ([, track, device, delta]) => {
  const snap = findDinRailSnap(device, [track], [sitting])
  expect(snap && [snap.deltaX, snap.deltaY]).toEqual(delta)
})

test('of two rails the nearer one wins', () => {
  // Middles lie 20 and 60 away, both within reach; the nearer rail comes second, so order can't
  // decide.
  const upper = item('upper', 100, 105, 400, 30)
  expect(findDinRailSnap(item('d', 300, 90, 60, 100), [rail, upper], [])?.railId).toBe('upper')
})
