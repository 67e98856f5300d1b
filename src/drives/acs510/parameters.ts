/*
 * Builds the drive's parameter list from text tables with one row a line. Each line is split into
 * its fields, empty ones become undefined, and the named choices from options.ts are attached by
 * code. The table of the process controller is written once and read twice, with 40 and then 41
 * put before its two-digit codes. The rows are joined in a fixed order, which is part of the
 * result, and the rows of group 34 that shape the display go to acs510Parameters as a second list.
 * All of this happens once, when the module loads.
 */
import { acs510Parameters, type DriveParameter } from '#drives/panel-tables.ts'
import { optionsOf } from './options.ts'

/**
 * One parameter a line: code, name, English name, unit, default, minimum, maximum, step, then what restricts it:
 * "read-only", "stop-only", or with "@" the parameter that chooses the signal whose unit it takes.
 */
const BEFORE_PID = `
0101|转速和方向|SPEED & DIR|rpm|0||||read-only
0102|转速|SPEED|rpm|0||||read-only
0103|输出频率|OUTPUT FREQ|Hz|0||||read-only
0104|电流|CURRENT|A|0||||read-only
0105|转矩|TORQUE|%|0||||read-only
0106|功率|POWER|kW|0||||read-only
0107|直流母线电压|DC BUS VOLTAGE|V|0||||read-only
0109|输出电压|OUTPUT VOLTAGE|V|0||||read-only
0118|DI1-3 状态|DI 1-3 STATUS||0||||read-only
0119|DI4-6 状态|DI 4-6 STATUS||0||||read-only
0120|AI1|AI1|%|0||||read-only
0121|AI2|AI2|%|0||||read-only
0128|PID1 给定值|PID 1 SETPNT|%|0||||read-only
0130|PID1 反馈值|PID 1 FBK|%|0||||read-only
0132|PID1 输出|PID 1 OUTPUT|%|0||||read-only
0145|电机温度|MOTOR TEMP|°C|25||||read-only
0401|最后故障|LAST FAULT||0||||read-only
0402|故障时间-天|FAULT TIME 1|d|0||||read-only
0403|故障时间-秒|FAULT TIME 2|s|0||||read-only
0404|故障时转速|SPEED AT FLT|rpm|0||||read-only
0405|故障时频率|FREQ AT FLT|Hz|0||||read-only
0406|故障时电压|VOLTAGE AT FLT|V|0||||read-only
0407|故障时电流|CURRENT AT FLT|A|0||||read-only
0412|早期故障1|PREVIOUS FAULT 1||0||||read-only
0413|早期故障2|PREVIOUS FAULT 2||0||||read-only
9901|语言|LANGUAGE||1||||stop-only
9902|应用宏|APPLIC MACRO||1||||stop-only
9905|电机额定电压|MOTOR NOM VOLT|V|400|200|600|1|stop-only
9906|电机额定电流|MOTOR NOM CURR|A|9.4|1.9|18.8|0.1|stop-only
9907|电机额定频率|MOTOR NOM FREQ|Hz|50|10|500|0.1|stop-only
9908|电机额定转速|MOTOR NOM SPEED|rpm|1440|50|30000|1|stop-only
9909|电机额定功率|MOTOR NOM POWER|kW|4|0.8|12|0.1|stop-only
1001|外部1命令|EXT1 COMMANDS||2||||stop-only
1002|EXT2 COMMANDS|EXT2 COMMANDS||0||||stop-only
1003|转向|DIRECTION||3||||stop-only
1101|KEYPAD REF SEL|KEYPAD REF SEL||1
1102|EXT1/EXT2 SEL|EXT1/EXT2 SEL||0||||stop-only
1103|给定1选择|REF1 SELECT||1||||stop-only
1104|给定值1下限|REF1 MIN|Hz|0|0|500|0.1
1105|给定值1上限|REF1 MAX|Hz|50|0|500|0.1
1106|REF2 SELECT|REF2 SELECT||2||||stop-only
1107|REF2 MIN|REF2 MIN|%|0|0|100|0.1
1108|REF2 MAX|REF2 MAX|%|100|0|100|0.1
1201|恒速选择|CONST SPEED SEL||9|-14|14|1
1202|恒速1|CONST SPEED 1|Hz|5|0|500|0.1
1203|恒速2|CONST SPEED 2|Hz|10|0|500|0.1
1204|恒速3|CONST SPEED 3|Hz|15|0|500|0.1
1205|恒速4|CONST SPEED 4|Hz|20|0|500|0.1
1206|恒速5|CONST SPEED 5|Hz|25|0|500|0.1
1207|恒速6|CONST SPEED 6|Hz|40|0|500|0.1
1208|恒速7（故障速度）|CONST SPEED 7|Hz|50|0|500|0.1
1301|AI1 下限|MINIMUM AI1|%|0|0|100|0.1
1302|AI1 上限|MAXIMUM AI1|%|100|0|100|0.1
1303|AI1 滤波时间|FILTER AI1|s|0.1|0|10|0.1
1304|AI2 下限|MINIMUM AI2|%|0|0|100|0.1
1305|AI2 上限|MAXIMUM AI2|%|100|0|100|0.1
1306|AI2 滤波时间|FILTER AI2|s|0.1|0|10|0.1
1401|继电器输出1|RELAY OUTPUT 1||1
1402|继电器输出2|RELAY OUTPUT 2||2
1403|继电器输出3|RELAY OUTPUT 3||3
1404|RO1 通延时|RO 1 ON DELAY|s|0|0|3600|0.1
1405|RO1 断延时|RO 1 OFF DELAY|s|0|0|3600|0.1
1406|RO2 通延时|RO 2 ON DELAY|s|0|0|3600|0.1
1407|RO2 断延时|RO 2 OFF DELAY|s|0|0|3600|0.1
1408|RO3 通延时|RO 3 ON DELAY|s|0|0|3600|0.1
1409|RO3 断延时|RO 3 OFF DELAY|s|0|0|3600|0.1
1501|AO1 赋值|AO1 CONTENT SEL||103|99|159|1
1502|AO1 赋值下限|AO1 CONTENT MIN||0|0|500|0.1
1503|AO1 赋值上限|AO1 CONTENT MAX||50|0|500|0.1
1504|AO1 下限|MINIMUM AO1|mA|0|0|20|0.1
1505|AO1 上限|MAXIMUM AO1|mA|20|0|20|0.1
1506|AO1 滤波时间|FILTER AO1|s|0.1|0|10|0.1
1507|AO2 赋值|AO2 CONTENT SEL||104|99|159|1
1508|AO2 赋值下限|AO2 CONTENT MIN||0|0|18.8|0.1
1509|AO2 赋值上限|AO2 CONTENT MAX||9.4|0|18.8|0.1
1510|AO2 下限|MINIMUM AO2|mA|0|0|20|0.1
1511|AO2 上限|MAXIMUM AO2|mA|20|0|20|0.1
1512|AO2 滤波时间|FILTER AO2|s|0.1|0|10|0.1
1601|运行允许|RUN ENABLE||0
1602|参数锁定|PARAMETER LOCK||1
1603|解锁密码|PASS CODE||0|0|65535|1
1604|故障复位选择|FAULT RESET SEL||0
1606|本地锁定|LOCAL LOCK||0
1607|参数存储|PARAM SAVE||0
2007|最小频率|MINIMUM FREQ|Hz|0|-500|500|0.1
2008|最大频率|MAXIMUM FREQ|Hz|50|0|500|0.1
2003|最大电流|MAX CURRENT|A|10.3|0|10.3|0.1|stop-only
2005|过压控制|OVERVOLT CTRL||1
2006|欠压控制|UNDERVOLT CTRL||1
2101|启动功能|START FUNCTION||8||||stop-only
2102|停车功能|STOP FUNCTION||1
2103|直流磁化时间|DC MAGN TIME|s|0.3|0|10|0.01
2108|禁止启动|START INHIBIT||0
2109|急停选择|EM STOP SEL||0
2113|启动延时|START DELAY|s|0|0|60|0.01
2201|加减速曲线选择|ACC/DEC 1/2 SEL||5|-6|7|1
2202|加速时间1|ACCELER TIME 1|s|30|0|1800|0.1
2203|减速时间1|DECELER TIME 1|s|30|0|1800|0.1
2204|速度曲线形状1|RAMP SHAPE 1|s|0|0|1000|0.1
2205|加速时间2|ACCELER TIME 2|s|60|0|1800|0.1
2206|减速时间2|DECELER TIME 2|s|60|0|1800|0.1
2207|速度曲线形状2|RAMP SHAPE 2|s|0|0|1000|0.1
2208|急停减速时间|EM DEC TIME|s|30|0|1800|0.1
2501|危险频率选择|CRIT SPEED SEL||0
2502|危险频率1低限|CRIT SPEED 1 LO|Hz|0|0|500|0.1
2503|危险频率1高限|CRIT SPEED 1 HI|Hz|0|0|500|0.1
2504|危险频率2低限|CRIT SPEED 2 LO|Hz|0|0|500|0.1
2505|危险频率2高限|CRIT SPEED 2 HI|Hz|0|0|500|0.1
2506|危险频率3低限|CRIT SPEED 3 LO|Hz|0|0|500|0.1
2507|危险频率3高限|CRIT SPEED 3 HI|Hz|0|0|500|0.1
3001|AI 低限功能|AI<MIN FUNCTION||0
3003|外部故障1|EXTERNAL FAULT 1||0
3004|外部故障2|EXTERNAL FAULT 2||0
3005|电机温度保护|MOT THERM PROT||1
3006|电机温升时间|MOT THERM TIME|s|500|256|9999|1
3007|电机负载曲线|MOT LOAD CURVE|%|100|50|150|1
3008|零速负载|ZERO SPEED LOAD|%|70|25|150|1
3009|负载折点频率|BREAK POINT FREQ|Hz|35|1|250|1
3010|堵转功能|STALL FUNCTION||0
3011|堵转频率|STALL FREQUENCY|Hz|20|0.5|50|0.1
3012|堵转时间|STALL TIME|s|20|10|400|1
3021|AI1 故障极限|AI1 FAULT LIMIT|%|0|0|100|0.1
3022|AI2 故障极限|AI2 FAULT LIMIT|%|0|0|100|0.1
3023|接线故障|WIRING FAULT||1
3024|控制板温度故障|CB TEMP FAULT||1
3101|复位次数|NR OF TRIALS||5|0|5|1
3102|复位时间|TRIAL TIME|s|30|1|600|0.1
3103|延时时间|DELAY TIME|s|6|0|120|0.1
3104|过流自动复位|AR OVERCURRENT||1
3105|过压自动复位|AR OVERVOLTAGE||1
3106|欠压自动复位|AR UNDERVOLTAGE||1
3107|AI 故障自动复位|AR AI<MIN||1
3108|外部故障自动复位|AR EXTERNAL FLT||1
3201|监控器1参数|SUPERV 1 PARAM||103|100|159|1
3202|监控器1低限|SUPERV 1 LIM LO||0||||@3201
3203|监控器1高限|SUPERV 1 LIM HI||0||||@3201
3204|监控器2参数|SUPERV 2 PARAM||104|100|159|1
3205|监控器2低限|SUPERV 2 LIM LO||0||||@3204
3206|监控器2高限|SUPERV 2 LIM HI||0||||@3204
3207|监控器3参数|SUPERV 3 PARAM||105|100|159|1
3208|监控器3低限|SUPERV 3 LIM LO||0||||@3207
3209|监控器3高限|SUPERV 3 LIM HI||0||||@3207
3401|信号1参数|SIGNAL 1 PARAM||103|100|159|1
3408|信号2参数|SIGNAL 2 PARAM||104|100|159|1
3415|信号3参数|SIGNAL 3 PARAM||105|100|159|1
3501|传感器类型|SENSOR TYPE||0
3502|输入选择|INPUT SELECTION||1
3503|报警极限|ALARM LIMIT||110|-10|5000|1
3504|故障极限|FAULT LIMIT||130|-10|5000|1
3701|用户负载曲线模式|USER LOAD C MODE||0
3702|用户负载曲线功能|USER LOAD C FUNC||1
3703|用户负载曲线时间|USER LOAD C TIME|s|20|10|400|1
3704|负载频率1|LOAD FREQ 1|Hz|5|0|500|1
3705|欠载转矩1|LOAD TORQ LOW 1|%|10|0|600|1
3706|过载转矩1|LOAD TORQ HIGH 1|%|300|0|600|1
3707|负载频率2|LOAD FREQ 2|Hz|25|0|500|1
3708|欠载转矩2|LOAD TORQ LOW 2|%|15|0|600|1
3709|过载转矩2|LOAD TORQ HIGH 2|%|300|0|600|1
3710|负载频率3|LOAD FREQ 3|Hz|43|0|500|1
3711|欠载转矩3|LOAD TORQ LOW 3|%|25|0|600|1
3712|过载转矩3|LOAD TORQ HIGH 3|%|300|0|600|1
3713|负载频率4|LOAD FREQ 4|Hz|50|0|500|1
3714|欠载转矩4|LOAD TORQ LOW 4|%|30|0|600|1
3715|过载转矩4|LOAD TORQ HIGH 4|%|300|0|600|1
3716|负载频率5|LOAD FREQ 5|Hz|500|0|500|1
3717|欠载转矩5|LOAD TORQ LOW 5|%|30|0|600|1
3718|过载转矩5|LOAD TORQ HIGH 5|%|300|0|600|1
`

