/*
 * Checks how wires find, keep and show their courses: first through a line manager on a small
 * sheet, then on bare lists of points, for hops and dots where wires meet and for pushing a
 * stretch sideways. The manager tests build a sheet, join terminals by pin id and read the course
 * back as text; asking for the course, not creating the line, is what starts a search. Tables of
 * cases yield one test per row. Sheets are built inside the tests, so moving a symbol in one
 * leaves the others alone.
 */
import { expect, test } from 'vitest'
import type { Point } from '#view/schematic/model/scene-json.ts'
import { buildScene } from '#view/schematic/testing/build-scene.ts'
import { TestSheet } from '#view/schematic/testing/test-sheet.ts'
import { lineCrossings } from './crossings.ts'
import { SchemaLineManager } from './line-manager.ts'
import { findGridRoute } from './router.ts'
import { editableSegments, pushSegment } from './segment-handles.ts'

const text = (points: readonly Point[]) => points.map(({ x, y }) => `${x},${y}`).join(' ')

/** A switch and a lamp beside it, on the grid. */
function twoSymbols() {
  // The shift to 231 brings the lamp's first terminal to x 266, which lies on the grid of 14.
  const sheet = new TestSheet(buildScene({ SA1: 'spst_switch', HL1: 'lamp' }, ''))
  sheet.symbols.get('HL1')!.x = 231
  let searches = 0
  const lines = new SchemaLineManager(sheet, (route) => {
    searches++
    return findGridRoute(route)
  })
  // Creating a line gives undefined if a terminal is missing; both symbols are on the sheet here.
  const join = (startPinId: string, endPinId: string) => lines.createLine(startPinId, endPinId)!
  return { sheet, lines, join, searches: () => searches }
}

// The step from y 56 to 70 and the one from -14 to 0 are the approaches outside the symbols; the
// search runs only between them.
test('a line leaves its symbols at right angles and goes around them', () => {
  const { lines, join } = twoSymbols()
  expect(text(lines.courseOf(join('SA1.2', 'HL1.1')))).toBe('28,56 28,70 196,70 196,-14 266,-14 266,0')
})

/** From a source in the middle. Its letters stand above its terminal. */
const places: [string, Point, string][] = [
  ['left', { x: -140, y: 0 }, '0,0 -140,0'],
  ['right', { x: 140, y: 0 }, '0,0 140,0'],
  ['below', { x: 0, y: 140 }, '0,0 0,140'],
  ['above, beside its letters', { x: 0, y: -140 }, '0,0 14,0 14,-140 0,-140'],
]
for (const [name, place, way] of places)
  test(`a source reaches what is ${name} by the short way`, () => {
    // The shifts below put L.1 at 0,0 and N1.1 at the place under test. Going up, the wire must
    // sidestep to x 14, because the letters' box reaches half a step beyond their column.
    const sheet = new TestSheet(buildScene({ N1: 'wire_node' }, 'L - N1.1'))
    Object.assign(sheet.symbols.get('L')!, { x: -28, y: -42 })
    Object.assign(sheet.symbols.get('N1')!, { x: place.x - 21, y: place.y - 21 })
    const lines = new SchemaLineManager(sheet)
    expect(text(lines.courseOf(lines.createLine('L.1', 'N1.1')!))).toBe(way)
  })

// Serializing runs the first search and the course then reuses its result. Moving the lamp by 28
// leaves the found way's end off the terminal, hence the second. The stored record carries its way
// along, so once the lamp is back it fits without a third.
test('a way is looked for once, and again when a terminal has moved', () => {
  const { sheet, lines, join, searches } = twoSymbols()
  const line = join('SA1.1', 'HL1.1')
  const record = lines.serializeLine(line)
  const course = text(lines.courseOf(line))
  expect(searches()).toBe(1)
  const lamp = sheet.symbols.get('HL1')!
  lamp.y += 28
  expect(text(lines.courseOf(line))).not.toBe(course)
  expect(searches()).toBe(2)
  lamp.y -= 28
  lines.addLine(record)
  expect(text(lines.courseOf(lines.get(line.id)!))).toBe(course)
  expect(searches()).toBe(2)
})

test('bends made by hand stay where they are', () => {
  const { sheet, lines } = twoSymbols()
  const line = lines.addLine({
    id: 'a',
    startPinId: 'SA1.1',
    endPinId: 'HL1.1',
    waypoints: [
      { x: 30, y: -50 },
      { x: 270, y: -50 },
    ],
  })!
  // Bends snap to the grid: 30 becomes 28 and -50 becomes -56. The record names no route mode, so
  // 'h' is the guess.
  expect(lines.serializeLine(line)).toEqual({
    id: 'a',
    startPinId: 'SA1.1',
    endPinId: 'HL1.1',
    routeMode: 'h',
    autoRoute: false,
    waypoints: [
      { x: 28, y: -56 },
      { x: 266, y: -56 },
    ],
    displayWaypoints: [],
  })
  // Only the last stretch grows, down to the terminal's new y of 140.
  sheet.symbols.get('HL1')!.y += 140
  expect(text(lines.courseOf(line))).toBe('28,0 28,-56 266,-56 266,140')
})

