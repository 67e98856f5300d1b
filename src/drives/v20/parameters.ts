/*
 * Turns a text table into the list of the drive's parameters, with their defaults, limits, units
 * and access rules. The table is read once, when the module loads: each line is split at its bars,
 * its numbers are converted and the choices that belong to its code are added from the option
 * lists. The result describes parameters and holds no current values. A new parameter needs a line
 * in the table and, if its values have names, a list in the options.
 */
import { decimalsOf } from '#drives/numbers.ts'
import type { DriveParameter } from '#drives/panel-tables.ts'
import { type Option, optionsOf } from './options.ts'

/** The connection macro is a text, all others are numbers. */
export type Value = number | string

/**
 * Three fields of the shared type are left out and declared anew with the types this drive needs:
 * a default that can be text, options that cannot be changed through this type, and a group that
 * has to be one of the keys below.
 */
export interface Parameter extends Omit<DriveParameter, 'defaultValue' | 'options' | 'group'> {
  group: keyof typeof GROUPS
  /**
   * A text only for Cn, whose default is Cn001. Code that calculates with defaults has to rule out
   * that case first.
   */
  defaultValue: Value
  /**
   * Undefined where the values have no names. The limits do not replace the list: P1000 ranges
   * from 0 to 77, but its options stop at 23 and leave gaps before that.
   */
  options?: readonly Option[]
  /** As many as the step has. */
  decimals: number
  /** The keypad lists it from this access level on. */
  accessLevel: number
}

/**
 * The keys are what the fourth column of the table names, and they also make up the type of a
 * parameter's group. Renaming one means changing the table too, because the compiler does not look
 * into its text.
 */
export const GROUPS = {
  setup: '设置与访问',
  motor: '电机数据',
  command: '命令与端子',
  reference: '频率给定',
  ramp: '斜坡与限制',
  control: '电机控制',
  pid: 'PID 控制',
}

/**
 * One parameter a line: code, name, English name, group, default, minimum, maximum, step, unit, access level, then what
 * restricts it. Whoever names a signal (BI, CI) has its number, and the bit behind the point: 722.1 is the second
 * digital input.
 */
