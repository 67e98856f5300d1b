/*
 * Checks the one-line texts that the page shows for actions, conditions and selections. Each row
 * of the table becomes a test of its own: the action gets the id 'a', is described in the row's
 * dialect and must match the row's text exactly. The tests after the table build small condition
 * trees and programs to check nesting and the lines below a selection.
 */
import { expect, test } from 'vitest'
import type { Dialect, LadderAction, LadderLogicNode } from '#plc/types.ts'
import { describeAction, describeCondition, describeSelection } from './describe.ts'
import { contact, program, rung, series } from './testing/test-page.ts'

const k = (value: number) => ({ kind: 'const' as const, value })
const device = (ref: string) => ({ kind: 'device' as const, ref })

/**
 * The expected text is also part of the test's name. Rows with the same action in several dialects
 * pin down where the wording differs: a preset of 5 reads K5 in fx, but 500ms in siemens, 5 steps
 * of 100 ms.
 */
const actions: [Dialect, Omit<LadderAction, 'id'>, string][] = [
  ['fx', { type: 'coil', op: 'set', target: 'Y0' }, 'SET Y0'],
  ['siemens', { type: 'coilRange', op: 'set', start: 'Q0', length: 4 }, 'SET Q0 N=4'],
  ['fx', { type: 'ton', timer: 'T0', preset: k(5) }, 'TON T0 K5'],
  ['siemens', { type: 'ton', timer: 'T37', preset: k(5) }, 'TON T37 500ms'],
  // Outside the bands of its type the timer's own base doesn't count.
  ['siemens', { type: 'ton', timer: 'T5', preset: k(5), timeBaseMs: 10 }, 'TON T5 500ms'],
  ['fx', { type: 'ctu', counter: 'C0', preset: k(3) }, 'COUT C0 K3 · 16位 · 一般用'],
  ['inovance-h', { type: 'ctu', counter: 'C0', preset: 3 }, 'CTU C0 PV=K3'],
  ['siemens', { type: 'mov', source: k(1), target: 'VW0', dataType: 'byte' }, 'MOV_B 1 -> VW0'],
  [
    'fx',
    { type: 'mov', source: device('D0'), target: { kind: 'bitGroup', ref: 'Y0', nibbleCount: 4 } },
    'MOV D0 -> K4Y0',
  ],
  ['fx', { type: 'cmp', left: device('D0'), right: k(5), target: 'M0' }, 'CMP D0 K5 -> M0~M2'],
  ['siemens', { type: 'itd', source: device('VW0'), target: 'VD4' }, 'ITD'],
]
for (const [dialect, action, text] of actions) {
  test(`${dialect}: ${text}`, () => expect(describeAction({ id: 'a', ...action }, dialect)).toBe(text))
}

test('a condition reads from left to right', () => {
  const either: LadderLogicNode = { id: 'p', type: 'parallel', children: [contact('a'), contact('b', 'X1', 'nc')] }
  const more: LadderLogicNode[] = [
    { id: 'c', type: 'compare', op: 'gt', left: device('D0'), right: k(5) },
    { id: 'r', type: 'rlo', op: 'rise' },
    { id: 'k', type: 'const', value: true },
  ]
  // No dialect is passed for the operands of a compare, so the constant reads 5 and not K5.
  expect(describeCondition(series(either, ...more))).toBe('支路(NO X0 | NC X1) · [GT D0 5] · 网络上升沿 · ALWAYS ON')
})

// The range line follows the place only for an fx counter. A `null` target takes the path for the
// whole document, where the hint depends on whether there are rungs.
test('an FX counter tells its range, an empty program what to do', () => {
  const counter = rung('r', { actions: [{ id: 'c', type: 'ctu', counter: 'C200', preset: 3 }] })
  const { metaLines } = describeSelection(program([counter]), { kind: 'action', rungId: 'r', actionId: 'c' })
  expect(metaLines).toEqual(['位于 梯级 r', '编号段 C200-C219 · 32 位一般增减计数器 · 方向位 M8200'])
  expect(describeSelection(program([]), null).metaLines).toEqual(['当前工程为空，先新增梯级'])
})
