/*
 * Holds the named choices of the parameters as compact text and offers them by parameter code. The
 * lists are read once, when the module loads, and optionsOf then looks in the result. The
 * parameter table asks for them while it builds its rows, and from there they reach the
 * explanations and the editing on the keypad. Parameters that are plain numbers have no list here.
 */
import { type OptionList, readOptionLists } from '#drives/option-lists.ts'

/**
 * Each list gives one or more codes parted by spaces, the choices in Chinese and, for some, the
 * same choices in English. A semicolon parts the choices, and the first number of a choice is its
 * value: in "1 1.5 次方曲线" the value is 1 and 1.5 belongs to the label. Gaps are meant, as in 00-10,
 * which has 0 and 2 but no 1. The order is that of editing on the keypad. Where there are two
 * languages, both texts have to carry the same values, and all values lie within the limits in the
 * parameter table.
 */
const LISTS: readonly OptionList[] = [
  [
    '00-03',
    '0 F：频率指令; 1 H：输出频率; 2 U：使用者定义; 3 A：输出电流',
    '0 F: frequency command; 1 H: output frequency; 2 U: user-defined; 3 A: output current',
  ],
  [
    '00-04',
    '0 输出电流 A; 1 计数值 c; 2 实际输出频率 H.; 3 DC bus 电压 v; 4 输出电压 E; 5 功因角度 n; 6 输出功率 P; 7 电机速度 r; 8 输出转矩 t; 10 PID 回授值 b; 11 AVI 输入 1.; 12 ACI 输入 2.; 14 IGBT 温度 i.; 16 数字输入状态 i; 17 数字输出状态 o; 18 多段速段速 S; 19 数字输入 CPU 脚位状态 d; 20 数字输出 CPU 脚位状态 0.; 22 脉波输入频率 S.; 25 过载计数 o.; 26 GFF 对地短路电流 G.; 27 DC bus 涟波 r.; 28 PLC D1043 值 C; 30 用户定义输出 U; 31 00-05 用户增益显示 K; 35 控制模式显示; 36 当前载波频率 J.; 38 变频器状态 6.; 39 估算输出正负转矩 C.; 40 转矩命令 L.; 41 kWh 显示 J; 42 PID 目标值 h.; 43 PID 补偿 o.; 44 PID 输出频率 b.; 46 辅助频率值 U.; 47 主要频率值 A.; 48 主辅频率运算值 L.; 51 PMSVC 转矩补偿量; 54 PMFOC Ke 估测值; 58 00-05 用户增益显示 K（无小数）; 62 I2t o.; 63 错误码 E.; 64 警告码 n.; 65 累计电机运行时间 r.',
    '0 Output current; 1 Counter value; 2 Actual output frequency; 3 DC bus voltage; 4 Output voltage; 5 Power factor angle; 6 Output power; 7 Motor speed; 8 Output torque; 10 PID feedback; 11 AVI input; 12 ACI input; 14 IGBT temperature; 16 Digital input status; 17 Digital output status; 18 Multi-speed step; 19 DI CPU pin status; 20 DO CPU pin status; 22 Pulse input frequency; 25 Overload count; 26 GFF current; 27 DC bus ripple; 28 PLC D1043 value; 30 User-defined output; 31 00-05 user gain display; 35 Control mode display; 36 Current carrier frequency; 38 Drive status; 39 Estimated signed torque; 40 Torque command; 41 kWh display; 42 PID setpoint; 43 PID compensation; 44 PID output frequency; 46 Auxiliary frequency value; 47 Main frequency value; 48 Main/aux frequency value; 51 PMSVC torque compensation; 54 PMFOC Ke estimate; 58 00-05 user gain display without decimals; 62 I2t; 63 Fault code; 64 Warning code; 65 Accumulated motor running time',
  ],
  ['00-10', '0 速度模式; 2 转矩模式', '0 Speed mode; 2 Torque mode'],
  [
    '00-11',
    '0 IMVF 感应电机 V/F 控制; 1 IMVFPG 感应电机 V/F + MI7 单相脉波输入; 2 IM/PM SVC 空间向量控制; 5 IMFOC Sensorless; 6 PMFOC Sensorless',
    '0 IM V/F; 1 IM V/F + MI7 pulse; 2 IM/PM SVC; 5 IMFOC sensorless; 6 PMFOC sensorless',
  ],
  ['00-16', '0 一般负载; 1 重载'],
  [
    '00-20 00-30',
    '0 由数字操作器输入; 1 由通讯 RS-485 输入; 2 由外部模拟输入; 3 由外部 UP/DOWN 端子; 4 脉波输入不带转向命令; 6 CANopen 通讯卡; 7 数字操作器上调整钮; 8 通讯卡，不含 CANopen; 9 PID 控制器',
    '0 Digital keypad; 1 RS-485; 2 External analog input; 3 External UP/DOWN terminals; 4 Pulse input without direction; 6 CANopen card; 7 Keypad potentiometer; 8 Communication card; 9 PID controller',
  ],
  [
    '00-21 00-31',
    '0 数字操作器操作; 1 外部端子操作; 2 通讯 RS-485; 3 CANopen 通讯卡; 5 通讯卡，不含 CANopen',
    '0 Digital keypad; 1 External terminals; 2 RS-485; 3 CANopen card; 5 Communication card',
  ],
  ['00-22', '0 以减速煞车方式停止; 1 以自由运转方式停止', '0 Ramp to stop; 1 Coast to stop'],
  ['00-23', '0 可正反转; 1 禁止反转; 2 禁止正转', '0 Forward/reverse allowed; 1 Reverse disabled; 2 Forward disabled'],
  ['00-32', '0 STOP 键无效; 1 STOP 键有效'],
  ['01-43', '0 依照 01-00~01-08 设定; 1 1.5 次方曲线; 2 2 次方曲线'],
  ['01-45', '0 单位 0.01 秒; 1 单位 0.1 秒'],
  [
    '02-00',
    '0 无功能; 1 二线式模式1：MI1正转/停止，MI2反转/停止; 2 二线式模式2：MI1运转/停止，MI2反转/正转; 3 三线式：MI1运转，MI2反转/正转，MI3停止; 4 二线式模式1，快速启动; 5 二线式模式2，快速启动; 6 三线式，快速启动',
    '0 No function; 1 2-wire mode 1; 2 2-wire mode 2; 3 3-wire; 4 2-wire mode 1 quick start; 5 2-wire mode 2 quick start; 6 3-wire quick start',
  ],
  [
    '02-01 02-02 02-03 02-04 02-05 02-06 02-07',
    '0 无功能; 1 多段速指令1; 2 多段速指令2; 3 多段速指令3; 4 多段速指令4; 5 异常复归指令 Reset; 6 JOG 指令; 8 第一、二加减速时间切换; 9 第三、四加减速时间切换; 10 EF 输入; 15 转速命令来自 AVI; 16 转速命令来自 ACI; 19 递增指令; 20 递减指令; 21 PID 功能取消; 28 紧急停止 EF1; 40 强制自由运转停止; 49 变频器致能; 71 PID 功能禁止，PID 输出强制为 0',
    '0 No function; 1 Multi-step speed 1; 2 Multi-step speed 2; 3 Multi-step speed 3; 4 Multi-step speed 4; 5 Fault reset; 6 JOG; 8 Accel/decel time 1/2 switch; 9 Accel/decel time 3/4 switch; 10 External fault; 15 Frequency command from AVI; 16 Frequency command from ACI; 19 UP command; 20 DOWN command; 21 PID disable; 28 Emergency stop EF1; 40 Forced coast stop; 49 Drive enable; 71 PID disable, output zero',
  ],
  ['02-09', '0 依加减速时间; 1 定速; 2 脉波信号; 3 曲线; 4 步阶'],
  [
    '02-13 02-16 02-17 02-39',
    '0 无功能; 1 运转中指示; 2 运转速度到达; 5 零速（频率命令）; 9 变频器准备完成; 11 故障指示; 15 PID 回授异常; 20 警告输出; 25 正转命令; 26 反转命令; 75 正转运行状态; 76 反转运行状态',
    '0 No function; 1 Running; 2 Speed reached; 5 Zero speed command; 9 Drive ready; 11 Fault indication; 15 PID feedback abnormal; 20 Warning output; 25 Forward command; 26 Reverse command; 75 Forward running; 76 Reverse running',
  ],
  [
    '03-00 03-01',
    '0 无功能; 1 频率命令; 2 转矩命令; 4 PID 目标值; 5 PID 回授讯号; 12 辅助频率输入; 13 PID 补偿量',
    '0 No function; 1 Frequency command; 2 Torque command; 4 PID setpoint; 5 PID feedback; 12 Auxiliary frequency input; 13 PID compensation',
  ],
  ['03-07 03-08', '0 无偏压; 1 低于偏压＝偏压; 2 高于偏压＝偏压; 3 以偏压为中心取绝对值; 4 以偏压为中心'],
  ['03-10', '0 不允许负频率输入; 1 允许负频率输入，正频率正转，负频率反转'],
  ['03-18', '0 不可相加 AVI/ACI; 1 可相加（不含模拟扩充卡）'],
  ['03-19', '0 无断线选择; 1 以断线前的频率命令持续运转; 2 减速到 0Hz; 3 立即停车并显示 ACE'],
  [
    '03-20',
    '0 输出频率 Hz; 1 频率命令 Hz; 2 电机转速 Hz; 3 输出电流 rms; 4 输出电压; 5 DC bus 电压; 6 功率因数; 7 功率; 8 输出转矩; 9 AVI; 10 ACI; 12 Iq 电流命令; 13 Iq 回授值; 14 Id 电流命令; 15 Id 回授值; 16 Uq 轴电压命令; 17 Ud 轴电压命令; 18 转矩命令; 19 PG2 频率命令; 20 CANopen 模拟输出; 21 RS-485 模拟输出; 22 通讯卡模拟输出; 23 固定电压输出',
    '0 Output frequency; 1 Frequency command; 2 Motor speed; 3 Output current; 4 Output voltage; 5 DC bus voltage; 6 Power factor; 7 Power; 8 Output torque; 9 AVI; 10 ACI; 12 Iq current command; 13 Iq feedback; 14 Id current command; 15 Id feedback; 16 Uq voltage command; 17 Ud voltage command; 18 Torque command; 19 PG2 frequency command; 20 CANopen analog output; 21 RS-485 analog output; 22 Communication card analog output; 23 Fixed voltage output',
  ],
  ['03-28', '0 0~10V; 3 -10~10V', '0 0-10V; 3 -10-10V'],
  ['03-29', '0 4~20mA; 1 0~10V; 2 0~20mA', '0 4-20mA; 1 0-10V; 2 0-20mA'],
  ['03-31', '0 0~10V 输出; 1 0~20mA 输出; 2 4~20mA 输出', '0 0-10V output; 1 0-20mA output; 2 4-20mA output'],
  ['03-39', '0 无功能; 1 频率命令'],
  [
    '05-00',
    '0 无功能; 1 感应电机动态测试; 2 感应电机静态测试; 5 永磁同步电机旋转自适应; 11 永磁同步电机方波自适应; 12 FOC Sensorless 惯量估测; 13 永磁同步电机参数高频堵转测试; 15 MSI 电机 FOC 无感测惯量动态估测自适应',
  ],
  ['05-33', '0 感应电机; 1 SPM; 2 IPM'],
  ['06-02', '0 使用传统过电压失速防止; 1 使用智能型过电压失速防止'],
  [
    '06-05',
    '0 依照目前之加减速时间; 1 依照第一加减速时间; 2 依照第二加减速时间; 3 依照第三加减速时间; 4 依照第四加减速时间; 5 依照自动加减速',
  ],
  [
    '06-06',
    '0 不动作; 1 定速运转中过转矩侦测，继续运转; 2 定速运转中过转矩侦测，停止运转; 3 运转中过转矩侦测，继续运转; 4 运转中过转矩侦测，停止运转',
  ],
  ['06-13', '0 特殊型电机（独立散热）; 1 标准型电机（同轴散热）; 2 无电子热电驿保护功能'],
  [
    '08-00',
    '0 无功能; 1 负回授：由模拟输入; 4 正回授：由模拟输入; 7 负回授：通讯给定; 8 正回授：通讯给定',
    '0 Disabled; 1 Negative feedback from analog input; 4 Positive feedback from analog input; 7 Negative feedback from communication; 8 Positive feedback from communication',
  ],
  ['08-09', '0 警告且继续运转; 1 错误且减速停车; 2 错误且自由停车; 3 警告且以断线前频率运转'],
  ['08-16', '0 参数设定; 1 模拟输入'],
  ['08-18', '0 参考 PID 输出命令; 1 参考 PID 回授讯号'],
  ['08-20', '0 串联; 1 并联'],
  ['08-29', '0 PID 输出 100% 对应最大输出频率 01-00; 1 PID 输出 100% 对应辅助频率输入值'],
  [
    '08-65',
    '0 由频率命令; 1 由参数 08-66; 2 由通讯 RS-485 输入; 3 由外部模拟输入; 4 由 CANopen 输入; 6 由通讯卡输入; 7 由数字操作器上调整钮',
    '0 Frequency command; 1 Parameter 08-66; 2 RS-485; 3 External analog input; 4 CANopen; 6 Communication card; 7 Keypad potentiometer',
  ],
]

/**
 * Lookups go by a single code while a list may name several, so that 00-20 and 00-30 share one
 * text but are both found. Has to stand after LISTS and before the first call of optionsOf. The
 * values are also used as bare numbers elsewhere: inputs.ts tests 10 for an external fault and
 * outputs.ts tests 11 for the fault signal, so renumbering a choice here alone would part its
 * label from its effect.
 */
const OPTIONS = readOptionLists(LISTS)

/**
 * Gives undefined for a code without a list, such as 01-12. That is how the rest of the program
 * tells a number from a choice: the explanation then writes the value with its unit, where a
 * choice appears as its number, an equals sign and the label. A misspelt code in a list raises no
 * error here; its parameter is merely treated as a number.
 */
export const optionsOf = (code: string) => OPTIONS.get(code)
