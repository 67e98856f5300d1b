/*
 * Puts what the panel shows into words and leaves the state untouched. A shown fault comes first;
 * then the menu decides between explainMonitor for the running display, explainParameter for a
 * parameter, and the group list, which explain words itself. Parameter texts are pieced together
 * from the help tables, the catalogue and the input rules, while the shown value comes from the
 * screen functions. Each way ends in a title and exactly three lines.
 */
import { GROUPS, numberOf, valueText } from './catalogue.ts'
import {
  ANALOG_HELP,
  BIAS_HELP,
  GROUP_HELP,
  INPUT_HELP,
  OPTION_HELP,
  OUTPUT_HELP,
  PARAMETER_HELP,
} from './help-texts.ts'
import { isCommandInput } from './inputs.ts'
import { IMPLEMENTED, type Parameter } from './parameters.ts'
import { monitorText, parameterOf, shownAlert, shownValue } from './screen.ts'
import type { PanelState } from './state.ts'

/** How far the simulator carries a parameter out. */
export type Effect = 'runtime' | 'parameter-only' | 'reserved'

export const EFFECT_LABELS: Readonly<Record<Effect, string>> = {
  runtime: '已驱动仿真运行',
  'parameter-only': '参数可设置，暂不驱动运行',
  reserved: 'MO 端子未开放，参数保留',
}
/** Outputs without terminals. */
const RESERVED: readonly string[] = ['02-16', '02-17']

/**
 * 02-16 is absent from IMPLEMENTED, so without the first test it would count as 'parameter-only'
 * and lose the note about its terminals.
 */
const effectOf = (code: string): Effect =>
  RESERVED.includes(code) ? 'reserved' : IMPLEMENTED.has(code) ? 'runtime' : 'parameter-only'

/**
 * 02-01 to 02-07; 02-00 stays out, since it sets the wiring mode and not the function of one
 * input.
 */
const isInput = (code: string) => /^02-0[1-7]$/.test(code)

/**
 * A text of its own wins over the group texts. Whatever passes all tests ends as a fault record,
 * so a new parameter outside groups 01 and 04 and the inputs needs an entry in PARAMETER_HELP.
 */
export function describeParameter({ code, group }: Parameter): string {
  const own = PARAMETER_HELP[code]
  if (own) return own
  if (group === '04') return '多段速预置频率。端子选择到这一段时，变频器按这里的 Hz 值作为目标速度。'
  if (isInput(code)) return '多功能输入 MI 的功能选择。用按钮或开关把端子接到 +24V，变频器就执行这里设定的功能。'
  if (group === '01') return '备用加减速时间。通过端子或参数切换后，可让不同工况使用不同加减速斜坡。'
  return '异常记录，只读，用于回看最近发生过的异常。'
}

const NO_TERMINAL = '当前元器件未开放 MO1/MO2 与 MCM 端子，因此只保留参数，不产生可接线输出。'
/** What AFM can send here, by the values of 03-20. */
const SENT: readonly number[] = [0, 1, 9, 10, 23]

/**
 * The ranges with fixed texts come first. Value 0 then gets the general text alone, while 2, which
 * is not in SENT, gets the added note that nothing is sent.
 */
function describeMeter(value: number, name: string): string {
  if (value >= 20 && value <= 22) return `${name} 由对应通信链路写入；当前版本不实现通信或通讯卡，只保留官方选项。`
  if (value === 23) return 'AFM 输出固定直流准位，输出百分比由 03-32 设置，电压/电流类型由 03-31 设置。'
  const text = `AFM 把“${name}”换算成模拟输出；满量程受 03-21 增益影响，信号类型由 03-31 选择。`
  return SENT.includes(value) ? text : `${text}当前仿真暂不输出这个量。`
}

/** What a value of a parameter means; nothing where the number says it all. */
export function describeValue({ code, options }: Parameter, value: number | string): string {
  // Motor values such as the default of 05-01 can be a text, which has no entry in tables keyed by
  // number.
  if (typeof value === 'string') return ''
  const label = options?.find((option) => option.value === value)?.label ?? String(value)
  if (isInput(code)) return INPUT_HELP[value] ?? ''
  switch (code) {
    case '02-13':
    case '02-39':
      return OUTPUT_HELP[value] ?? ''
    case '02-16':
    case '02-17':
      // Joining turns a missing help text into an empty string; trim then removes the space left
      // in front of the terminal note.
      return [OUTPUT_HELP[value], NO_TERMINAL].join(' ').trim()
    case '03-00':
    case '03-01':
      return ANALOG_HELP[value] ?? ''
    case '03-07':
    case '03-08':
      return BIAS_HELP[value] ?? ''
    case '00-04':
      return `U 使用者定义画面选择监视“${label}”；该选项只改变监视内容，不改变运行命令或控制方式。`
    case '03-20':
      return describeMeter(value, label)
    default:
      // 00-30 and 00-31 offer the same choices as 00-20 and 00-21 and borrow their help; other
      // codes look up their own.
      return OPTION_HELP[{ '00-30': '00-20', '00-31': '00-21' }[code] ?? code]?.[value] ?? ''
  }
}

/**
 * A choice is a code number, so it gets no unit, and neither does a text. A plain 50 of 01-00 is
 * followed by Hz.
 */
