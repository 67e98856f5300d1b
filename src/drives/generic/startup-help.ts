import { type Macro, presetsOf } from './macros.ts'
import { OPTION_HELP } from './option-help.ts'

export interface OptionHelp {
  val: string
  /** What a list shows. */
  text: string
  info: string
  /** An example of its wiring. */
  expImg?: string
}

export interface ParameterHelp {
  text: string
  title?: string
  data: readonly OptionHelp[]
}

const macro = (val: Macro, text: string, info: string): OptionHelp => ({
  val,
  text,
  info,
  expImg: `/vfd/vfd-macro-${val}.png`,
})

const MOTOR_DATA = '启动数据：按电机铭牌填写，本模拟器采用图示电机的固定值。'
const motor = (text: string, val: string, shown: string): ParameterHelp => ({
  text,
  data: [{ val, text: shown, info: MOTOR_DATA }],
})

/** What the drive asks for when it is put into service, by parameter. */
export const STARTUP_HELP: Readonly<Record<string, ParameterHelp>> = {
  9901: { text: '语言', data: [{ val: '1', text: '中文', info: '变频器显示语言为中文。' }] },
  9902: {
    title: '应用宏',
    text: '应用宏会自动设置一组参数，使变频器适合某一类工作。',
    data: [
      macro('1', 'ABB 标准宏', '常用的两线制控制：DI1 启停，DI2 换向，DI3、DI4 选择三个恒速。这是默认宏。'),
      macro(
        '2',
        '3-线宏',
        '用自复位按钮启停，并有三个恒速。停止输入 DI2 未接通时，启动按钮不起作用；在 REM 方式下，控制盘的启动键和停止键无效。',
      ),
      macro('3', '交变宏', '由接通的输入决定转向：DI1 正转，DI2 反转；两者状态相同时停止。DI6 接通才能运行。'),
      macro(
        '4',
        '电动电位器宏',
        '只用数字信号调速，适合与 PLC 连接：DI3 每接通一次升 1Hz，DI4 每接通一次降 1Hz。DI6 接通才能运行。',
      ),
      macro(
        '5',
        '手动/自动宏',
        '暖通空调中常用的接线：DI3 在手动和自动两套控制信号之间切换。自动时 DI4 接通才能运行。',
      ),
      macro(
        '6',
        'PID控制宏',
        '用于压力、流量等闭环控制。DI2 在手动和 PID 控制之间切换，本模拟器中 PID 控制的频率跟随 AI2。DI5 接通才能运行。',
      ),
      macro(
        '7',
        'PFC控制宏',
        '用于水泵和风机：变频器带一台电机，继电器投切辅助电机。手动时 DI2、自动时 DI4 接通才能运行。',
      ),
      macro('15', 'SPFC控制宏', '用于循环软启动的水泵和风机：各台电机轮流由变频器启动。'),
    ],
  },
  9905: motor('电机额定电压', '380', '380V'),
  9906: motor('电机额定电流', '8', '8A'),
  9907: motor('电机额定频率', '50', '50Hz'),
  9908: motor('电机额定转速', '1440', '1440r/min'),
  9909: motor('电机额定功率', '4000', '4kW'),
  9915: motor('电机功率因数', '0.82', '0.82'),
}

export const MACRO_OPTIONS = STARTUP_HELP['9902']!.data

/** What the macro is for, and each parameter that it sets. */
export function describeMacro({ val, info }: OptionHelp): string {
  const lines = presetsOf(val as Macro).flatMap(([code, value]) => {
    const help = OPTION_HELP[code]
    const option = help?.options[value]
    return option ? [`${code} - ${help.text} 设定值 ${value}，${option}\n`] : []
  })
  return lines.length > 0 ? `${info}\n\n宏配置详情：\n${lines.join('')}` : info
}