/** Both sets of the process controller, by their place in the set. */
const PID_SET = `
01|增益|GAIN||2.5|0.1|100|0.1
02|积分时间|INTEGRATION TIME|s|3|0|3600|0.1
03|微分时间|DERIVATION TIME|s|0|0|10|0.1
04|微分滤波|PID DERIV FILTER|s|1|0|10|0.1
05|偏差值取反|ERROR VALUE INV||0|0|1|1
06|单位|UNITS||4|0|127|1
07|显示格式|UNIT SCALE||1|0|4|1
08|0% 值|0% VALUE|%|0|-1000|1000|0.1
09|100% 值|100% VALUE|%|100|-1000|1000|0.1
10|给定值选择|SET POINT SEL||1|0|20|1|stop-only
11|内部给定值|INTERNAL SETPNT|%|40|-500|500|0.1
12|给定最小值|SETPOINT MIN|%|0|-500|500|0.1
13|给定最大值|SETPOINT MAX|%|100|-500|500|0.1
14|反馈值选择|FBK SEL||1|1|13|1
15|反馈乘法因子|FBK MULTIPLIER||0|-32.768|32.767|0.001
16|实际值1输入|ACT1 INPUT||2|1|7|1|stop-only
17|实际值2输入|ACT2 INPUT||2|1|7|1|stop-only
18|实际值1下限|ACT1 MINIMUM|%|0|-1000|1000|1
19|实际值1上限|ACT1 MAXIMUM|%|100|-1000|1000|1
20|实际值2下限|ACT2 MINIMUM|%|0|-1000|1000|1
21|实际值2上限|ACT2 MAXIMUM|%|100|-1000|1000|1
22|睡眠选择|SLEEP SELECTION||0|-6|7|1
23|睡眠频率|PID SLEEP LEVEL|Hz|0|0|500|0.1
24|睡眠延时|PID SLEEP DELAY|s|60|0|3600|0.1
25|唤醒偏差|WAKE-UP DEV|%|0|||1
26|唤醒延时|WAKE-UP DELAY|s|0.5|0|60|0.01
`
/**
 * Kept out of PID_SET because there is one such choice for both sets: inside the table it would be
 * read twice and give a 4127 as well. It holds the full code, so it is read without a prefix, and
 * it stands between the sets to follow 4026 and precede 4101.
 */