const TABLE = `
P0003|用户访问级别|User access level|setup|1|0|4|1||1
P0005|参数显示选择|Display parameter selection|setup|0|0|9580|1||2
P0010|调试参数|Commissioning parameter|setup|0|0|30|1||1|stop-only
Cn|连接宏|Connection macro|setup|Cn001|||||1|stop-only
P0100|地区/频率标准|Europe/North America|setup|0|0|2|1||1|stop-only
P0210|电源电压|Supply voltage|setup|400|380|480|1|V|3|stop-only
P0301|轻松快调电机参数，电机额定功率|Easy quick commissioning motor rated power|motor|0|0|2000|0.01|kW|1|stop-only
P0304|电机额定电压|Rated motor voltage|motor|400|10|2000|1|V|1|stop-only
P0305|电机额定电流|Rated motor current|motor|1.86|0.01|10000|0.01|A|1|stop-only
P0307|电机额定功率|Rated motor power|motor|0.75|0.01|2000|0.01|kW/hp|1|stop-only
P0310|电机额定频率|Rated motor frequency|motor|50|12|550|0.01|Hz|1|stop-only
P0311|电机额定转速|Rated motor speed|motor|1395|0|40000|1|RPM|1|stop-only
P0335|电机冷却|Motor cooling|motor|0|0|3|1||3
P0640|电机过载系数|Motor overload factor|motor|150|10|400|0.1|%|2
P0700|选择命令源|Selection of command source|command|1|0|5|1||1
P0701|数字量输入 1 的功能|Function of digital input 1|command|0|0|99|1||2
P0702|数字量输入 2 的功能|Function of digital input 2|command|0|0|99|1||2
P0703|数字量输入 3 的功能|Function of digital input 3|command|9|0|99|1||2
P0704|数字量输入 4 的功能|Function of digital input 4|command|15|0|99|1||2
P0727|2/3 线控制方式选择|2/3-wire control method selection|command|0|0|3|1||2
P0731|BI：数字量输出 1 的功能|BI: Function of digital output 1|command|52.3|0|4294967295|0.1||2
P0732|BI：数字量输出 2 的功能|BI: Function of digital output 2|command|52.7|0|4294967295|0.1||2
P0748|数字量输出反相|Invert digital outputs|command|0|0|15|1||3
P1210|自动再启动|Automatic restart|command|1|0|11|1||2
P1211|再启动尝试次数|Number of restart attempts|command|3|0|10|1||2
P2103|BI：1.故障确认|BI: 1st fault acknowledgement|command|722.2|0|4294967295|0.1||3
P2104|BI：2.故障确认|BI: 2nd fault acknowledgement|command|0|0|4294967295|0.1||3
P2106|BI：外部故障|BI: External fault|command|1|0|4294967295|0.1||3
r0947[0]|CO：最后故障代码|CO: Last fault code|command|0|0|32767|1||2|read-only
r2110[0]|CO：报警编号|CO: Alarm number|command|0|0|32767|1||2|read-only
P0756[0]|模拟量输入类型 AI1|Analog input type AI1|command|0|0|4|1||2|stop-only
P0756[1]|模拟量输入类型 AI2|Analog input type AI2|command|0|0|4|1||2|stop-only
P0757[0]|模拟量输入 1 定标 x1|Analog input 1 scaling x1|command|0|-20|20|0.1||2
P0758[0]|模拟量输入 1 定标 y1|Analog input 1 scaling y1|command|0|-99999.9|99999.9|0.1|%|2
P0759[0]|模拟量输入 1 定标 x2|Analog input 1 scaling x2|command|10|-20|20|0.1||2
P0760[0]|模拟量输入 1 定标 y2|Analog input 1 scaling y2|command|100|-99999.9|99999.9|0.1|%|2
P0761[0]|模拟量输入 1 死区宽度|Analog input 1 dead zone width|command|0|0|20|0.1||2
P0757[1]|模拟量输入 2 定标 x1|Analog input 2 scaling x1|command|0|-20|20|0.1||2
P0758[1]|模拟量输入 2 定标 y1|Analog input 2 scaling y1|command|0|-99999.9|99999.9|0.1|%|2
P0759[1]|模拟量输入 2 定标 x2|Analog input 2 scaling x2|command|10|-20|20|0.1||2
P0760[1]|模拟量输入 2 定标 y2|Analog input 2 scaling y2|command|100|-99999.9|99999.9|0.1|%|2
P0761[1]|模拟量输入 2 死区宽度|Analog input 2 dead zone width|command|0|0|20|0.1||2
P0771|CI：模拟量输出|CI: Analog output|command|21|0|4294967295|0.1||2
P0810|BI：命令数据组位 0|BI: Command data set bit 0|command|0|0|4294967295|0.1||2
P0840|BI：ON/OFF1|BI: ON/OFF1|command|19|0|4294967295|0.1||3
P1000|频率设定值选择|Frequency setpoint selection|reference|1|0|77|1||1
P1001|固定频率 1|Fixed frequency 1|reference|10|-550|550|0.01|Hz|2
P1002|固定频率 2|Fixed frequency 2|reference|15|-550|550|0.01|Hz|2
P1003|固定频率 3|Fixed frequency 3|reference|25|-550|550|0.01|Hz|2
P1004|固定频率 4|Fixed frequency 4|reference|50|-550|550|0.01|Hz|2
P1016|固定频率模式|Fixed frequency mode|reference|1|1|2|1||2
P1020|BI：固定频率选择位 0|BI: Fixed frequency selection bit 0|reference|722.3|0|4294967295|0.1||2
P1021|BI：固定频率选择位 1|BI: Fixed frequency selection bit 1|reference|722.4|0|4294967295|0.1||2
P1022|BI：固定频率选择位 2|BI: Fixed frequency selection bit 2|reference|722.5|0|4294967295|0.1||2
P1023|BI：固定频率选择位 3|BI: Fixed frequency selection bit 3|reference|722.6|0|4294967295|0.1||2
P1040|MOP 设定值|MOP setpoint|reference|5|-550|550|0.01|Hz|2
P1046|MOP 阶跃增量|MOP step increment|reference|0.1|0.1|10|0.1|Hz|3
P1047|RFG 的 MOP 斜坡上升时间|MOP ramp-up time of RFG|reference|10|0|1000|0.01|s|2
P1048|RFG 的 MOP 斜坡下降时间|MOP ramp-down time of RFG|reference|10|0|1000|0.01|s|2
P1055|BI：正向点动使能|BI: Jog right enable|reference|19.8|0|4294967295|0.1||3
P1056|BI：反向点动使能|BI: Jog left enable|reference|0|0|4294967295|0.1||3
P1057|点动使能|Jog enable|reference|1|0|1|1||3
P1058|正向点动频率|Jog right frequency|reference|5|0|550|0.01|Hz|2
P1059|反向点动频率|Jog left frequency|reference|5|0|550|0.01|Hz|2
P1060|点动斜坡上升时间|Jog ramp-up time|reference|10|0|650|0.01|s|2
P1061|点动斜坡下降时间|Jog ramp-down time|reference|10|0|650|0.01|s|2
P1074|BI：禁止附加设定值|BI: Inhibit additional setpoint|reference|0|0|4294967295|0.1||3
P1080|最小频率|Minimum frequency|ramp|0|0|550|0.01|Hz|1
P1082|最大频率|Maximum frequency|ramp|50|0|550|0.01|Hz|1|stop-only
P1113|BI：反转|BI: Reverse|command|19.11|0|4294967295|0.01||3
P1120|斜坡上升时间|Ramp-up time|ramp|10|0|650|0.01|s|1
P1121|斜坡下降时间|Ramp-down time|ramp|10|0|650|0.01|s|1
P2000|基准频率|Reference frequency|reference|50|1|550|0.01|Hz|2
P1300|控制方式|Control mode|control|0|0|19|1||2
P1900|选择电机数据识别|Select motor data identification|control|0|0|2|1||2|stop-only
P3900|快速调试结束|End of quick commissioning|setup|0|0|3|1||1|stop-only
P2200|BI：使能 PID 控制器|BI: Enable PID controller|pid|0|0|4294967295|1||2
P2201|固定 PID 设定值 1|Fixed PID setpoint 1|pid|10|-200|200|0.01|%|2
P2202|固定 PID 设定值 2|Fixed PID setpoint 2|pid|20|-200|200|0.01|%|2
P2203|固定 PID 设定值 3|Fixed PID setpoint 3|pid|50|-200|200|0.01|%|2
P2216|固定 PID 设定值模式|Fixed PID setpoint mode|pid|1|1|2|1||2
P2220|BI：固定 PID 设定值选择位 0|BI: Fixed PID setpoint selection bit 0|pid|722.3|0|4294967295|0.1||2
P2221|BI：固定 PID 设定值选择位 1|BI: Fixed PID setpoint selection bit 1|pid|722.4|0|4294967295|0.1||2
P2222|BI：固定 PID 设定值选择位 2|BI: Fixed PID setpoint selection bit 2|pid|722.5|0|4294967295|0.1||2
P2253|CI：PID 设定值|CI: PID setpoint|pid|0|0|4294967295|0.1||2
P2264|CI：PID 反馈|CI: PID feedback|pid|0|0|4294967295|0.1||2
P2267|PID 反馈的最大值|Maximum PID feedback value|pid|100|-200|200|0.01|%|3
P2268|PID 反馈的最小值|Minimum PID feedback value|pid|0|-200|200|0.01|%|3
`

