import { expect, test } from 'vitest'
import { codeRanges } from '#drives/testing/code-ranges.ts'
import { groupParameters } from './catalogue.ts'
import { describeParameter, describeValue, explain } from './explain.ts'
import { ANALOG_HELP, BIAS_HELP, INPUT_HELP, OPTION_HELP, OUTPUT_HELP, PARAMETER_HELP } from './help-texts.ts'
import { IMPLEMENTED, PARAMETERS } from './parameters.ts'
import { type PanelState, readPanelState } from './state.ts'

test('the table holds what the device has', () => {
  expect(codeRanges(PARAMETERS.map(({ code }) => code))).toBe(
    '00-03…04 00-10…11 00-16…17 00-20…24 00-30…32 01-00…02 01-07…27 01-43 01-45 02-00…07 02-09…10 02-13 02-16…18 ' +
      '02-39 02-50…51 03-00…01 03-03…04 03-07…08 03-10…12 03-15…16 03-18…21 03-28…29 03-31…32 03-39 04-00…14 ' +
      '05-00…05 05-22 05-33 06-00…08 06-12…14 06-17…22 08-00…23 08-26…27 08-29 08-65…69',
  )
  for (const { code, group } of PARAMETERS) expect(groupParameters(group).map((row) => row.code)).toContain(code)
  const count = (holds: (row: (typeof PARAMETERS)[number]) => unknown) => PARAMETERS.filter(holds).length
  expect([0, 1, 2, 3].map((places) => count(({ decimals = 0 }) => decimals === places))).toEqual([71, 23, 55, 1])
  expect([count(({ unit }) => unit), count(({ options }) => options), count(({ readOnly }) => readOnly)]).toEqual([
    84, 52, 9,
  ])
  expect(codeRanges([...IMPLEMENTED])).toBe(
    '00-03…04 00-20…24 00-32 01-00 01-07 01-10…22 02-00…07 02-10 02-13 02-18 02-39 02-50…51 03-00…01 03-03…04 03-07…08 ' +
      '03-10…12 03-15…16 03-19…21 03-29 03-31…32 03-39 04-00…14 06-17…22 08-00…01 08-05 08-10…12 08-18 08-22 08-65…66',
  )
  for (const { code, defaultValue, options, min = 0, max = 0 } of PARAMETERS) {
    if (options) expect(options, code).toContainEqual(expect.objectContaining({ value: defaultValue }))
    else if (typeof defaultValue === 'number') expect(defaultValue >= min && defaultValue <= max, code).toBe(true)
  }
})

test('every parameter and every choice has its help', () => {
  const entries = (texts: object) => Object.keys(texts).length
  expect([PARAMETER_HELP, INPUT_HELP, OUTPUT_HELP, ANALOG_HELP, BIAS_HELP].map(entries)).toEqual([116, 19, 12, 7, 5])
  expect([entries(OPTION_HELP), Object.values(OPTION_HELP).flatMap(Object.keys).length]).toEqual([33, 120])
  for (const row of PARAMETERS) {
    expect(describeParameter(row), row.code).toMatch(/[\u4e00-\u9fff].*。$/)
    for (const { value } of row.options ?? [])
      expect(describeValue(row, value), `${row.code}=${value}`).toMatch(/[\u4e00-\u9fff].*。$/)
  }
})

const cases: [string, Partial<PanelState>, RegExp][] = [
  [
    'the reference',
    {},
    /^运行画面 F\|显示值：F0\.00；.*频率源：数字操作器\|状态：停止；方向：FWD；给定频率：0\.00 Hz\|▲/,
  ],
  ['a group', { menu: 'GROUP', selectedGroup: '08' }, /^参数组 08 .*\|当前组号：08；.*\|PID 参数/],
  ['a choice', { menu: 'PARAMETERS' }, /^00-20 .*\|当前值：0 = 由数字操作器输入。在面板/],
  [
    'a number while it is edited',
    { menu: 'EDIT', selectedParameter: '01-00', editingValue: 60 },
    /\|当前值：60\.00 Hz\|.* 范围：0~599 Hz；默认：50\.00 Hz；可修改\|怎么理解：.*[^。]；仿真状态：已驱动仿真运行$/,
  ],
  [
    'an input that gives the run command',
    { menu: 'PARAMETERS', selectedParameter: '02-02' },
    /当前值：.*。MI2 已由 02-00 用于启停，这里的功能不起作用；02-00 设为 0 后才有效。\|.*接到 \+24V/,
  ],
  [
    'an input with a function of its own',
    { menu: 'PARAMETERS', selectedParameter: '02-03', parameters: { '02-03': 6 } },
    /当前值：6 = .*。接通时以 01-22/,
  ],
  ['words in place of a number', { menu: 'PARAMETERS', selectedParameter: '05-01' }, /当前值：依机种功率而定\|/],
  ['an output without terminals', { menu: 'PARAMETERS', selectedParameter: '02-16' }, /MO 端子未开放，参数保留$/],
  ['a fault', { faultCode: 'EF' }, /^EF 异常\|当前存在异常/],
  ['a menu during a fault', { menu: 'GROUP', selectedGroup: '08', faultCode: 'EF' }, /^参数组 08 /],
]
test.each(cases)('the keypad in words: %s', (_name, shown, expected) => {
  const { title, lines, effect } = explain({ ...readPanelState({}), powered: true, ...shown })
  expect(effect !== undefined, 'only a parameter has a badge').toBe(/^\d\d-\d\d/.test(title))
  expect([title, ...lines].join('|')).toMatch(expected)
})
