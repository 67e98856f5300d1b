import { expect, test } from 'vitest'
import { ManualClock } from '#clock.ts'
import { currentParameter, listedParameters } from './catalogue.ts'
import { readDisplay } from './display.ts'
import { V20 } from './drive.ts'
import { describeOption, explain } from './explain.ts'
import { Fingers, type Key, type Press } from './fingers.ts'
import { Keypad } from './keypad.ts'
import { PARAMETERS } from './parameters.ts'
import { type PanelState, readPanelState } from './state.ts'

const NOTHING = { digital: [], analog: [null, null] }

function keypad(stored: object = {}) {
  const state = readPanelState({ frequencySelectionCompleted: true, ...stored })
  const drive = new V20(state)
  const keys = new Keypad(drive)
  drive.judge({ isFed: true, ...NOTHING }, 0)
  drive.judge({ isFed: true, ...NOTHING }, 0)
  /** As "OK 3*UP LONG_M". */
  const press = (presses: string) => {
    for (const each of presses.split(' ')) {
      const [key, count = '1'] = each.split('*').reverse() as [Press, string?]
      for (let i = 0; i < Number(count); i++) keys.press(key, 'dialog', 0)
    }
    return [readDisplay(state).main, state.message]
  }
  return { state, drive, keys, press }
}

const LEVEL_2 = { parameters: { P0003: 2 } }
const ways: [name: string, stored: object, presses: string, main: string, message: string][] = [
  ['the first parameter', {}, 'M', 'P0003', ''],
  ['▲ leads to lower numbers, and on from the last', {}, 'M UP', 'P3900', ''],
  ['a value is stored by OK', {}, 'M OK UP OK', 'P0003', 'SAVED'],
  ['and dropped by M', {}, 'M OK UP M', 'P0003', 'CANCELLED'],
  ['an element of a parameter', { ...LEVEL_2, selectedParameter: 'P0756[0]' }, 'M OK DOWN', 'in001', ''],
  ['options turn round', { ...LEVEL_2, selectedParameter: 'P0756[1]' }, 'M OK OK DOWN', '3', ''],
  ['a number digit by digit: the nearest one shown', {}, 'M LONG_OK 3*UP 4*OK', 'P0003', ''],
  ['at another level another one', LEVEL_2, 'M LONG_OK 3*UP 4*OK', 'P0005', ''],
  ['a value too small is told', { selectedParameter: 'P0310' }, 'M OK LONG_OK OK 4*DOWN OK OK', '10.00', 'BELOW MIN'],
  ['the setup menu', {}, 'LONG_M M', '-Cn001', ''],
  ['a macro', {}, 'LONG_M M OK 3*UP OK', '-Cn004', 'SAVED'],
  ['an application macro', {}, 'LONG_M 2*M OK 2*UP OK', '-AP020', 'SAVED'],
  ['running, some values are locked', {}, 'RUN LONG_M OK', 'P0304', 'STOP FIRST'],
  ['▲ raises the running setpoint', {}, 'RUN 3*UP 4*OK', '8.00', ''],
  ['▲ means nothing at rest', {}, '3*UP 4*OK', '5.00', 'START FIRST'],
  ['another reverse command locks both arrows', { parameters: { P1113: 0 } }, 'UP_DOWN', '0.00', 'P1113 BLOCKED'],
  ['terminals command', { parameters: { P0700: 2 } }, 'RUN', '0.00', 'REMOTE COMMAND'],
  ['by hand the keypad does', { parameters: { P0700: 2 } }, 'M_OK RUN', '0.00', 'MANUAL'],
  [
    'a parameter on the first screen',
    { ...LEVEL_2, selectedParameter: 'P0005' },
    'M OK LONG_OK 2*UP LONG_M',
    '0.00',
    '',
  ],
  ['first power: 50 or 60 Hz', { frequencySelectionCompleted: false }, 'RUN UP', '60HP', 'SELECT 50/60 HZ'],
  ['and on to the setup menu', { frequencySelectionCompleted: false }, 'UP OK', 'P0304', 'SAVED'],
]
test.each(ways)('%s', (_name, stored, presses, main, message) => {
  expect(keypad(stored).press(presses)).toEqual([main, message])
})

test('a fault that comes while a value is edited leads back to where the keypad is now, not to an edit that has ended', () => {
  const { state, drive, press } = keypad({ parameters: { P0702: 29 } })
  press('M OK UP')
  drive.judge({ isFed: true, digital: [false, true], analog: [null, null] }, 0)
  expect(press('M M RUN M OK')).toEqual(['1', 'IGNORED'])
  expect([state.menu, state.editingParameter]).toEqual(['EDIT', 'P0003'])
})

test('P0005 chooses what the first screen shows, and OK goes on from there', () => {
  const { state, press } = keypad({ parameters: { P0003: 2, P0005: 1081 }, selectedParameter: 'P0005' })
  expect(press('M OK UP OK LONG_M')[0]).toBe('50.00')
  expect([state.displayItem, press('OK') && state.displayItem]).toEqual(['P1082', 'r0024'])
})

test('the access level decides how many parameters are listed', () => {
  const counts = [0, 1, 2, 3, 4].map((P0003) => listedParameters({ P0003 }).length)
  expect(counts).toEqual([16, 16, 66, 81, 81])
  expect(currentParameter({ P0003: 1 }, 'P0756[1]').code).toBe('P0003')
})

