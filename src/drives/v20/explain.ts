import { choiceIn, type Effect, effectOf, formatValue } from './catalogue.ts'
import { readDisplay, shownParameter } from './display.ts'
import { BUTTON_HELP, INPUT_HELP, MACRO_HELP, OPTION_HELP, PARAMETER_HELP } from './help-texts.ts'
import { terminalsOf } from './macro-terminals.ts'
import { APPLICATION_MACROS } from './macros.ts'
import { GROUPS, type Parameter, type Value } from './parameters.ts'
import type { PanelState } from './state.ts'

export interface Explanation {
  title: string
  /** Of the parameter that the screen shows; none on the others. */
  effect?: Effect
  lines: readonly string[]
}

export const EFFECTS: Readonly<Record<Effect, { label: string; description: string }>> = {
  runtime: { label: '已驱动运行', description: '该参数已参与当前 V20 仿真运行、端子、显示、故障或输出逻辑。' },
  panel: { label: '控制盘生效', description: '该参数已影响控制盘/调试流程，但暂不直接改变电机或端子运行。' },
  'parameter-only': { label: '参数可设置，暂不驱动运行', description: '可以设置，但不影响仿真运行。' },
  reserved: { label: '保留', description: '该参数/功能为通信或后续能力保留，当前版本不实现。' },
}

const DISPLAY_NAMES: Readonly<Record<string, string>> = {
  r0024: '输出频率',
  r0025: '输出电压',
  r0027: '输出电流',
  r0026: '直流母线电压',
  r1078: '频率设定值',
}
const MODES = { AUTO: '自动模式', MANUAL: '手动模式', JOG: '点动模式' }
const COMMANDS: Readonly<Record<number, string>> = { 1: 'BOP 面板', 2: '端子', 5: 'RS485 通讯保留' }
const REFERENCES: Readonly<Record<number, string>> = {
  1: '面板给定',
  2: 'AI1 模拟量给定',
  3: '固定频率给定',
  23: '固定频率 + AI1 给定',
}
const REGIONS = ['欧洲/中国常用：kW，50 Hz', '北美：hp，60 Hz', '北美：kW，60 Hz']

function chosen({ parameters }: PanelState, code: string, names: Readonly<Record<number, string>>) {
  const choice = choiceIn(parameters, code)
  return names[choice] ?? `${code}=${choice}`
}
/** By hand and while jogging the keypad commands, whatever the parameter says. */
const commandOf = (state: PanelState) =>
  state.operationMode === 'AUTO' ? chosen(state, 'P0700', COMMANDS) : COMMANDS[1]
function referenceOf(state: PanelState) {
  if (state.operationMode === 'JOG' || state.jogActive) return '点动频率'
  return choiceIn(state.parameters, 'P2200') === 1 ? 'PID 控制' : chosen(state, 'P1000', REFERENCES)
}

const BY_THE_MANUAL = '操作路径按 SINAMICS V20 内置 BOP 手册流程还原。'
const two = (value: number) => value.toFixed(2)

const isInputFunction = (code: string) => /^P070[1-4]$/.test(code)

/** What an option does, or a macro, or a digital input's function. */
export function describeOption(code: string, value: Value): string | undefined {
  if (code === 'Cn') return MACRO_HELP[value]
  return (isInputFunction(code) ? INPUT_HELP : OPTION_HELP[code])?.[value]
}

function textOf(row: Parameter, value: Value): string {
  const option = row.options?.find((each) => each.value === value)
  if (option) return option.label
  return row.unit ? `${formatValue(row, value)} ${row.unit}` : formatValue(row, value)
}

/** One line below the keys: what they do now. */
export function captionOf(state: PanelState): string {
  const { main, code } = readDisplay(state)
  switch (state.menu) {
    case 'OUTPUT':
      return `${MODES[state.operationMode]} · ${referenceOf(state)}`
    case 'EDIT':
      return `${code} = ${main}，OK保存，M取消`
    case 'PARAMETER_INDEX':
      return `${code} 参数下标，OK进入参数值，M返回参数号`
    case 'DIGIT_EDIT':
      return '当前闪烁位可用▲/▼修改，OK移到下一位，M取消'
    case 'SETUP':
      return '设置菜单：短按M切换调试项，OK进入，长按M返回状态画面'
    case 'FREQUENCY_SELECTION':
      return '首次上电频率标准：▲/▼选择，M进入状态画面，OK进入设置菜单'
    case 'FAULT_CODE':
      return `当前故障 ${state.faultCode}：OK应答，M忽略，长按OK查看故障时状态`
    case 'FAULT_RECORD':
      return `${code} 故障记录：▲/▼切换记录项，OK或M返回故障码`
    case 'PARAMETERS': {
      const row = shownParameter(state)!
      return `${row.code} ${row.name}，▲/▼选参数，OK进入，长按M返回`
    }
  }
}

