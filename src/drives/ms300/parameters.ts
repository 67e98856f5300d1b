/*
 * Builds the list of the drive's parameters from compact text tables when the module loads. The
 * tables are split where the rows for the inputs and the preset speeds are generated; the parts
 * are joined in keypad order, and read turns each line into a Parameter with its choices from
 * options.ts. IMPLEMENTED is made last, as it takes the preset speeds from the finished list.
 * Current values are not kept here, just defaults, limits and descriptions.
 */
import type { ParameterOption } from '#drives/panel-tables.ts'
import { optionsOf } from './options.ts'

/**
 * One row of the table. Limits and step are undefined for records such as 02-50, so code that
 * calculates with them has to allow for that. Where options is set, editing follows the choices
 * and not the step, because the numbers between two choices may have no meaning.
 */
export interface Parameter {
  /** Group and number, as the keypad shows them without the dash. */
  code: string
  /**
   * The first two characters of the code, "01" for 01-12. It stays a text with its leading zero,
   * as comparisons such as that with '04' expect.
   */
  group: string
  name: string
  nameEn: string
  unit?: string
  /** A few values of the motor depend on the drive's size; their default is a text. */
  defaultValue: number | string
  min?: number
  max?: number
  /**
   * What one press adds or takes away, in the parameter's unit. The 2 of 05-04 keeps the number of
   * poles even, starting from 4.
   */
  step?: number
  /**
   * Undefined for whole numbers. Otherwise it follows from how the step is written: 0.01 gives 2,
   * so the spelling of a step in the table matters and not just its value.
   */
  decimals?: number
  /** The values that editing goes through, in this order. */
  options?: readonly ParameterOption[]
  /** The drive writes it itself. */
  readOnly?: boolean
}

/**
 * One parameter a line: code, name, English name, unit, default, minimum, maximum, step, then "read-only", or how many
 * decimals are shown where the step has fewer.
 */
const BEFORE_INPUTS = `
00-03|开机显示画面选择|Start-up display selection||0|0|3|1
00-04|多功能显示选择（使用者定义）|Multi-function display selection||3|0|65|1
00-10|控制模式|Control mode||0|0|2|1
00-11|速度模式控制选择|Speed mode control selection||0|0|6|1
00-16|负载选择|Load selection||0|0|1|1
00-17|载波频率|Carrier frequency|kHz|4|2|15|1
00-20|频率指令来源设定（AUTO/REMOTE）|Frequency command source||0|0|9|1
00-21|运转指令来源设定（AUTO/REMOTE）|Run command source||0|0|5|1
00-22|停车方式|Stop method||0|0|1|1
00-23|运转方向选择|Run direction selection||0|0|2|1
00-24|频率命令记忆参数|Frequency command memory|Hz|0|0|599|0.01|read-only
00-30|频率指令来源设定（HAND/LOCAL）|HAND/LOCAL frequency command source||0|0|9|1
00-31|运转指令来源设定（HAND/LOCAL）|HAND/LOCAL run command source||0|0|5|1
00-32|数字操作器 STOP 键致能|Keypad STOP key enable||0|0|1|1
01-00|电机1最高操作频率|Maximum operation frequency|Hz|50|0|599|0.01
01-01|电机1额定/基底频率设定|Motor rated/base frequency|Hz|50|0|599|0.01
01-02|电机1额定/基底电压设定|Motor rated/base voltage|V|440|0|510|0.1
01-07|电机1输出最低频率设定|Minimum output frequency|Hz|0.5|0|599|0.01
01-08|电机1输出最小电压设定|Minimum output voltage|V|20|0|510|0.1
01-09|启动频率|Start frequency|Hz|0.5|0|599|0.01
01-10|上限频率|Upper frequency limit|Hz|599|0|599|0.01
01-11|下限频率|Lower frequency limit|Hz|0|0|599|0.01
01-12|第一加速时间设定|Acceleration time 1|s|10|0|600|0.01
01-13|第一减速时间设定|Deceleration time 1|s|10|0|600|0.01
01-14|第二加速时间设定|Acceleration time 2|s|10|0|600|0.01
01-15|第二减速时间设定|Deceleration time 2|s|10|0|600|0.01
01-16|第三加速时间设定|Acceleration time 3|s|10|0|600|0.01
01-17|第三减速时间设定|Deceleration time 3|s|10|0|600|0.01
01-18|第四加速时间设定|Acceleration time 4|s|10|0|600|0.01
01-19|第四减速时间设定|Deceleration time 4|s|10|0|600|0.01
01-20|寸动 JOG 加速时间设定|JOG acceleration time|s|10|0|600|0.01
01-21|寸动 JOG 减速时间设定|JOG deceleration time|s|10|0|600|0.01
01-22|寸动 JOG 频率设定|JOG frequency|Hz|6|0|599|0.01
01-23|第一段/第四段加减速切换频率|1st/4th accel/decel switch frequency|Hz|0|0|599|0.01
01-24|S 加速起始时间设定1|S-curve accel begin time 1|s|0.2|0|25|0.01
01-25|S 加速到达时间设定2|S-curve accel arrival time 2|s|0.2|0|25|0.01
01-26|S 减速起始时间设定1|S-curve decel begin time 1|s|0.2|0|25|0.01
01-27|S 减速到达时间设定2|S-curve decel arrival time 2|s|0.2|0|25|0.01
01-43|V/F 曲线选择|V/F curve selection||0|0|2|1
01-45|加减速及 S 曲线时间单位|Accel/decel and S-curve time unit||0|0|1|1
02-00|二线/三线式运转控制|2-wire/3-wire operation control||1|0|6|1
`
/**
 * Position decides the order on the keypad, not the number: 02-39 stands before 02-18 on purpose,
 * and the keypad test counts thirteen steps from 02-00 to it. Rows 02-50 and 02-51 leave minimum,
 * maximum and step empty but keep the bars, so that "read-only" still lands in the ninth field.
 */
