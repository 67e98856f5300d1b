/*
 * Builds single labels and rails from stored nodes, without a panel, and checks what they make of
 * good, missing and excessive values.
 */
import { expect, test } from 'vitest'
import { pngInWork } from '#records/testing.ts'
import type { DeviceNode } from '#view/wiring/scene-json.ts'
import { railHoles } from './din-rail.ts'
import { createDevice } from './index.ts'

const stored = (type: string, node: Omit<DeviceNode, 'id' | 'x' | 'y'>) =>
  createDevice({ type, x: 0, y: 0, saved: { id: 'A', x: 0, y: 0, ...node } })!

test('a text label keeps its words, size and colour, and grows with them', () => {
  const label = stored('TextSprite', { data: { docText: '控制回路', docFontSize: 20 } })
  // No colour was stored, so the default one is filled in.
  expect(label.data).toMatchObject({ docText: '控制回路', docFontSize: 20, docFill: '#9AA5B3' })
  const { width } = label
  label.takeData({ ...label.data, docText: '控制回路与主回路' })
  expect(label.width).toBeGreaterThan(width)
  // The size is cut to 1000, which keeps a single letter below the limit.
  expect(stored('TextSprite', { data: { docText: 'A', docFontSize: 1e9 } }).height).toBeLessThan(10_000)
})

// A stored cloud path wins over an embedded picture, and its space is escaped. An empty address
// stands for a picture that is refused, such as one from another host.
test.each([
  [{ cloudImgUrl: 'works/a b.png', imgUrl: 'data:image/png;base64,AA' }, '/files/works/a%20b.png'],
  [{ imgUrl: pngInWork(840, 840) }, pngInWork(840, 840)],
  [{ imgUrl: pngInWork(16_000, 16_000) }, ''],
  [{ imgUrl: 'https://example.com/track.png' }, ''],
  [{ imgUrl: '//example.com/track.png' }, ''],
])('a picture label with %o shows %s', (data, url) => {
  const { node, width } = stored('ImageSprite', { width: 120, height: 80, data })
  // A refused picture leaves no address on any child, while the frame keeps its stored width.
  expect([width, node.children.flatMap((child) => ('urls' in child ? child.urls : []))]).toEqual([
    120,
    url ? [url] : [],
  ])
})

test('a picture fills its frame, however far that is drawn out', () => {
  const label = stored('ImageSprite', { width: 120, height: 80, data: { imgUrl: pngInWork(840, 840) } })
  label.resizeTo({ width: 300, height: 90 })
  // The proportions are not kept: a square picture becomes 300 by 90.
  expect(label.node.children.at(-1)!.box()).toEqual({ x: 0, y: 0, width: 300, height: 90 })
})

test('a rail keeps its length within bounds', () => {
  const lengths = [{ width: 90 }, { width: 2000 }, { width: 500.4 }, { data: { dinRailLength: 700 } }, {}]
  // 90 is raised to 120, 2000 cut to 1600 and 500.4 rounded to 500. A length in the data serves
  // when there is no width, and 420 when there is neither.
  expect(lengths.map((node) => stored('DinRailSprite', node).width)).toEqual([120, 1600, 500, 700, 420])
  expect([420, 120, 1600, 140].map((length) => railHoles(length).length)).toEqual([13, 4, 50, 5])
  // The last hole ends at 138, still inside the rail of 140.
  expect(railHoles(140).at(-1)).toEqual({ x: 136, width: 2 })
})