/**
 * An empty field has to stay undefined, since Number('') is 0 and would give Cn a minimum and
 * maximum of 0. A written 0 is kept, because the text '0' is not empty.
 */
const number = (text: string | undefined) => (text ? Number(text) : undefined)

/**
 * The line of P0305 gives the default 1.86, limits 0.01 and 10000, step 0.01, unit A, access level
 * 1 and stopOnly true. Nothing is checked: a misspelt number becomes NaN.
 */
function read(line: string): Parameter {
  // Fields count by position, so an empty one in the middle keeps its bar: P0003 has no unit and
  // therefore two bars before its access level. Only the rule at the end can be left off; it is
  // then undefined, and both flags below become false.
  const [code = '', name = '', nameEn, group, value = '', min, max, step, unit, level, rule] = line.split('|')
  // Only Cn keeps its default as text, as Number('Cn001') would be NaN. Its empty step reaches
  // decimalsOf as 0, while the step itself stays undefined. The group is merely cast, so a
  // misspelt one passes unnoticed. A line has one rule at most, so a parameter is never both
  // readOnly and stopOnly; any other wording of the rule sets neither.
  return {
    code,
    name,
    nameEn,
    group: group as Parameter['group'],
    defaultValue: code === 'Cn' ? value : Number(value),
    min: number(min),
    max: number(max),
    step: number(step),
    decimals: decimalsOf(Number(step)),
    unit: unit || undefined,
    options: optionsOf(code),
    accessLevel: Number(level),
    readOnly: rule === 'read-only',
    stopOnly: rule === 'stop-only',
  }
}

/**
 * Trimming drops the line breaks at both ends, which would otherwise become parameters without a
 * code. The order is that of the table, which is neither strictly by number nor by group: P2000
 * stands before P1300, and P3900 belongs to setup but comes among the last. To get a group, filter
 * by its key instead of taking a stretch of the array. Reading at load time needs the option lists
 * to be ready, so options.ts must not import from here.
 */
export const PARAMETERS: readonly Parameter[] = TABLE.trim().split('\n').map(read)
