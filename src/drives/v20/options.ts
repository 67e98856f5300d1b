/*
 * Looks up the values a parameter can be set to by name, with a Chinese label and mostly an
 * English one. The lists are kept as text, one option a line with bars between the fields, and are
 * split afresh on each call, so a caller gets an array of its own. The choices of connection macro
 * are the exception: they come from the macro table, so that a macro added there is offered here
 * without a second entry.
 */
import { CONNECTION_MACROS } from './macros.ts'

/**
 * The value is a number in the text lists and a text such as Cn001 only for the connection macros.
 * The English label is missing for those and for lines with two fields, as in P1057.
 */
export interface Option {
  value: number | string
  label: string
  labelEn?: string
}

/**
 * Shared by the four digital inputs. The numbers have gaps, 5 is followed by 9, so a position in
 * the list is not the value.
 */
const DIGITAL_INPUT = `
0|禁止数字量输入|Disable digital input
1|ON/OFF1|ON/OFF1
2|ON 反转/OFF1|ON reverse/OFF1
3|OFF2 自由停车|OFF2 coast down
4|OFF3 快速斜坡下降停车|OFF3 quick ramp-down
5|ON/OFF2 命令|ON/OFF2 command
9|故障确认|Fault acknowledge
10|正向点动|Jog right
11|反向点动|Jog left
12|反转|Reverse
13|MOP 升速|MOP up
14|MOP 降速|MOP down
15|固定频率选择器位 0|Fixed frequency bit 0
16|固定频率选择器位 1|Fixed frequency bit 1
17|固定频率选择器位 2|Fixed frequency bit 2
18|固定频率选择器位 3|Fixed frequency bit 3
22|快速停车命令源 1|Quick stop source 1
23|快速停车命令源 2|Quick stop source 2
24|快速停车超驰|Quick stop override
25|直流制动使能|DC braking enable
27|PID 使能|PID enable
29|外部跳闸|External trip
33|禁止附加频率设定值|Inhibit additional frequency setpoint
99|BICO 参数设置使能|Enable BICO parameterization`

/**
 * Must end without a line break: P0756[0] appends its fifth line to this text, and an empty line
 * in the middle would survive the trimming and be read as a nameless option 0.
 */
const UNIPOLAR_INPUT = `
0|单极性电压输入 0 至 10 V|Unipolar voltage input 0 to 10 V
1|单极性电压输入带监控 0 至 10 V|Unipolar voltage input with monitoring 0 to 10 V
2|单极性电流输入 0 至 20 mA|Unipolar current input 0 to 20 mA
3|单极性电流输入带监控 0 至 20 mA|Unipolar current input with monitoring 0 to 20 mA`

const SELECTION_MODE = `
1|直接选择模式|Direct selection
2|二进制模式|Binary selection`