const AFTER_INPUTS = `
02-09|外部端子 UP/DOWN 键模式|External terminal UP/DOWN mode||0|0|4|1
02-10|外部端子 UP/DOWN 键加减速速率|External UP/DOWN rate|Hz/ms|0.001|0.001|1|0.001
02-13|多功能输出1（RY1）|Multi-function output 1 (RY1)||11|0|76|1
02-16|多功能输出2（MO1）|Multi-function output 2 (MO1)||0|0|76|1
02-17|多功能输出3（MO2）|Multi-function output 3 (MO2)||0|0|76|1
02-39|多功能输出4（DFM）|Multi-function output 4 (DFM)||0|0|76|1
02-18|多功能输出方向|Multi-function output direction||0|0|65535|1
02-50|多功能输入端子动作状态|Digital input status monitor||0||||read-only
02-51|多功能输出端子动作状态|Digital output status monitor||0||||read-only
03-00|AVI 模拟输入功能选择|AVI function selection||1|0|13|1
03-01|ACI 模拟输入功能选择|ACI function selection||0|0|13|1
03-03|AVI 模拟输入偏压|AVI bias|%|0|-100|100|0.1
03-04|ACI 模拟输入偏压|ACI bias|%|0|-100|100|0.1
03-07|AVI 正负偏压模式|AVI positive/negative bias mode||0|0|4|1
03-08|ACI 正负偏压模式|ACI positive/negative bias mode||0|0|4|1
03-10|模拟信号输入为负频率的反转设定|Reverse setting for negative analog frequency||0|0|1|1
03-11|AVI 模拟输入增益|AVI gain|%|100|-500|500|0.1
03-12|ACI 模拟输入增益|ACI gain|%|100|-500|500|0.1
03-15|AVI 模拟输入滤波时间|AVI analog input filter time|s|0.01|0|20|0.01
03-16|ACI 模拟输入滤波时间|ACI analog input filter time|s|0.01|0|20|0.01
03-18|模拟输入相加功能|Analog input summing function||0|0|1|1
03-19|模拟输入 4~20mA 断线选择|4-20mA analog input loss selection||0|0|3|1
03-20|AFM 多功能输出|AFM multi-function output||0|0|23|1
03-21|AFM 模拟输出增益|AFM output gain|%|100|0|500|0.1
03-28|AVI 端子输入选择|AVI input type||0|0|3|1
03-29|ACI 端子输入选择|ACI input type||0|0|2|1
03-31|AFM 输出选择|AFM output type||0|0|2|1
03-32|AFM 直流输出设定准位|AFM DC output level|%|0|0|100|0.01
03-39|VR 输入选择|VR input selection||1|0|1|1
`
/**
 * Some defaults are a text in place of a number, as in 05-01, and stay one after reading. 08-01
 * names its decimals itself: its step of 0.1 would give one, but the value is shown with two.
 */
