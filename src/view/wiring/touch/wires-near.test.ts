/*
 * Lays wires out as level lines and checks which of them `wiresNear` returns for taps at different
 * heights and scales.
 */
import { expect, test } from 'vitest'
import { testPanel } from '#view/wiring/testing/test-panel.ts'
import { wiresNear } from './wires-near.ts'

test('a tap finds the nearest wire within a finger on the screen, and all that lie on it', () => {
  const { panel } = testPanel({ A: 'LampSprite', B: 'LampSprite' }).wire('A.L', 'B.L', 'A.N', 'B.N', 'A.L', 'B.N')
  const [upper, lower, onLower] = [...panel.lines.lineMap.values()]
  const across = (y: number) => ({
    points: [
      { x: 0, y },
      { x: 200, y },
    ],
  })
  Object.assign(upper!, across(100))
  Object.assign(lower!, across(130))
  Object.assign(onLower!, across(130))
  // The router offers every wire here, so distance alone decides.
  panel.router.wiresAt = () => [...panel.lines.lineMap.keys()]
  // At scale 0.3 the reach is 33.3 and the margin for a tie 3.3: at 113 the wires are 13 and 17
  // away, so only the nearer counts.
  const cases: [y: number, scale: number, found: unknown[]][] = [
    [108, 1, [upper]],
    [89, 1, []],
    [113, 0.3, [upper]],
    [118, 0.3, [lower, onLower]],
    [70, 0.3, [upper]],
    [108, 2, []],
  ]
  for (const [y, scale, found] of cases) expect(wiresNear(panel, { x: 100, y }, scale), `${y}`).toEqual(found)
})
