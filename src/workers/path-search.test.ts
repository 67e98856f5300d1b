/*
 * Compares the search with a second implementation of the same rules on panels made from seeded
 * numbers. Both get the same items in the same order, and each route found becomes a wire that
 * later routes have to deal with. Items also disappear along the way, so removal is compared as
 * well.
 */
import { expect, test } from 'vitest'
import { ObstacleField } from './obstacle-field.ts'
import { findCells } from './path-search.ts'
import type { Cell, LineCell, ObstacleItem } from './protocol.ts'
import { PlainSearch } from './testing/plain-search.ts'

const box = (x: number, y: number, width: number, height: number): Cell[] =>
  Array.from({ length: width * height }, (_, at) => ({ x: x + (at % width), y: y + Math.floor(at / width) }))

const device = (x: number, y: number, width: number, height: number): ObstacleItem => ({
  isLine: false,
  isPin: false,
  cells: box(x, y, width, height),
})
/**
 * The pin's position is the middle of its nine cells.
 */
const pin = (x: number, y: number): ObstacleItem => ({ isLine: false, isPin: true, cells: box(x - 1, y - 1, 3, 3) })

/** A wire along these corners. */
function wire(lineId: string, corners: Cell[]): ObstacleItem {
  // A corner between two stretches is entered twice, first with the old direction and then with
  // the new. The field keeps the later one. A route of one cell or none gives a wire without
  // cells.
  const cells: LineCell[] = []
  for (const [at, to] of corners.entries()) {
    const from = corners[at - 1]
    if (!from) continue
    const d = from.x === to.x ? 1 : 0
    const steps = Math.abs(to.x - from.x) + Math.abs(to.y - from.y)
    for (let step = 0; step <= steps; step++) {
      // Two equal corners give no steps; the check avoids 0 / 0, which would make the coordinates
      // NaN.
      const part = steps ? step / steps : 0
      cells.push({ x: from.x + (to.x - from.x) * part, y: from.y + (to.y - from.y) * part, d })
    }
  }
  return { isLine: true, isPin: false, cells, lineId, startPoint: corners[0], endPoint: corners.at(-1) }
}

/** The same numbers for the same seed. */
function dice(seed: number) {
  let state = seed
  return (sides: number) => {
    // `Math.imul` keeps the low 32 bits and `>>> 0` makes them unsigned, so the result is a whole
    // number from 0 to `sides` - 1.
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0
    return Math.floor((state / 2 ** 32) * sides)
  }
}

const query = (start: Cell, end: Cell, exemptCells: Cell[] = []) => ({
  lineId: 'new',
  start,
  end,
  isOh: false,
  exemptCells,
})

test('on crowded panels every route is the one that the plain rules give', () => {
  let turns = 0
  for (let seed = 1; seed <= 15; seed++) {
    const roll = dice(seed)
    // Coordinates run from -10 to 33, so negative cells are tried too.
    const place = () => ({ x: roll(44) - 10, y: roll(44) - 10 })
    const field = new ObstacleField()
    const plain = new PlainSearch()
    const items: ObstacleItem[] = []
    const add = (item: ObstacleItem) => {
      items.push(item)
      field.add(item)
      plain.add(item)
    }
    for (let i = 0; i < 8; i++) add(device(roll(40) - 10, roll(40) - 10, 2 + roll(8), 2 + roll(8)))
    const pins = Array.from({ length: 12 }, place)
    for (const { x, y } of pins) add(pin(x, y))
    for (let i = 0; i < 12; i++) {
      const start = pins[roll(pins.length)]!
      const end = i % 4 ? pins[roll(pins.length)]! : place()
      // Every fourth wire ends at a random place instead of a pin, and every third has no exempt
      // cells, so it must treat the pins at its ends as obstacles.
      const asked = query(start, end, i % 3 ? [start, end].flatMap(({ x, y }) => pin(x, y).cells as Cell[]) : [])
      const found = findCells(field, asked)
      expect(found, `seed ${seed}, wire ${i}`).toEqual(plain.findCells(asked))
      turns += found.length
      add(wire(`w${i}`, found))
      // This happens after wires 4 and 9. Splicing keeps an item from being removed twice.
      if (i % 5 === 4) {
        const gone = items.splice(roll(items.length), 1)[0]!
        field.remove(gone)
        plain.remove(gone)
      }
    }
  }
  // Two empty routes are equal as well. With 15 × 12 = 180 routes, this total takes nearly three
  // cells per route on average, so the comparison can't pass on empty answers.
  expect(turns).toBeGreaterThan(500)
})