const AFTER_SPEEDS = `
05-00|电机参数自动量测|Motor auto tuning||0|0|15|1
05-01|感应电机1满载电流|IM1 full-load current|A|依机种功率而定|0|655.35|0.01
05-02|感应电机1额定功率|IM1 rated power|kW|依机种功率而定|0|655.35|0.01
05-03|感应电机1额定转速|IM1 rated speed|rpm|1410|0|65535|1
05-04|感应电机1极数|IM1 poles||4|2|20|2
05-05|感应电机1无载电流|IM1 no-load current|A|依机种功率而定|0|655.35|0.01
05-22|多组感应电机选择|Multiple IM selection||1|1|8|1
05-33|选择感应电机或永磁同步电机|IM/PM selection||0|0|2|1
06-00|低电压准位|Low voltage level|VDC|360|300|440|0.1
06-01|过电压失速防止|Over-voltage stall prevention|VDC|760|0|900|0.1
06-02|过电压失速防止动作选择|Over-voltage stall prevention mode||0|0|1|1
06-03|加速中过电流失速防止准位|Over-current stall prevention level during acceleration|%|120|0|250|1
06-04|运转中过电流失速防止准位|Over-current stall prevention level during running|%|120|0|250|1
06-05|定速运转中过电流失速防止之加减速选择|Accel/decel selection for running over-current stall prevention||0|0|5|1
06-06|电机1过转矩检出动作选择|Motor 1 over-torque detection action||0|0|4|1
06-07|电机1过转矩检出准位|Motor 1 over-torque detection level|%|120|10|250|1
06-08|电机1过转矩检出时间|Motor 1 over-torque detection time|s|0.1|0.1|60|0.1
06-12|电流限制|Current limit|%|150|0|250|1
06-13|电子热电驿1选择（电机1）|Electronic thermal relay 1 selection||2|0|2|1
06-14|电子热电驿1作用时间（电机1）|Electronic thermal relay 1 action time|s|60|30|600|0.1
06-17|最近第一异常记录|Latest fault record 1||0||||read-only
06-18|最近第二异常记录|Latest fault record 2||0||||read-only
06-19|最近第三异常记录|Latest fault record 3||0||||read-only
06-20|最近第四异常记录|Latest fault record 4||0||||read-only
06-21|最近第五异常记录|Latest fault record 5||0||||read-only
06-22|最近第六异常记录|Latest fault record 6||0||||read-only
08-00|PID 回馈端子选择|PID feedback terminal selection||0|0|8|1
08-01|P 增益|P gain||1|0|100|0.1|2 places
08-02|I 积分时间|I time|s|1|0|100|0.01
08-03|D 微分时间|D time|s|0|0|1|0.01
08-04|积分上限|Integral upper limit|%|100|0|100|0.1
08-05|PID 输出命令限制（正向限制）|PID output limit positive|%|100|0|110|0.1
08-06|通信设置 PID Fbk 值|Communication PID feedback value|%|0|-200|200|0.01
08-07|一次延迟|PID output first-order delay|s|0|0|2.5|0.1
08-08|回授异常侦测时间|Feedback abnormal detection time|s|0|0|3600|0.1
08-09|回授讯号断线处理|Feedback loss handling||0|0|3|1
08-10|睡眠准位|Sleep level|Hz/%|0|0|599|0.01
08-11|苏醒准位|Wake-up level|Hz/%|0|0|599|0.01
08-12|睡眠延迟时间|Sleep delay time|s|0|0|6000|0.1
08-13|PID 回授讯号异常偏差量|PID feedback abnormal deviation|%|10|1|50|0.1
08-14|PID 回授讯号异常偏差量检测时间|PID feedback abnormal deviation detection time|s|5|0.1|300|0.1
08-15|PID 回授讯号滤波时间|PID feedback filter time|s|5|0.1|300|0.1
08-16|PID 补偿选择|PID compensation source||0|0|1|1
08-17|PID 补偿|PID compensation|%|0|-100|100|0.1
08-18|睡眠功能参考源设定|Sleep function reference source||0|0|1|1
08-19|苏醒的积分限制|Wake-up integral limit|%|50|0|200|0.1
08-20|PID 模式选择|PID mode selection||0|0|1|1
08-21|允许 PID 控制改变运转方向|Allow PID to change direction||0|0|1|1
08-22|苏醒延迟时间|Wake-up delay time|s|0|0|600|0.01
08-23|PID 控制旗标|PID control flag||2|0|3|1
08-26|PID 输出命令限制（反向限制）|PID output limit negative|%|100|0|110|0.1
08-27|PID 命令的加减速时间|PID command accel/decel time|s|0|0|655.35|0.01
08-29|PID 的100.00%对应的频率基底选择|PID 100% frequency base selection||0|0|1|1
08-65|PID 目标值来源|PID setpoint source||0|0|7|1
08-66|PID 目标值给定|PID setpoint value|%|50|-100|100|0.01
08-67|主辅频反转截止频率限制|Main/aux frequency reverse cutoff limit|%|10|0|100|0.1
08-68|PID 偏差极限|PID deviation limit|%|0|0|100|0.01
08-69|积分分离准位|Integral separation level|%|0|0|100|0.01
`