/** Explains what the screen shows, for someone who sees it for the first time. */
export function explain(state: PanelState): Explanation {
  const row = shownParameter(state)
  if (!row) return { title: 'AP 应用宏', effect: 'panel', lines: applicationMacro(state) }
  const screen = explainScreen(state)
  if (screen) return { title: screen[0]!, lines: screen.slice(1) }
  const effect = effectOf(row.code)
  const name = state.menu === 'PARAMETER_INDEX' ? '参数下标' : row.name
  const title = state.menu === 'DIGIT_EDIT' ? '按位编辑' : `${row.code} ${name}`
  return { title, effect, lines: explainParameter(state, row, effect) }
}

function applicationMacro({ editingValue }: PanelState): string[] {
  return [
    `当前值：${editingValue} = ${APPLICATION_MACROS[editingValue]}`,
    '默认：AP000；可修改',
    '怎么理解：应用宏说明变频器带动什么设备；仿真只记录选择，不会改动其他参数。',
  ]
}

/** Screens that show no parameter: title and lines. */
function explainScreen(state: PanelState): string[] | null {
  const { main, unit, code } = readDisplay(state)
  switch (state.menu) {
    case 'FAULT_RECORD':
      return [
        `故障记录：${code}`,
        `故障发生时记录值：${[main, unit].filter(Boolean).join(' ')}`,
        'r0954 频率给定；r0955 状态；r0956 直流母线；r0957 输出电流；r0958 输出电压。',
        '该画面显示故障发生瞬间保存的运行状态，不是当前实时值。',
      ]
    case 'FAULT_CODE':
      return [
        `${state.faultCode} 故障`,
        '当前存在故障，需解除故障源后再复位。',
        '复位条件：故障输入/外部跳闸源必须先恢复正常。',
        'OK请求应答故障，之后须重新给出启动命令；M忽略并返回原画面，但故障仍保持；再次按启动键会重新显示故障画面。',
      ]
    case 'FREQUENCY_SELECTION':
      return [
        '首次上电：50/60 Hz 标准选择',
        REGIONS[choiceIn(state.parameters, 'P0100')]!,
        '该画面仅在首次上电或恢复出厂设置后出现，对应参数 P0100。',
        'M确认后进入显示菜单；OK确认后直接进入设置菜单。',
      ]
    case 'OUTPUT': {
      const { displayItem, outputFrequency, referenceFrequency, running, effectiveDirection: direction } = state
      return [
        `显示菜单：${DISPLAY_NAMES[displayItem] ?? displayItem}`,
        `输出频率：${two(outputFrequency)} Hz；命令源：${commandOf(state)}；频率源：${referenceOf(state)}`,
        `状态：${running ? '运行' : '停止'}；方向：${direction}；给定频率：${two(referenceFrequency)} Hz`,
        'OK轮换频率、电压、电流、直流母线电压和频率给定；短按M进入参数号，长按M进入设置菜单。',
      ]
    }
    case 'SETUP': {
      const { setupItem, parameters, selectedApplicationMacro } = state
      const macros: Readonly<Record<string, string>> = {
        Cn: `当前连接宏：${parameters.Cn}`,
        AP: `当前应用宏：${selectedApplicationMacro}`,
      }
      return [
        `设置菜单：${main}`,
        macros[setupItem] ?? `当前调试项：${setupItem}`,
        '短按 M 依次切换电机数据、连接宏、应用宏和常用参数；OK 进入当前项。',
        '该路径对应手册“设置菜单”。',
      ]
    }
    default:
      return null
  }
}

function explainParameter(state: PanelState, row: Parameter, effect: Effect): string[] {
  const { code, min, max, unit, defaultValue, readOnly, stopOnly } = row
  const value = state.menu === 'EDIT' ? state.editingValue : (state.parameters[code] ?? defaultValue)
  const option = row.options?.find((each) => each.value === value)
  const meaning = describeOption(code, value)
  const method = choiceIn(state.parameters, 'P0727')
  const button = isInputFunction(code) && BUTTON_HELP[method]?.[value]
  const now = [
    `当前值：${option ? `${value} = ${option.label}` : textOf(row, value)}`,
    ...(meaning ? [`。${meaning}`] : []),
    ...(button ? [`现在 P0727 = ${method}：${button}。`] : []),
  ].join('')
  if (state.menu === 'PARAMETER_INDEX')
    return [now, '数组参数先选择下标，再按 OK 查看或修改该下标对应的值。', BY_THE_MANUAL]
  if (state.menu === 'DIGIT_EDIT') return [now, '从最右侧数字开始闪烁，▲/▼修改，OK逐位向左确认。', BY_THE_MANUAL]
  const range = min === undefined ? '按参数选项' : [`${min}~${max}`, unit].filter(Boolean).join(' ')
  const rule = readOnly ? '只读' : stopOnly ? '需停机修改' : '可修改'
  const help = PARAMETER_HELP[code]!
  return [
    now,
    ...(code === 'Cn' ? [terminalsOf(String(value), state.parameters)].filter(Boolean) : []),
    `范围：${range}；默认：${textOf(row, defaultValue)}；${rule}`,
    code === 'Cn' ? `作用：${help}` : `怎么理解：${help.replace(/。$/, '')}；仿真状态：${EFFECTS[effect].description}`,
    `${GROUPS[row.group]} · ${row.nameEn}`,
  ]
}