test('the nearest line comes first, equally near ones always in one order', () => {
  const { lines } = twoSymbols()
  for (const [id, y] of Object.entries({ b: -28, a: -28, c: -42 }))
    lines.addLine({
      id,
      startPinId: 'SA1.1',
      endPinId: 'HL1.1',
      waypoints: [
        { x: 28, y },
        { x: 252, y },
      ],
    })
  // From y -33, a and b are 5 away and c is 9; from -39, c is 3 away and the others 11, just
  // within reach. The tie goes by id, although b was added first.
  expect(lines.linesNear({ x: 140, y: -33 }, 11.2).map(({ id }) => id)).toEqual(['a', 'b', 'c'])
  expect(lines.linesNear({ x: 140, y: -39 }, 11.2).map(({ id }) => id)).toEqual(['c', 'a', 'b'])
})

const level = [
  { x: 0, y: 50 },
  { x: 100, y: 50 },
]
const upright = (x: number) => [
  { x, y: 0 },
  { x, y: 100 },
]
/**
 * Crossings 8 apart share one hop, at whichever is met first along the line, so reversing the
 * course turns 40 into 48. Hops come in the line's direction, not in the order of the others.
 */
const hopCases: [string, Point[], Point[][], number[]][] = [
  ['one crossing', level, [upright(40)], [40]],
  ['two too near for two', level, [upright(40), upright(48)], [40]],
  ['the same from the other end', [...level].reverse(), [upright(40), upright(48)], [48]],
  ['two apart', level, [upright(60), upright(40)], [40, 60]],
  ['a corner on the line', level, [upright(40).map(({ x, y }) => ({ x, y: 50 + y / 2 }))], []],
  ['its own stretches', [...level, { x: 100, y: 0 }, { x: 40, y: 0 }, { x: 40, y: 100 }], [], []],
]
for (const [name, course, others, xs] of hopCases)
  test(`hops: ${name}`, () => {
    // The other lines have nets of their own, so no crossing may get a dot. Without others, both
    // sides compare false and dots go unchecked.
    const lines = new Map([['line', { net: 'own', course }]])
    for (const [i, other] of others.entries()) lines.set(`${i}`, { net: `${i}`, course: other })
    const { hops, dots } = lineCrossings(lines, []).get('line')!
    expect([hops.map(({ x }) => x), others.length > 0 && dots.length]).toEqual([xs, others.length > 0 && 0])
  })

/** Wires of one net between places, and the place at which a dot tells that they are joined. */
const joints: [string, string[], string[], string | undefined][] = [
  ['two that cross', ['0,50 100,50', '40,0 40,100'], [], '40,50'],
  ['four that end in a place', ['0,50 40,50', '40,50 100,50', '40,0 40,50', '40,50 40,100'], [], '40,50'],
  ['two bends back to back', ['0,50 40,50 40,0', '100,50 40,50 40,100'], [], '40,50'],
  ['three at a terminal of a symbol below it', ['0,50 100,50', '40,50 40,0'], ['40,50 40,51'], '40,50'],
  ['a branch', ['0,50 100,50', '40,50 40,100'], [], undefined],
  ['a line that runs over a terminal', ['0,50 100,50'], ['40,50 40,51'], undefined],
]
for (const [name, courses, leads, place] of joints)
  test(`dots: ${name}`, () => {
    const wireOf = (course: string) => ({
      net: 'one',
      course: course.split(' ').map((point) => {
        const [x, y] = point.split(',').map(Number) as [number, number]
        return { x, y }
      }),
    })
    // Results of all the wires are pooled, so a joint reported by two of them would fail.
    const lines = new Map(courses.map((course, i) => [`${i}`, wireOf(course)]))
    const found = [...lineCrossings(lines, leads.map(wireOf)).values()]
    expect(found.flatMap(({ hops }) => hops)).toEqual([])
    expect(found.flatMap(({ dots }) => dots.map(({ x, y }) => `${x},${y}`))).toEqual(place ? [place] : [])
  })

const anchors = [
  { x: 0, y: 0 },
  { x: 56, y: 0 },
  { x: 56, y: 56 },
  { x: 112, y: 56 },
]
/**
 * The target is a y for a level stretch and an x for an upright one. Terminals stay put, so
 * pushing an end stretch adds a stub; 60 is only 4 from 56 and falls back.
 */
const pushes: [string, Point[], number, number, string][] = [
  ['at the first terminal a stub joins it', anchors, 0, 28, '0,0 0,28 56,28 56,56 112,56'],
  ['between two bends its neighbours give way', anchors, 1, 84, '0,0 84,0 84,56 112,56'],
  ['at the last terminal too', anchors, 2, 84, '0,0 56,0 56,84 112,84 112,56'],
  ['the only stretch gets two bends', anchors.slice(0, 2), 0, 28, '0,0 0,28 56,28 56,0'],
  ['less than half a step is none', anchors, 1, 60, text(anchors)],
]
for (const [name, course, index, to, pushed] of pushes)
  test(`pushed: ${name}`, () => {
    expect(text(pushSegment(course, editableSegments(course)[index]!, to, 'h'))).toBe(pushed)
  })