/** What inputs MI1 to MI7 do at first: MI3 to MI6 choose among the multi-step speeds. */
const INPUT_DEFAULTS = [0, 0, 1, 2, 3, 4, 0]
/**
 * The third entry becomes 02-03 for MI3 with default 1; the empty field before the default is the
 * unit. The digit is put straight after "02-0", which holds for up to nine inputs. inputs.ts reads
 * the same seven codes.
 */
const inputs = INPUT_DEFAULTS.map(
  (value, at) => `02-0${at + 1}|多功能输入指令${at + 1}（MI${at + 1}）|Multi-function input ${at + 1}||${value}|0|84|1`,
)
/**
 * Names count from 1 and codes from 0: 04-00 is speed 1 and 04-14 is speed 15. Padding gives 04-09
 * and 04-10 the same length. Fifteen is also the highest number that speedStep in inputs.ts can
 * form, 1 + 2 + 4 + 8.
 */
const speeds = Array.from(
  { length: 15 },
  (_, at) => `04-${String(at).padStart(2, '0')}|第${at + 1}段速|Multi-step speed ${at + 1}|Hz|0|0|599|0.01`,
)

/**
 * Number('') would be 0 and would turn a missing limit into a limit of 0. A written "0" is a text
 * that is not empty, so it passes the test and stays 0.
 */
const number = (text: string | undefined) => (text ? Number(text) : undefined)

/**
 * Fields count by position. The line of 01-12 gives group 01, unit s, default 10, limits 0 and
 * 600, step 0.01 and, from the two digits after the point, 2 decimals. A ninth field that begins
 * with a digit overrides the decimals; "read-only" doesn't, so 00-24 still takes 2 from its step.
 */
function read(line: string): Parameter {
  // A line may end early, as most do before the last field; what is missing is undefined. Code,
  // names and default fall back to an empty text so that they can be handled as strings. An empty
  // unit becomes undefined, and a default that is no number stays a text.
  const [code = '', name = '', nameEn = '', unit, value = '', min, max, step, rule] = line.split('|')
  return {
    code,
    group: code.slice(0, 2),
    name,
    nameEn,
    unit: unit || undefined,
    defaultValue: Number.isNaN(Number(value)) ? value : Number(value),
    min: number(min),
    max: number(max),
    step: number(step),
    decimals: number(rule?.match(/^\d/)?.[0]) ?? step?.split('.')[1]?.length,
    options: optionsOf(code),
    readOnly: rule === 'read-only',
  }
}

/**
 * The tables begin and end with a line break. Without trim, each would add an empty line, which
 * would be read as a parameter with no code.
 */
const lines = (table: string) => table.trim().split('\n')

/** In the order in which the keypad goes through them. */
export const PARAMETERS: readonly Parameter[] = [
  ...lines(BEFORE_INPUTS),
  ...inputs,
  ...lines(AFTER_INPUTS),
  ...speeds,
  ...lines(AFTER_SPEEDS),
].map(read)

/** These act on the simulated drive; the others can be set like on the device, but change nothing here. */
const ACTING = `
00-03 00-04 00-20 00-21 00-22 00-23 00-24 00-32
01-00 01-07 01-10 01-11 01-12 01-13 01-14 01-15 01-16 01-17 01-18 01-19 01-20 01-21 01-22
02-00 02-01 02-02 02-03 02-04 02-05 02-06 02-07 02-10 02-13 02-18 02-39 02-50 02-51
03-00 03-01 03-03 03-04 03-07 03-08 03-10 03-11 03-12 03-15 03-16 03-19 03-20 03-21 03-29 03-31 03-32 03-39
06-17 06-18 06-19 06-20 06-21 06-22
08-00 08-01 08-05 08-10 08-11 08-12 08-18 08-22 08-65 08-66
`
/**
 * Splitting at any white space lets the codes run over several lines. The preset speeds are taken
 * from PARAMETERS and need not be listed. The explanation calls a code in this set active in the
 * simulation, so a parameter that starts to act on the drive has to be added above, or its text
 * will go on saying that it does nothing.
 */
export const IMPLEMENTED: ReadonlySet<string> = new Set([
  ...ACTING.trim().split(/\s+/),
  ...PARAMETERS.filter(({ group }) => group === '04').map(({ code }) => code),
])