const PID_CHOICE = '4027|PID1 参数选择|PID 1 PARAM SET||0|-6|14|1'

/**
 * Holds full codes, as BEFORE_PID does, and is a table of its own only because the rows of both
 * sets must come before it. The rule is always the ninth field, so a row without limits still
 * needs its empty fields: 8123 has nothing between its default 0 and "stop-only" but the bars, and
 * its allowed values come from the list in options.ts. With one bar fewer the rule would be read
 * as the step.
 */
const AFTER_PID = `
8103|流量补偿1|REFERENCE STEP 1|%|0|0|100|0.1
8104|流量补偿2|REFERENCE STEP 2|%|0|0|100|0.1
8105|流量补偿3|REFERENCE STEP 3|%|0|0|100|0.1
8109|起动频率1|START FREQ 1|Hz|50|0|500|0.1
8110|起动频率2|START FREQ 2|Hz|50|0|500|0.1
8111|起动频率3|START FREQ 3|Hz|50|0|500|0.1
8112|停止频率1|LOW FREQ 1|Hz|25|0|500|0.1
8113|停止频率2|LOW FREQ 2|Hz|25|0|500|0.1
8114|停止频率3|LOW FREQ 3|Hz|25|0|500|0.1
8115|辅机起动延时|AUX MOT START D|s|5|0|3600|0.1
8116|辅机停止延时|AUX MOT STOP D.|s|20|0|3600|0.1
8117|辅机数量|NR OF AUX MOT||1|0|6|1|stop-only
8118|自动切换间隔|AUTOCHNG INTERV|h|0|-0.1|336|0.1|stop-only
8119|自动切换范围|AUTOCHNG LEVEL|%|50|0|100|0.1
8120|内部锁定|INTERLOCKS||4|0|6|1|stop-only
8121|调节器旁路|REG BYPASS CTRL||0|0|1|1
8122|PFC 起动延时|PFC START DELAY|s|0.5|0|10|0.01
8123|PFC 允许|PFC ENABLE||0||||stop-only
8124|辅机停止时加速|ACC IN AUX STOP|s|0|0|1800|0.1
9802|通讯协议选择|COMM PROT SEL||0||||stop-only
`

