import { expect, test } from 'vitest'
import type { Point } from '#view/wiring/wires/pin.ts'
import { ManualCorners, pathByHand } from './manual-path.ts'
import {
  buildEndpointDecoratedCanvasPath,
  buildEndpointDecoratedPath,
  normalizeSavedGridPoints,
  storedPath,
} from './wire-shape.ts'

const points = (...flat: number[]): Point[] => {
  const list: Point[] = []
  for (let i = 0; i < flat.length; i += 2) list.push({ x: flat[i]!, y: flat[i + 1]! })
  return list
}
const flat = (path: readonly Point[]) => path.flatMap(({ x, y }) => [x, y])

/** Pin, pin, corner cells; the whole path, the path as drawn, the sleeves. */
const routes: [name: string, ends: number[], cells: number[], full: number[], drawn: number[], sleeves: number[][]][] =
  [
    [
      'one straight run between pins of different heights steps early',
      [3, 4, 203, 9],
      [0, 0, 20, 0],
      [3, 4, 18, 4, 18, 9, 203, 9],
      [18, 4, 18, 9, 188, 9],
      [
        [8, 4, 18, 4],
        [198, 9, 188, 9],
      ],
    ],
    [
      'corners lie on the pins’ own lines, not on those of the cells',
      [3, 4, 107, 91],
      [0, 0, 5, 0, 5, 9, 10, 9],
      [3, 4, 55, 4, 55, 91, 107, 91],
      [18, 4, 55, 4, 55, 91, 92, 91],
      [
        [8, 4, 18, 4],
        [102, 91, 92, 91],
      ],
    ],
    [
      'a wire that turns right at its pin passes the terminal below, as its route does',
      [9, 5, 65, 47],
      [0, 0, 1, 0, 1, 4, 6, 4],
      [9, 5, 15, 5, 15, 47, 65, 47],
      [15, 5, 15, 14, 15, 47, 50, 47],
      [
        [14, 5, 15, 5],
        [60, 47, 50, 47],
      ],
    ],
    [
      'between terminals side by side the wire shows its colour',
      [5, 5, 30, 5],
      [0, 0, 2, 0],
      [5, 5, 17.5, 5, 30, 5],
      [13.5, 5, 17.5, 5, 21.5, 5],
      [
        [10, 5, 13.5, 5],
        [25, 5, 21.5, 5],
      ],
    ],
    [
      'between terminals that are closer still there is nothing else',
      [5, 5, 18, 5],
      [0, 0, 1, 0],
      [5, 5, 11.5, 5, 18, 5],
      [10, 5, 11.5, 5, 13, 5],
      [],
    ],
    [
      'pins in one cell are joined directly, too close for sleeves',
      [1, 1, 6, 3],
      [0, 0],
      [1, 1, 6, 1, 6, 3],
      [1, 1, 6, 1, 6, 3],
      [],
    ],
  ]
for (const [name, [ax, ay, bx, by], cells, full, drawn, sleeves] of routes)
  test(name, () => {
    const route = buildEndpointDecoratedPath({ x: ax!, y: ay! }, { x: bx!, y: by! }, points(...cells))
    expect(flat(route.fullPoints)).toEqual(full)
    expect(flat(route.points)).toEqual(drawn)
    expect(route.sleeves).toEqual(sleeves)
  })

test('a stored route counts from the pin to which it lies nearer, whichever end it was stored from', () => {
  const [from, to] = points(5, 5, 95, 5) as [Point, Point]
  const cells = points(0, 0, 4, 0, 4, 3, 9, 3)
  expect(normalizeSavedGridPoints(from, to, cells)).toEqual(cells)
  expect(normalizeSavedGridPoints(from, to, cells.toReversed())).toEqual(cells)
  const [top, bottom] = points(45, 5, 45, 95) as [Point, Point]
  expect(normalizeSavedGridPoints(top, bottom, points(0, 5, 9, 5))).toEqual(points(0, 5, 9, 5))
})

test('the points of an older scene are drawn as they stand, but for the ends', () => {
  const route = storedPath({ x: 10, y: 20 }, { x: 50, y: 20 }, points(10, 20, 50, 20))
  expect(flat(route.fullPoints)).toEqual([10, 20, 50, 20])
  expect(flat(route.points)).toEqual([25, 20, 35, 20])
  const short = storedPath({ x: 10, y: 20 }, { x: 17, y: 20 }, points(10, 20, 17, 20))
  expect([flat(short.points), short.sleeves]).toEqual([[10, 20, 17, 20], []])
})

test('a hand draws corners by turning; the wire ends at right angles', () => {
  const drawn = new ManualCorners({ x: 0, y: 0 })
  const moves = points(8, 0, 30, 2, 60, 10, 60, 16, 61, 60, 80, 62)
  for (const move of moves) drawn.moveTo(move)
  expect(flat(drawn.corners)).toEqual([60, 0, 60, 62])
  const cases: [number[], number[], 'X' | 'Y' | undefined, number[]][] = [
    [[], [50, 20], undefined, [0, 0, 50, 0, 50, 20]],
    [[], [50, 20], 'Y', [0, 0, 0, 20, 50, 20]],
    [[20, 30, 70, 30], [90, 80], undefined, [0, 0, 0, 30, 20, 30, 70, 30, 70, 80, 90, 80]],
    [[20, 30, 70, 30], [90, 80], 'X', [0, 0, 20, 0, 20, 30, 70, 30, 90, 30, 90, 80]],
    [[40, 0], [40, 60], 'X', [0, 0, 40, 0, 40, 60]],
  ]
  for (const [corners, [x, y], direction, path] of cases)
    expect(flat(pathByHand({ x: 0, y: 0 }, { x: x!, y: y! }, points(...corners), direction))).toEqual(path)
  expect(buildEndpointDecoratedCanvasPath({ x: 0, y: 0 }, { x: 50, y: 50 }, []).fullPoints).toHaveLength(3)
})
