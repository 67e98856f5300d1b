/*
 * Checks how many bytes wide a comparison is, one test per table row; the titles carry the
 * expected width, so a failing row names itself.
 */
import { expect, test } from 'vitest'
import { comparisonBytes } from './comparison.ts'
import type { LadderOperand } from './types.ts'

const k = (value: number): LadderOperand => ({ kind: 'const', value })
const at = (ref: string): LadderOperand => ({ kind: 'device', ref })

/**
 * T37 isn't byte-addressed and the empty address can't be parsed, yet both end at the fallback of
 * 2.
 */
const cases: [string, LadderOperand, LadderOperand, number][] = [
  ['a double word and a large constant', at('VD0'), k(70000), 4],
  ['a double word and a small constant', at('VD0'), k(1), 4],
  ['a byte and what fits into it', at('MB4'), k(200), 1],
  ['a byte and a negative number', at('MB4'), k(-1), 2],
  ['a timer counts in words', at('T37'), k(100), 2],
  ['no address yet', at(''), k(5), 2],
]
for (const [name, left, right, bytes] of cases)
  test(`${name}: ${bytes}`, () => expect(comparisonBytes({ left, right })).toBe(bytes))
