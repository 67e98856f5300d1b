import { expect, test } from 'vitest'
import { resolveAnalogSignal } from '#drives/analog-signal.ts'
import { Acs510 } from './drive.ts'
import { applyMacro } from './macros.ts'
import { scenarioOfMacro } from './scenarios.ts'
import { readPanelState } from './state.ts'
import { getTerminalViewState } from './terminal-view.ts'

/** The cells of a drive, "*" where they are lit. */
function cells(macro: number, isFed = true) {
  const state = readPanelState({})
  state.parameters = applyMacro(state.parameters, macro)
  const drive = new Acs510(state, ['U', 'I'])
  const analog = [resolveAnalogSignal('0-10V', 5), resolveAnalogSignal('0-10V', 4)]
  const digital = [true, false, false, false, false, false]
  for (const now of [0, 0, 2000]) drive.judge({ phases: [isFed, isFed, isFed], digital, analog }, now)
  const view = getTerminalViewState(drive, (terminal) => (terminal === 'AGND2' ? 2 : -2000))
  expect(view.terminals).toHaveLength(35)
  return (name: string) => {
    const { status, purpose = '', active } = view.terminals.find((entry) => entry.name === name)!
    return `${active ? '*' : ''}${status} ${purpose}`.trim()
  }
}

const seen: [string, number, boolean, Record<string, string>][] = [
  [
    'the standard macro leaves the inputs without a hint',
    ...([1, true] as const),
    {
      'U1/L1': '*L1 正常',
      AI1: '*5.0 V',
      AI2: '*wrong-mode',
      DCOM: '*GND 数字输入公共端',
      DI1: '*ON',
      DI2: 'OFF',
      RO1A: '断开 RO1: READY 准备',
      RO1B: '*闭合 RO1: READY 准备',
    },
  ],
  [
    'pumps',
    ...([7, true] as const),
    {
      DI3: 'OFF DI3 EXT1/EXT2 选择，得电选择 PID/PFC 控制',
      RO3A: '*闭合 RO3: PFC 电机投切',
      AO2: '*4.0 mA AO2 实际值1',
    },
  ],
  ['without power', 1, false, { 'U1/L1': '未就绪', '+24V': '无输出 +24 V 辅助电源', RO1A: '*闭合 RO1: READY 准备' }],
]
for (const [name, macro, isFed, expected] of seen)
  test(`terminals in words: ${name}`, () => {
    const cell = cells(macro, isFed)
    expect(Object.fromEntries(Object.keys(expected).map((terminal) => [terminal, cell(terminal)]))).toEqual(expected)
  })

test('an exercise asks for what its macro sets', () => {
  for (const macro of [6, 7]) {
    const values = applyMacro(readPanelState({}).parameters, macro)
    for (const { code, expected } of scenarioOfMacro(macro)!.parameters)
      expect([code, values[code]]).toEqual([code, expected])
  }
  expect([scenarioOfMacro(15), scenarioOfMacro(1)]).toEqual([scenarioOfMacro(7), undefined])
})