/**
 * Signal limits take their unit from the signal that is chosen: 3402 and 3403 follow 3401, whose
 * own row stands in BEFORE_PID, and the other two signals follow 3408 and 3415 in the same way.
 * Output limits such as 3406 have no such link. Neither kind names a minimum or maximum here, only
 * a step of 1, so those two fields stay undefined. The format and unit rows have both a range and
 * a list of choices.
 */
const PANEL_DISPLAY = `
3402|信号1最小值|SIGNAL 1 MIN||0|||1|@3401
3403|信号1最大值|SIGNAL 1 MAX||0|||1|@3401
3404|输出1显示格式|OUTPUT 1 DSP FORM||9|0|9|1
3405|输出1单位|OUTPUT 1 UNIT||0|0|127|1
3406|输出1最小值|OUTPUT 1 MIN||0|||1
3407|输出1最大值|OUTPUT 1 MAX||0|||1
3409|信号2最小值|SIGNAL 2 MIN||0|||1|@3408
3410|信号2最大值|SIGNAL 2 MAX||0|||1|@3408
3411|输出2显示格式|OUTPUT 2 DSP FORM||9|0|9|1
3412|输出2单位|OUTPUT 2 UNIT||0|0|127|1
3413|输出2最小值|OUTPUT 2 MIN||0|||1
3414|输出2最大值|OUTPUT 2 MAX||0|||1
3416|信号3最小值|SIGNAL 3 MIN||0|||1|@3415
3417|信号3最大值|SIGNAL 3 MAX||0|||1|@3415
3418|输出3显示格式|OUTPUT 3 DSP FORM||9|0|9|1
3419|输出3单位|OUTPUT 3 UNIT||0|0|127|1
3420|输出3最小值|OUTPUT 3 MIN||0|||1
3421|输出3最大值|OUTPUT 3 MAX||0|||1
`

