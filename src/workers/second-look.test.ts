/*
 * Sends obstacles and then one query through the real worker runtime, and compares the corners of
 * the route that comes back with the expected ones. `findWay` makes a new runtime for each query,
 * so no case sees another's obstacles. The items have to go in before the query, and the answer
 * has to arrive before `handleMessage` returns, as the path is read right after it.
 */
import { expect, test } from 'vitest'
import { createPathWorkerRuntime } from './path-runtime.ts'
import type { Cell, ObstacleItem, PathQuery, WorkerAnswer } from './protocol.ts'

/** "3,4 9,4" */
const cells = (text: string): Cell[] =>
  text.split(' ').map((cell) => {
    const [x, y] = cell.split(',').map(Number) as [number, number]
    return { x, y }
  })

/**
 * Fills the rectangle with both corners included, so `from` must be the upper left one: K1 below,
 * from 5,-40 to 15,-1, covers 11 by 40 cells, 440 in all. With the corners swapped it would cover
 * none.
 */
const device = (key: string, from: Cell, to: Cell): ObstacleItem => {
  const covered: Cell[] = []
  for (let { x } = from; x <= to.x; x++) for (let { y } = from; y <= to.y; y++) covered.push({ x, y })
  return { key, isLine: false, isPin: false, cells: covered }
}

/** A wire that runs straight. */
function straight(lineId: string, from: Cell, to: Cell): ObstacleItem {
  const d = from.x === to.x ? 1 : 0
  const covered = device('', from, to).cells.map((cell) => ({ ...cell, d }) as const)
  return { isLine: true, isPin: false, cells: covered, lineId, startPoint: from, endPoint: to }
}

function findWay(items: readonly ObstacleItem[], query: Partial<PathQuery> & Pick<PathQuery, 'start' | 'end'>) {
  let path: readonly unknown[] = []
  const runtime = createPathWorkerRuntime((answer: WorkerAnswer) => {
    if (answer.type === 'pathResult') path = answer.data.path
  })
  runtime.handleMessage({ type: 'addItemsAsObstacle', data: { id: '', items } })
  // No item here has the line id 'new', so the wires among them count as others. The query comes
  // last and wins over the defaults; `isOh` has to stay false, as the path is read as cells below.
  const data = { requestId: '', lineId: 'new', isOh: false, exemptCells: [], net: [], ...query }
  runtime.handleMessage({ type: 'findPath', data })
  return (path as readonly Cell[]).map(({ x, y }) => `${x},${y}`).join(' ')
}

const [start, end] = cells('0,0 20,0') as [Cell, Cell]
/** Wide enough that wires pass between the two only at y = 0. */
const gap = [device('K1', { x: 5, y: -40 }, { x: 15, y: -1 }), device('K2', { x: 5, y: 1 }, { x: 15, y: 40 })]
const inGap = straight('w', { x: 3, y: 0 }, { x: 17, y: 0 })
/**
 * Straight over it a wire pays 20 cells and 110, so 130; one row up it pays 22 cells and two turns
 * of 8, so 38, before what cells outside add.
 */
const word = { ...device('word', { x: 9, y: 0 }, { x: 9, y: 0 }), isCaption: true as const }
/** Three terminals in a row on a device. */
const row = [
  device('V', { x: -9, y: -9 }, { x: 12, y: 9 }),
  ...cells('0,0 1,0 2,0').map((at) => ({ ...device(`${at.x}`, at, at), isPin: true, screw: at })),
]
/** Two terminals in one column, the upper one at its left and the lower one at its right, with a wire on the upper one. */
const column = [
  device('A', { x: -9, y: 0 }, { x: 9, y: 9 }),
  { ...device('upper', { x: 0, y: 1 }, { x: 0, y: 1 }), isPin: true, screw: { x: 0.2, y: 1.5 } },
  { ...device('lower', { x: 0, y: 3 }, { x: 0, y: 3 }), isPin: true, screw: { x: 0.9, y: 3.5 } },
  straight('w', { x: 0, y: -9 }, { x: 0, y: 1 }),
]

test.for<[string, readonly ObstacleItem[], Partial<PathQuery>, string]>([
  ['nothing in the way', [], {}, '0,0 20,0'],
  ['a wire at the same terminal shares its track', [straight('w', start, { x: 17, y: 0 })], { net: ['w'] }, '0,0 20,0'],
  ['words are passed by, though they block no way', [word], {}, '0,0 0,-1 20,-1 20,0'],
  ['words in a narrow place are better than a long way round', [...gap, word], {}, '0,0 20,0'],
  [
    'the terminal between two that are joined is left alone',
    row,
    { end: { x: 2, y: 0 }, exemptCells: cells('0,0 1,0 2,0 0,-1 1,-1 2,-1') },
    '0,0 0,-1 2,-1 2,0',
  ],
  [
    'two terminals are reached side by side through one column of cells',
    column,
    { start: { x: 5, y: -5 }, end: { x: 0, y: 3 }, exemptCells: [{ x: 0, y: 3 }] },
    '5,-5 5,-1 0,-1 0,3',
  ],
  ['a way that has become better is found', [gap[0]!], { present: cells('0,0 0,5 20,5 20,0') }, '0,0 20,0'],
])('%s', ([, items, query, way]) => {
  expect(findWay(items, { start, end, ...query })).toBe(way)
})

test('a wire leaves the track of another net, but never leads across devices for that', () => {
  const alone = findWay([inGap], { start, end })
  expect(alone).not.toBe('0,0 20,0')
  const between = findWay([...gap, inGap], { start, end }).split(' ')
  // Corners are enough, as a straight run between two of them never goes further out than they do.
  // The devices end at rows -40 and 40.
  const rows = between.map((cell) => Number(cell.split(',')[1]))
  expect(Math.max(...rows) > 40 || Math.min(...rows) < -40).toBe(true)
})
