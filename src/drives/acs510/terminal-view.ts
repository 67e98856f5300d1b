import type { Direction } from '#drives/direction.ts'
import type { AnalogModes } from './analog.ts'
import { relayFunction } from './checks.ts'
import type { Acs510 } from './drive.ts'

export type TerminalSection = 'power' | 'analog' | 'digital' | 'relay'

interface TerminalEntry {
  key: string
  /** As printed on the strip; power terminals have only their name. */
  number: string
  name: string
  section: TerminalSection
  status: string
  /** What the terminal is for under the present macro. */
  purpose?: string
  active: boolean
}

/** All terminals of a drive in words, for a view that is large enough to read. */
export interface TerminalViewState {
  powered: boolean
  running: boolean
  faultCode: string
  direction: Direction
  outputFrequency: number
  applicationMacro: number
  terminals: readonly TerminalEntry[]
}

/** The voltage class at a terminal that is a common one or may carry a signal. */
type VoltageAt = (terminal: 'AI1' | 'AGND1' | 'AI2' | 'AGND2' | 'DCOM') => number

const UNWIRED = 2

function voltageText(voltage: number): string {
  if (voltage === UNWIRED) return '未接线'
  if (voltage === 600) return '24 VDC'
  if (voltage === -2000) return 'GND'
  return voltage >= 0 && voltage <= 100 ? `${(voltage / 10).toFixed(1)} V` : '已接线'
}

const COMMON: Readonly<Record<number, string>> = {
  1: 'SCR 屏蔽层',
  3: 'AI1 公共端',
  4: '+10 V 参考电压',
  6: 'AI2 公共端',
  7: 'AO1 模拟输出',
  8: 'AO2 模拟输出',
  9: '模拟公共端',
  10: '+24 V 辅助电源',
  11: '24 V 公共端',
  12: '数字输入公共端',
}

const pumps = (kind: 'PFC' | 'SPFC'): Readonly<Record<number, string>> => ({
  2: `外部给定1(手动) 或外部给定2(PID/${kind}): 0-10 V`,
  5: '实际信号(PID): 0-20 mA',
  7: 'AO1 输出频率',
  8: 'AO2 实际值1',
  13: 'DI1 起动/停车(手动)',
  14: 'DI2 运行允许，断开停车',
  15: `DI3 EXT1/EXT2 选择，得电选择 PID/${kind} 控制`,
  16: 'DI4 联锁，失电停止变频器',
  17: 'DI5 联锁，失电停止恒速电机',
  18: `DI6 起动/停车(${kind})`,
})

/** What a macro makes of a terminal. */
const BY_MACRO: Readonly<Record<number, Readonly<Record<number, string>>>> = {
  5: {
    2: '外部频率给定1: 0-10 V 手动控制',
    5: '外部频率给定2: 0-20 mA 自动控制',
    7: 'AO1 电机速度',
    8: 'AO2 电机电流',
    13: 'DI1 起动/停车(手动)',
    14: 'DI2 正转/反转(手动)',
    15: 'DI3 EXT1/EXT2 选择，得电选择自动控制',
    16: 'DI4 运行允许，断开停车',
    17: 'DI5 正转/反转(自动)',
    18: 'DI6 起动/停车(自动)',
  },
  6: {
    2: '外部给定1(手动) 或外部给定2(PID): 0-10 V',
    5: 'PID 实际信号: 0-20 mA',
    7: 'AO1 电机速度',
    8: 'AO2 电机电流',
    13: 'DI1 起动/停车(手动)',
    14: 'DI2 EXT1/EXT2 选择，得电选择 PID 控制',
    15: 'DI3 恒速选择1',
    16: 'DI4 恒速选择2',
    17: 'DI5 运行允许，断开停车',
    18: 'DI6 起动/停车(PID)',
  },
  7: pumps('PFC'),
  15: pumps('SPFC'),
}

const RELAY_PURPOSES: Readonly<Record<number, string>> = {
  0: '未选择',
  1: 'READY 准备',
  2: 'RUN 运行',
  3: 'FAULT(-1) 故障反相',
  4: 'FAULT 故障',
  5: 'ALARM 报警',
  8: '监控器1高于高限',
  9: '监控器1低于低限',
  10: '监控器2高于高限',
  11: '监控器2低于低限',
  12: '监控器3高于高限',
  13: '监控器3低于低限',
  15: 'FAULT(RST) 可复位故障',
  16: '故障/报警',
  19: 'CONST FREQ 恒速',
  27: 'MOTOR TEMP 电机过温',
  28: 'STALL 堵转',
  30: 'PID SLEEP 睡眠',
  31: 'PFC 电机投切',
  47: 'USER LOAD C 用户负载曲线',
}

