import { expect, test } from 'vitest'
import { codeRanges } from '#drives/testing/code-ranges.ts'
import { describeChoice, describeParameter, effectOf, explain } from './explain.ts'
import { CHOICE_HELP, GROUP_HELP } from './help-texts.ts'
import { GROUPS, PARAMETERS } from './parameters.ts'
import { type PanelState, readPanelState } from './state.ts'

test('every group, parameter and choice has its help', () => {
  expect(codeRanges(PARAMETERS.map(({ code }) => code))).toBe(
    'F0-01…12 F0-14…19 F0-23 F0-25…26 F1-01…05 F4-00…03 F4-10…17 F4-28…32 F4-41 F5-02 F5-04 F5-07 F5-10…11 F5-18 ' +
      'F6-00…01 F6-03…04 F6-07…14 F7-01…02 F8-00…04 F8-12 F9-00…02 F9-14…16 FA-00…13 FC-00…07',
  )
  expect(Object.keys(GROUP_HELP).sort()).toEqual(GROUPS.map(({ code }) => code).sort())
  expect(codeRanges(Object.keys(CHOICE_HELP))).toBe(
    'F0-01…05 F0-07 F0-09 F0-11 F0-16 F0-19 F0-23 F0-25…26 F4-11 F4-41 F5-07 F6-00…01 F6-07 F6-10 F7-01…02 F9-00 FA-00 FA-02…03',
  )
  for (const row of PARAMETERS) {
    expect(describeParameter(row.code), row.code).toMatch(row.code === 'F8-12' ? /^说明：.{20}/ : /^怎么理解：.{5}/)
    for (const { value } of row.options ?? [])
      expect(describeChoice(row, value), `${row.code} = ${value}`).toMatch(/^.{5,}。$/)
  }
})

test('what the simulator drives is told apart from what it only keeps', () => {
  const codes = (effect: string) => PARAMETERS.flatMap(({ code }) => (effectOf(code) === effect ? [code] : []))
  expect(codeRanges(codes('runtime'))).toBe(
    'F0-02…03 F0-08…10 F0-12 F0-14 F0-17…19 F0-25 F1-03…04 F4-00…03 F4-11…16 F4-41 F5-02 F5-04 F5-07 F5-10…11 ' +
      'F6-03…04 F6-10 F7-02 F8-00…04 F8-12 F9-14…16 FA-00…03 FC-00…07',
  )
  expect([codes('panel'), codes('reserved')]).toEqual([['F7-01'], ['F0-04']])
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
  ['a fault', { menu: 'OUTPUT', faultCode: 'Err11' }, 'Err11 故障', /^当前存在故障/],
  ['a parameter during a fault', { menu: 'EDIT', faultCode: 'Err11' }, 'F0-02 命令源选择', /^当前值：0/],
]
for (const [name, state, title, lines] of screens)
  test(`help on ${name}`, () => {
    const { parameters } = readPanelState(state)
    const shown = explain({ ...readPanelState(state), ...state, parameters })
    expect(shown.effect !== undefined).toBe(state.menu === 'PARAMETERS' || state.menu === 'EDIT')
    expect(shown.title).toBe(title)
    expect(shown.lines.join('\n')).toMatch(lines)
  })
