import { expect, test } from 'vitest'
import { stretchPath } from './stretch-path.ts'
import { layeredStroke, shadeColour } from './wire-style.ts'

test.for([
  ['towards black', '#ff4444', -0.26, 'rgb(189,50,50)'],
  ['towards white', 'rgba( 0, 128, 255, 0.5)', 0.5, 'rgb(128,192,255)'],
  ['three digits', '#666', -0.18, 'rgb(84,84,84)'],
  ['a name is left alone', 'gold', 0.5, 'gold'],
  ['nonsense too', 'rgb(1,x,3)', 0.5, 'rgb(1,x,3)'],
] as const)('shading %s', ([, colour, shade, shaded]) => {
  expect(shadeColour(colour, shade)).toBe(shaded)
})

test('a wire is four strokes, the grey of a dead one shaded more', () => {
  expect(layeredStroke('#4169E1', 3, 'normal').map(({ width }) => width)).toEqual([3, 3 * 0.76, 3 * 0.26, 0.4])
  expect(layeredStroke('#666', 2, 'softHighlight')).toEqual([
    { color: 'rgb(46,46,46)', width: 2 },
    { color: 'rgb(90,90,90)', width: 1.52 },
    { color: 'rgb(130,130,130)', width: 0.6 },
    { color: 'rgb(171,171,171)', width: 0.3 },
  ])
})

test('an earth conductor has green stripes, and no other wire', () => {
  const striped = ['#d1e231', '#FFCC00', '#008000', '#666'].filter((colour) =>
    layeredStroke(colour, 2, 'normal').some(({ stripes }) => stripes),
  )
  expect(striped).toEqual(['#d1e231'])
})

type Flat = [number, number][]
const points = (flat: Flat) => flat.map(([x, y]) => ({ x, y }))

test.for<[string, Flat, [number, number], [number, number], Flat]>([
  [
    'unmoved, it stays as it was',
    [
      [0, 0],
      [50, 0],
      [50, 80],
    ],
    [0, 0],
    [50, 80],
    [
      [0, 0],
      [50, 0],
      [50, 80],
    ],
  ],
  [
    'moved as a whole',
    [
      [0, 0],
      [50, 0],
      [50, 80],
    ],
    [5, 7],
    [55, 87],
    [
      [5, 7],
      [55, 7],
      [55, 87],
    ],
  ],
  [
    'the corner follows both ends',
    [
      [0, 0],
      [50, 0],
      [50, 80],
    ],
    [0, 10],
    [70, 80],
    [
      [0, 10],
      [70, 10],
      [70, 80],
    ],
  ],
  [
    'a straight one gets a step',
    [
      [0, 0],
      [100, 0],
    ],
    [0, 0],
    [100, 40],
    [
      [0, 0],
      [50, 0],
      [50, 40],
      [100, 40],
    ],
  ],
  [
    'without a way it runs directly',
    [],
    [0, 0],
    [9, 9],
    [
      [0, 0],
      [9, 9],
    ],
  ],
])('a stretched wire: %s', ([, way, from, to, stretched]) => {
  expect(
    stretchPath(points(way), ...(points([from, to]) as [{ x: number; y: number }, { x: number; y: number }])),
  ).toEqual(points(stretched))
})