/** In the order in which the arrow keys go through them. */
const LISTS: Readonly<Record<string, string>> = {
  P0003: `
0|用户自定义参数列表|User-defined list
1|标准|Standard
2|扩展|Extended
3|专家|Expert
4|维修|Service`,
  P0010: `
0|就绪|Ready
1|快速调试|Quick commissioning
2|变频器|Inverter
29|下载|Download
30|出厂设置|Factory setting`,
  P0100: `
0|欧洲[kW]，50 Hz|Europe [kW], 50 Hz
1|北美[hp]，60 Hz|North America [hp], 60 Hz
2|北美[kW]，60 Hz|North America [kW], 60 Hz`,
  P0335: `
0|自冷|Self-cooled
1|强迫冷却|Force-cooled
2|自冷和内置风扇|Self-cooled and internal fan
3|强迫冷却和内置风扇|Force-cooled and internal fan`,
  P0700: `
0|出厂默认设置|Factory default
1|操作面板|BOP
2|端子|Terminals
5|RS485 USS/MODBUS 通讯|RS485 USS/MODBUS`,
  P0701: DIGITAL_INPUT,
  P0702: DIGITAL_INPUT,
  P0703: DIGITAL_INPUT,
  P0704: DIGITAL_INPUT,
  P0727: `
0|标准西门子启停控制|Standard Siemens start/stop control
1|2 线：正向/反向|2-wire forward/reverse
2|3 线：停止 + 正向脉冲 + 反向脉冲|3-wire stop + forward pulse + reverse pulse
3|3 线：ON 脉冲 + OFF1/保持 + 反向|3-wire ON pulse + OFF1/hold + reverse`,
  'P0756[0]': `${UNIPOLAR_INPUT}
4|双极性电压输入 -10 V 至 10 V|Bipolar voltage input -10 V to 10 V`,
  'P0756[1]': UNIPOLAR_INPUT,
  P1000: `
0|无主设定值|No main setpoint
1|MOP 设定值|MOP setpoint
2|模拟量设定值 1|Analog setpoint 1
3|固定频率|Fixed frequency
5|RS485 USS/MODBUS 通讯|RS485 USS/MODBUS
7|模拟量设定值 2|Analog setpoint 2
23|固定频率 + 模拟量设定值 1|Fixed frequency + analog setpoint 1`,
  P1016: SELECTION_MODE,
  P1057: `
0|禁止
1|使能`,
  P1210: `
0|禁止|Disabled
1|上电后跳闸复位，P1211 禁用|Trip reset after power on, P1211 disabled
2|电源掉电后再启动，P1211 禁用|Restart after mains blackout, P1211 disabled
3|电源电压下降或故障后再启动，P1211 使能|Restart after mains dip or fault, P1211 enabled
4|电源电压下降后再启动，P1211 使能|Restart after mains dip, P1211 enabled
5|电源掉电和故障后再启动，P1211 禁用|Restart after blackout and fault, P1211 disabled
6|电源电压下降/掉电或故障后再启动，P1211 使能|Restart after mains dip/blackout or fault, P1211 enabled
7|电源电压下降/掉电或故障后再启动，达到 P1211 跳闸|Restart after mains dip/blackout or fault, trip at P1211
8|F3 后间隔数秒再启动，P1211 禁用|Restart after F3 with delay, P1211 disabled
9|F3 后在尝试时间内再启动，P1211 禁用|Restart after F3 within attempt time, P1211 disabled
10|F3 后在尝试时间内或手动确认后再启动，P1211 禁用|Restart after F3 within attempt time or manual acknowledge, P1211 disabled
11|F3 后无有效 ON 命令时执行上电跳闸复位|Trip reset after F3 when no active ON command`,
  P1300: `
0|线性 V/f 控制|Linear V/f control
1|带 FCC 的 V/f 控制|V/f control with FCC
2|平方 V/f 控制|Quadratic V/f control
3|可编程 V/f 控制|Programmable V/f control
4|线性 V/f 控制，带节能|Linear V/f with ECO
5|纺织应用 V/f 控制|V/f for textile applications
6|带 FCC 的纺织应用 V/f 控制|V/f with FCC for textile applications
7|平方 V/f 控制，带节能|Quadratic V/f with ECO
19|独立电压设定值 V/f 控制|V/f with independent voltage setpoint`,
  P1900: `
0|禁止|Disabled
2|静止时识别所有参数|Identify all parameters at standstill`,
  P2200: `
0|禁止|Disabled
1|使能|Enabled`,
  P2216: SELECTION_MODE,
  P3900: `
0|不快速调试|No quick commissioning
1|结束快速调试并执行工厂复位|End quick commissioning with factory reset
2|结束快速调试|End quick commissioning
3|结束快速调试并开始电机数据计算|End quick commissioning and calculate motor data`,
}

/**
 * The fields count by position, so a label cannot contain a bar. From "0|禁止" come the value 0, the
 * label and an undefined English label.
 */
function read(line: string): Option {
  const [value, label = '', labelEn] = line.split('|')
  return { value: Number(value), label, labelEn }
}

/**
 * Gives undefined for a parameter without a list. The code has to match in full, index included,
 * since P0756[0] and P0756[1] have different lists.
 */
export function optionsOf(code: string): readonly Option[] | undefined {
  if (code === 'Cn') return Array.from(CONNECTION_MACROS, ([value, { name }]) => ({ value, label: name }))
  // Each list starts with a line break, which would become an empty first option if it weren't
  // trimmed.
  return LISTS[code]?.trim().split('\n').map(read)
}
