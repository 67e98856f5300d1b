import { expect, test } from 'vitest'
import { describeChoice, describeParameter, effectOf, explain } from './explain.ts'
import { CHOICE_HELP, GROUP_HELP } from './help-texts.ts'
import { GROUPS, PARAMETERS } from './parameters.ts'
import { type PanelState, readPanelState } from './state.ts'

test('every group, parameter and choice has its help', () => {
  expect(PARAMETERS).toHaveLength(98)
  expect(new Set(PARAMETERS.map(({ code }) => code)).size).toBe(98)
  expect(Object.keys(GROUP_HELP).sort()).toEqual(GROUPS.map(({ code }) => code).sort())
  expect(Object.keys(CHOICE_HELP)).toHaveLength(26)
  for (const row of PARAMETERS) {
    expect(describeParameter(row.code), row.code).toMatch(row.code === 'F8-12' ? /^说明：.{20}/ : /^怎么理解：.{5}/)
    for (const { value } of row.options ?? [])
      expect(describeChoice(row, value), `${row.code} = ${value}`).toMatch(/^.{5,}。$/)
  }
})

test('what the simulator drives is told apart from what it only keeps', () => {
  const codes = (effect: string) => PARAMETERS.flatMap(({ code }) => (effectOf(code) === effect ? [code] : []))
  expect([codes('runtime').length, codes('panel'), codes('reserved')]).toEqual([54, ['F7-01'], ['F0-04']])
})

const screens: [string, Partial<PanelState>, string, RegExp][] = [
  [
    'the first one',
    { parameters: { 'F0-03': 2 }, analogInputs: { AI: 37.4 } },
    '运行画面',
    /AI1，当前 37.4%\n状态：停止；方向：FWD；AI：37.4%/,
  ],
  ['a group', { menu: 'GROUP' }, 'F0 基本功能', /^当前功能组：基本功能；▲/],
  [
    'a choice',
    { menu: 'PARAMETERS', parameters: { 'F0-02': 1 } },
    'F0-02 命令源选择',
    /^当前值：1 = 端子命令通道。用 DI/,
  ],
  [
    'a number that is edited',
    { menu: 'EDIT', selectedParameter: 'F0-08', editingValue: 35.5 },
    'F0-08 预置频率',
    /^当前值：35.50 Hz\n.*范围：0~500 Hz；默认：50.00 Hz；可修改\n/,
  ],
  [
    'a fault that has no name in the list',
    { menu: 'PARAMETERS', selectedGroup: 'F9', selectedParameter: 'F9-16', parameters: { 'F9-16': 11 } },
    'F9-16 最近一次故障类型',
    /^当前值：11。只读故障记录：11。.*\n.*只读\n/,
  ],
  ['a fault', { menu: 'EDIT', faultCode: 'Err11' }, 'Err11 故障', /^当前存在故障/],
]
for (const [name, state, title, lines] of screens)
  test(`help on ${name}`, () => {
    const shown = explain(readPanelState(state))
    expect(shown.title).toBe(title)
    expect(shown.lines.join('\n')).toMatch(lines)
  })