/**
 * Keeps "no limit" apart from a limit of 0. Number('') would be 0 and so turn an empty field into
 * a real bound, while the text "0" isn't empty and still gives 0.
 */
const number = (text: string | undefined) => (text ? Number(text) : undefined)

function read(line: string): DriveParameter {
  const [code = '', name = '', nameEn, unit, value, min, max, step, rule] = line.split('|')
  return {
    code,
    group: Number(code.slice(0, 2)),
    name,
    nameEn,
    unit: unit || undefined,
    defaultValue: Number(value),
    min: number(min),
    max: number(max),
    step: number(step),
    options: optionsOf(code),
    readOnly: rule === 'read-only',
    stopOnly: rule === 'stop-only',
    dynamicSource: rule?.startsWith('@') ? rule.slice(1) : undefined,
  }
}

/**
 * Trimming removes the line breaks next to the backquotes; without it each table would gain rows
 * with no name and a default of NaN. A blank line inside a table would do the same, so there
 * mustn't be one. The prefix goes before the whole line and so completes the code in its first
 * field: "10|..." becomes 4010 with '40' and 4110 with '41', and each then finds its own choices.
 * The order of the lines is kept.
 */
const lines = (table: string, prefix = '') =>
  table
    .trim()
    .split('\n')
    .map((line) => read(prefix + line))

/** In the order in which the keypad lists what was changed. */
export const PARAMETERS: readonly DriveParameter[] = acs510Parameters(
  [...lines(BEFORE_PID), ...lines(PID_SET, '40'), read(PID_CHOICE), ...lines(PID_SET, '41'), ...lines(AFTER_PID)],
  lines(PANEL_DISPLAY),
)