const gestures: [string, [at: number, key: Key, down: boolean][], string[]][] = [
  [
    'a short press',
    [
      [0, 'M', true],
      [100, 'M', false],
    ],
    ['M'],
  ],
  [
    'a long one is no short one',
    [
      [0, 'M', true],
      [5000, 'M', false],
    ],
    ['LONG_M'],
  ],
  [
    'an arrow steps when it is lifted',
    [
      [0, 'UP', true],
      [400, 'UP', false],
    ],
    ['UP'],
  ],
  [
    'or goes on while it is held',
    [
      [0, 'UP', true],
      [900, 'UP', false],
    ],
    ['UP', 'UP', 'UP'],
  ],
  [
    'two keys are neither of them',
    [
      [0, 'M', true],
      [50, 'OK', true],
      [3000, 'M', false],
      [3100, 'OK', false],
    ],
    ['M_OK'],
  ],
  [
    'nor do both arrows step',
    [
      [0, 'UP', true],
      [50, 'DOWN', true],
      [2000, 'UP', false],
      [2100, 'DOWN', false],
    ],
    ['UP_DOWN'],
  ],
  [
    'a pair acts once',
    [
      [0, 'UP', true],
      [50, 'DOWN', true],
      [80, 'UP', false],
      [90, 'UP', true],
      [99, 'UP', false],
    ],
    ['UP_DOWN'],
  ],
]
test.each(gestures)('fingers: %s', (_name, steps, expected) => {
  const clock = new ManualClock()
  const presses: Press[] = []
  const fingers = new Fingers(clock, (press) => presses.push(press))
  const lifts = new Map<Key, () => void>()
  for (const [at, key, down] of steps) {
    clock.advance(at - clock.now())
    if (down) lifts.set(key, fingers.press(key))
    else lifts.get(key)!()
  }
  expect(presses).toEqual(expected)
})

test('every parameter, option, macro and input function has its words, on every screen', () => {
  const { state } = keypad({ parameters: { P0003: 3 } })
  for (const { code, options, defaultValue } of PARAMETERS) {
    const values = options?.map(({ value }) => value) ?? [defaultValue]
    for (const editingValue of values) {
      const editing: PanelState = { ...state, menu: 'EDIT', editingParameter: code, editingValue }
      const { title, lines } = explain(editing)
      expect([title, ...lines].join(), `${code} = ${editingValue}`).not.toMatch(/undefined|NaN/)
      if (options) expect(describeOption(code, editingValue), `${code} = ${editingValue}`).toMatch(/。$/)
    }
  }
  for (const menu of ['OUTPUT', 'SETUP', 'FAULT_CODE', 'FAULT_RECORD', 'FREQUENCY_SELECTION', 'DIGIT_EDIT'] as const)
    expect(explain({ ...state, menu }).lines.length).toBe(3)
})

test('only beside a parameter the words say how much it drives', () => {
  const { state } = keypad({ selectedParameter: 'P0304' })
  const effectOn = (menu: PanelState['menu']) => explain({ ...state, menu }).effect
  const others = ['OUTPUT', 'SETUP', 'FAULT_CODE', 'FAULT_RECORD', 'FREQUENCY_SELECTION'] as const
  expect([effectOn('PARAMETERS'), ...others.map(effectOn)]).toEqual(['parameter-only', ...others.map(() => undefined)])
})

const BY_TERMINALS = { parameters: { P0700: 2, P1000: 2 } }
const sources: [presses: string, stored: object, words: string][] = [
  ['4*OK', BY_TERMINALS, '命令源：端子；频率源：AI1 模拟量给定'],
  ['M_OK', BY_TERMINALS, '命令源：BOP 面板；频率源：AI1 模拟量给定'],
  ['2*M_OK', BY_TERMINALS, '命令源：BOP 面板；频率源：点动频率'],
  ['4*OK', { parameters: { P0700: 2, P2200: 1 } }, '命令源：端子；频率源：PID 控制'],
]
test.each(sources)('the words tell who really commands: %s', (presses, stored, words) => {
  const { state, press } = keypad(stored)
  press(presses)
  expect(explain(state).lines[0]).toContain(words)
})

const wirings: [macro: string, before: object, words: string][] = [
  ['Cn002', {}, 'DI1 正向启动/停止命令；DI2 反转方向；DI3 故障确认/复位；DI4 正向点动；AI1 调速。'],
  ['Cn004', {}, '选中任一频率就启动。'],
  ['Cn007', {}, 'DI1 停止按钮的常闭触点；DI2 点按正转；DI3 点按反转；'],
  ['Cn002', { P0727: 2 }, 'DI1 停止按钮的常闭触点；DI2 点按反转；'],
  ['Cn002', { P0727: 2 }, 'P0727 仍为 2'],
  ['Cn001', { P2200: 1 }, 'P2200 仍为 1'],
]
test.each(wirings)('%s tells how to wire its terminals, after what came before it: %j', (macro, parameters, words) => {
  const { state } = keypad({ parameters })
  expect(explain({ ...state, menu: 'EDIT', editingParameter: 'Cn', editingValue: macro }).lines[1]).toContain(words)
})
