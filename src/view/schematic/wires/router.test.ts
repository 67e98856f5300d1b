/*
 * Checks findGridRoute from the origin by writing the corners it returns as one string and
 * comparing that with the expected way. The table covers short, free, blocked and unreachable
 * ends; the last test lets the search widen its window.
 */
import { expect, test } from 'vitest'
import type { Point } from '#view/schematic/model/scene-json.ts'
import type { ObstacleBox, RouteMode } from './route.ts'
import { findGridRoute } from './router.ts'

const box = (minX: number, maxX: number, minY: number, maxY: number): ObstacleBox => ({ minX, maxX, minY, maxY })
const text = (points: readonly Point[]) => points.map(({ x, y }) => `${x},${y}`).join(' ')

/**
 * The first end comes back unsnapped, as both ends share a cell and no search runs. The last is
 * refused for the size of its window, before any ground is built.
 */
const cases: [string, Point, RouteMode, ObstacleBox[], string][] = [
  ['ends in one cell stay as they are', { x: 3, y: 2 }, 'h', [], '0,0 3,2'],
  ['a free row is one stretch', { x: 140, y: 0 }, 'h', [], '0,0 140,0'],
  ['a free corner, whichever way is first', { x: 42, y: 42 }, 'h', [], '0,0 42,0 42,42'],
  ['a free corner, whichever way is first', { x: 42, y: 42 }, 'v', [], '0,0 42,0 42,42'],
  ['back to the row of the ends', { x: 140, y: 0 }, 'h', [box(42, 98, -28, 28)], '0,0 0,28 112,28 112,0 140,0'],
  ['beside the box to the end', { x: 140, y: 0 }, 'v', [box(42, 98, -28, 28)], '0,0 0,28 140,28 140,0'],
  ['a box over an end frees that cell only', { x: 56, y: 0 }, 'h', [box(56, 70, -14, 14)], '0,0 56,0'],
  ['a wall beyond the widest window', { x: 140, y: 0 }, 'h', [box(42, 98, -9000, 9000)], ''],
  ['ends that no sheet has', { x: 1e9, y: 1e9 }, 'h', [], ''],
]
for (const [name, end, routeMode, obstacles, way] of cases)
  test(`${name} (${routeMode})`, () => {
    expect(text(findGridRoute({ start: { x: 0, y: 0 }, end, routeMode, obstacles }))).toBe(way)
  })

test('a high wall is passed below, in a wider window', () => {
  const way = findGridRoute({ start: { x: 0, y: 0 }, end: { x: 140, y: 0 }, obstacles: [box(42, 98, -200, 200)] })
  // The wall reaches down to 200, and 210 is the next multiple of 14, the step of the ways above.
  expect(Math.max(...way.map(({ y }) => y))).toBe(210)
})