const withUnit = (row: Parameter, value: number | string): string => {
  const isChoice = row.options?.some((option) => option.value === value)
  const unit = typeof value === 'number' && !isChoice ? row.unit : undefined
  return [valueText(row, value), unit].filter(Boolean).join(' ')
}

const SOURCES: Readonly<Record<number, string>> = {
  0: '数字操作器',
  2: '模拟量输入',
  3: 'UP/DOWN 端子',
  7: '数字操作器旋钮',
  9: 'PID',
}

function sourceText({ parameters }: PanelState): string {
  const source = Math.round(numberOf(parameters, '00-20'))
  // The knob is source 7, and 03-39 has to be 1 for it to count; with another source 03-39 is not
  // mentioned.
  const isKnobOff = source === 7 && Math.round(numberOf(parameters, '03-39', 1)) !== 1
  // A source without a name here, such as 1, appears as the bare setting 00-20=1.
  return `频率源：${SOURCES[source] ?? `00-20=${source}`}${isKnobOff ? '，03-39 已禁用' : ''}`
}

const MONITOR_HINTS: Readonly<Record<string, string>> = {
  F: '▲/▼ 调整频率设定；MODE 切换监视画面；ENTER 进入参数组。',
  FRD: '▲/▼ 选择正转 Frd 或反转 rEv；MODE 切换监视画面；ENTER 进入参数组。',
}

export interface Explanation {
  title: string
  /** Of the parameter that the display shows. */
  effect?: Effect
  /** What is shown, where it lies, and what to do about it. */
  lines: readonly [string, string, string]
}

function explainMonitor(state: PanelState): Explanation {
  const { displayPage, running, effectiveDirection, referenceFrequency } = state
  const keys = 'MODE 切换 F/H/U/A/Frd，ENTER 进入参数设定'
  return {
    title: `运行画面 ${displayPage}`,
    lines: [
      `显示值：${shownAlert(state) || monitorText(state)}；${keys}；${sourceText(state)}`,
      `状态：${running ? '运行' : '停止'}；方向：${effectiveDirection}；给定频率：${referenceFrequency.toFixed(2)} Hz`,
      MONITOR_HINTS[displayPage] ?? '当前是只读监视画面；MODE 切换下一画面；ENTER 进入参数组。',
    ],
  }
}

function explainParameter(state: PanelState): Explanation {
  const row = parameterOf(state)
  const value = shownValue(state)
  const option = row.options?.find((each) => each.value === value)
  // The last digit of the code is the input's number. With 02-00 at 1, MI1 and MI2 give the run
  // command and their own functions rest; at 3, MI3 joins them.
  const isTaken = isInput(row.code) && isCommandInput(state.parameters, Number(row.code.at(-1)))
  const meaning = isTaken
    ? `MI${row.code.at(-1)} 已由 02-00 用于启停，这里的功能不起作用；02-00 设为 0 后才有效。`
    : describeValue(row, value)
  const shown = option ? `${value} = ${option.label}` : withUnit(row, value)
  const { min, max, unit } = row
  // Records such as 02-50 have no limits, so both ends must be there before a range is written; 0
  // is a valid end, hence the test for undefined.
  const range =
    min === undefined || max === undefined ? '按参数选项' : [`${min}~${max}`, unit].filter(Boolean).join(' ')
  const access = row.readOnly ? '只读' : '可修改'
  return {
    title: `${row.code} ${row.name}`,
    effect: effectOf(row.code),
    lines: [
      `当前值：${shown}${meaning && `。${meaning}`}`,
      `${GROUP_HELP[row.group]} 范围：${range}；默认：${withUnit(row, row.defaultValue)}；${access}`,
      `怎么理解：${describeParameter(row).replace(/。$/, '')}；仿真状态：${EFFECT_LABELS[effectOf(row.code)]}`,
    ],
  }
}

/** What stands below the large keypad: its display in words. */
export function explain(state: PanelState): Explanation {
  const { faultCode, menu, selectedGroup } = state
  // A fault code alone is not enough: when shownAlert gives nothing, the menu below is explained
  // although the fault remains.
  if (faultCode && shownAlert(state))
    return {
      title: `${faultCode} 异常`,
      lines: [
        '当前存在异常，需解除异常源后再复位。按 MODE、ENTER 仍可查看和修改参数。',
        '复位条件：异常输入、外部中断或保护源恢复正常后，按 STOP/RESET。',
        '作用：异常状态下禁止启动，复位后可重新运行。',
      ],
    }
  if (menu === 'OUTPUT') return explainMonitor(state)
  // PARAMETERS and EDIT share one explanation; what is left after this line is the group list.
  if (menu !== 'GROUP') return explainParameter(state)
  const name = GROUPS.find(({ code }) => code === selectedGroup)?.name
  return {
    title: `参数组 ${selectedGroup} ${name}`,
    lines: [
      `当前组号：${selectedGroup}；▲/▼ 切换参数组，ENTER 进入该组参数号。`,
      GROUP_HELP[selectedGroup] ?? '',
      '▲/▼ 选择参数组，ENTER 进入组内参数号；MODE 返回监视画面。',
    ],
  }
}