function relayAssignmentPurpose(values: Record<string, number>, relay: number): string {
  const chosen = relayFunction(values, relay)
  return `RO${relay}: ${RELAY_PURPOSES[chosen] ?? `参数 ${chosen}`}`
}

const FIRST_RELAY = 19
const macroOf = (values: Record<string, number>) => values['9902'] ?? 1

function purposeOf(values: Record<string, number>, terminal: number): string | undefined {
  if (terminal >= FIRST_RELAY) return relayAssignmentPurpose(values, Math.floor((terminal - FIRST_RELAY) / 3) + 1)
  return BY_MACRO[macroOf(values)]?.[terminal] ?? COMMON[terminal]
}

type Row = readonly [name: string, status: string, active: boolean]

const common = (name: string, voltage: number): Row => [name, voltageText(voltage), voltage !== UNWIRED]

function analogRows({ state, terminals, analogModes, outputs }: Acs510, voltageAt: VoltageAt): Row[] {
  const { powered } = state
  const input = (number: 1 | 2): Row => {
    const text = signalText(terminals.analog[number - 1] ?? null, analogModes[number - 1]!)
    const name = `AI${number}` as const
    return [name, text ?? voltageText(voltageAt(name)), text !== null]
  }
  const output = (number: 1 | 2): Row => [`AO${number}`, `${outputs.current[number - 1]!.toFixed(1)} mA`, powered]
  return [
    ['SCR', '屏蔽', false],
    input(1),
    common('AGND', voltageAt('AGND1')),
    ['+10V', powered ? '10 VDC' : '无输出', powered],
    input(2),
    common('AGND', voltageAt('AGND2')),
    output(1),
    output(2),
    ['AGND', '模拟公共端', false],
  ]
}

function signalText(signal: Acs510['terminals']['analog'][number], mode: AnalogModes[number]): string | null {
  if (!signal) return null
  if ((signal.kind === 'voltage') !== (mode === 'U')) return 'wrong-mode'
  if (!signal.valid && signal.fault) return signal.fault
  return `${signal.value.toFixed(signal.unit === 'V' ? 1 : 2)} ${signal.unit}`
}

const digitalRows = ({ state: { powered }, terminals }: Acs510, voltageAt: VoltageAt): Row[] => [
  ['+24V', powered ? '24 VDC' : '无输出', powered],
  ['GND', powered ? '0 V' : '无输出', powered],
  common('DCOM', voltageAt('DCOM')),
  ...terminals.digital.map((isOn, at): Row => [`DI${at + 1}`, isOn ? 'ON' : 'OFF', isOn]),
]

const relayRows = ({ relayStates }: Acs510): Row[] =>
  relayStates.flatMap((isActive, at): Row[] => [
    [`RO${at + 1}C`, '公共端', isActive],
    [`RO${at + 1}A`, isActive ? '断开' : '闭合', !isActive],
    [`RO${at + 1}B`, isActive ? '闭合' : '断开', isActive],
  ])

function powerEntries({ state: { outputFrequency }, terminals: { phases } }: Acs510): TerminalEntry[] {
  const entry = (number: string, name: string, status: string, active = false): TerminalEntry => ({
    key: `power-${number}-${name}`,
    number,
    name,
    section: 'power',
    status,
    active,
  })
  const supply = (number: string, phase: 1 | 2 | 3) => {
    const isFed = phases[phase - 1] === true
    return entry(number, `${number}/L${phase}`, isFed ? `L${phase} 正常` : '未就绪', isFed)
  }
  return [
    ...[supply('U1', 1), supply('V1', 2), supply('W1', 3)],
    ...['BRK+', 'BRK-'].map((name) => entry(name, name, '制动端子')),
    ...['U2', 'V2', 'W2'].map((name) => entry(name, name, `${outputFrequency.toFixed(1)} Hz`, outputFrequency > 0)),
  ]
}

export function getTerminalViewState(drive: Acs510, voltageAt: VoltageAt): TerminalViewState {
  const { powered, running, faultCode, effectiveDirection, outputFrequency, parameters } = drive.state
  const strip: readonly [TerminalSection, Row[]][] = [
    ['analog', analogRows(drive, voltageAt)],
    ['digital', digitalRows(drive, voltageAt)],
    ['relay', relayRows(drive)],
  ]
  const numbered = strip.flatMap(([section, rows]) => rows.map((row) => ({ section, row })))
  return {
    powered,
    running,
    faultCode,
    outputFrequency,
    direction: effectiveDirection,
    applicationMacro: macroOf(parameters),
    terminals: [
      ...powerEntries(drive),
      ...numbered.map(({ section, row: [name, status, active] }, at): TerminalEntry => {
        const number = String(at + 1)
        const purpose = purposeOf(parameters, at + 1)
        return { key: `${section}-${number}-${name}`, number, name, section, status, purpose, active }
      }),
    ],
  }
}
