/*
 * Checks the helpers of the panels with fixed input: how issues are grouped, where a panel may be
 * placed, and how a step is labelled and written out.
 */
import { expect, test } from 'vitest'
import type { CheckIssue } from '#view/schematic/commands.ts'
import { groupIssues } from './issues.ts'
import { clampPlace, type Place } from './panel-place.ts'
import { badgeOf, linesOf, type ShownStep } from './step-texts.ts'

const issue = (severity: CheckIssue['severity'], category: string, title: string): CheckIssue => ({
  id: title,
  severity,
  category,
  title,
  detail: '',
  actions: [],
})

test('issues come by category, and the category with the worst one first', () => {
  const groups = groupIssues([
    issue('warning', '线圈检查', 'c'),
    issue('warning', '新的类别', 'd'),
    issue('info', '电源冲突', 'e'),
    issue('warning', '电源冲突', 'b'),
    issue('error', '', 'a'),
  ])
  // The error has an empty category and so lands in 其他, which leads in spite of its late place in
  // the list. Within 电源冲突 the warning precedes the info, and the unlisted category ranks 9, behind
  // 线圈检查 with 1.
  expect(groups.map(({ category, issues }) => [category, ...issues.map(({ title }) => title)])).toEqual([
    ['其他', 'a'],
    ['电源冲突', 'b', 'e'],
    ['线圈检查', 'c'],
    ['新的类别', 'd'],
  ])
})

/**
 * At 375 the panel is 351 wide and 120 stay visible, so x runs from 8 - 351 + 120 = -223 to 375 -
 * 120 = 255. Folded at 200 it is 260 wide with 91 visible: 8 - 260 + 91 = -161.
 */
const places: [name: string, collapsed: boolean, width: number, from: Place, to: Place][] = [
  ['beyond the upper left corner', false, 375, { x: -999, y: -999 }, { x: -223, y: 8 }],
  ['beyond the lower right corner', false, 375, { x: 999, y: 999 }, { x: 255, y: 617 }],
  ['folded on a narrow screen', true, 200, { x: -999, y: 92 }, { x: -161, y: 92 }],
]
for (const [name, collapsed, width, from, to] of places)
  test(`a finger can always reach the panel: ${name}`, () =>
    expect(clampPlace(from, collapsed, { width, height: 667 })).toEqual(to))

const steps: [kind: ShownStep['kind'], detail: string, label: string][] = [
  ['input_action', 'SB1 按下', '触发动作'],
  ['device_phase', 'KM1 主触点闭合', '触点动作'],
  ['device_phase', 'KM1 线圈得电', '线圈变化'],
]
for (const [kind, detail, label] of steps)
  test(`${detail}: ${label}`, () => expect(badgeOf({ kind, detail, title: '' }).label).toBe(label))

test('under the last step stands why nothing has happened', () => {
  const step = { detail: '动作演示完成', note: 'KM1 常闭触点断开，KM2 线圈不能得电' } as ShownStep
  expect(linesOf(step)).toEqual([step.detail, step.note])
})
