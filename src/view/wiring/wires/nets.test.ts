/*
 * Wires a small panel and checks how `netsOf` groups its wires by shared pins.
 */
import { expect, test } from 'vitest'
import { testPanel } from '#view/wiring/testing/test-panel.ts'
import { netsOf } from './nets.ts'

test('wires are one net when pins join them, also through others, but not through devices', () => {
  const { panel } = testPanel({ S1: 'SpstSwitchSprite', H1: 'LampSprite', H2: 'LampSprite' })
    .wire('L', 'S1.1', 'H1.1', 'H2.1', 'N', 'H1.2')
    .wire('S1.2', 'H2.1', 'N', 'H2.2')
  const ends = ({ start, end }: { start: { id: string }; end: { id: string } }) => [start.id, end.id]
  const sizes = Array.from(netsOf(panel.lines.lineMap.values()), (net) => [net.length, new Set(net.flatMap(ends)).size])
  // Pairs of wires and distinct pins: L to S1.1 stands alone, two wires meet at H2.1 and two at N.
  expect(sizes.sort()).toEqual([
    [1, 2],
    [2, 3],
    [2, 3],
  ])
})
