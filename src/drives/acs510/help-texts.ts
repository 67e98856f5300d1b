/** Each text in Chinese and in English. */
export type Pair = readonly [chinese: string, english: string]
/**
 * A pair holds Chinese at index 0 and English at index 1, the reverse of the order in
 * fault-codes.ts, so the two kinds of text can not share one index rule. Number keys become
 * strings at run time: 9901 and '9901' find the same entry, but '0103' would not find 103. A key
 * without an entry gives undefined, although the type names a Pair.
 */
type Pairs = Readonly<Record<string | number, Pair>>

/**
 * Keyed by the code of a group in GROUPS, and each code there has an entry here; a new group needs
 * both. Take the display order from GROUPS, not from the keys of this table: whole-number keys are
 * enumerated in rising order, so 1 would come before 99 although 99 is written first.
 */
export const GROUP_HELP: Pairs = {
  99: [
    '调试时首先设置的内容：语言、应用宏和电机铭牌数据。',
    'The first stop of a commissioning: language, macro and motor plate.',
  ],
  1: [
    '运行中的实际值，只能查看，用来判断变频器在做什么。',
    'Live values, read-only: they show what the drive is doing.',
  ],
  4: [
    '最近的故障和故障发生时的数据，用来查找原因。',
    'The latest faults and the values at that moment, for finding the cause.',
  ],
  10: [
    '决定由谁启动、停止和换向。用端子时，GND 接 DCOM，+24V 经开关接 DI。',
    'Decides who may start, stop and reverse the drive. For terminals, join GND to DCOM and lead +24V over switches to the DI.',
  ],
  11: ['决定频率给定从哪里来，以及它的范围。', 'Decides where the frequency reference comes from, and its range.'],
  12: ['多段速：用数字输入选择事先设好的频率。', 'The multi-speed table: digital inputs choose preset frequencies.'],
  13: ['模拟输入的上下限和滤波。', 'Limits and filters of the analog inputs.'],
  14: ['三个继电器在什么情况下动作，以及动作延时。', 'When each of the three relays switches, and how long it waits.'],
  15: ['两个模拟输出表示什么信号，以及电流范围。', 'What the two analog outputs show, and their current range.'],
  16: ['运行允许、参数锁和复位方式。', 'Run enable, parameter lock and how faults are reset.'],
  20: ['输出频率等的允许范围。', 'The permitted range of the output frequency and others.'],
  21: ['电机怎样启动和停止。', 'How the motor starts and stops.'],
  22: ['加速和减速需要多长时间。', 'How long the motor takes to speed up and slow down.'],
  25: ['避开会引起机械共振的频率段。', 'Skips the frequencies at which the machine resonates.'],
  30: [
    '信号丢失、外部故障等情况下变频器怎样反应。',
    'How the drive reacts to lost signals, external faults and others.',
  ],
  31: ['哪些故障可以自动复位，以及次数和延时。', 'Which faults reset themselves, how often and after what delay.'],
  32: [
    '监视某个实际值是否越限，结果由继电器输出。',
    'Watches whether a value passes its limits; relays show the result.',
  ],
  34: ['控制盘运行画面上三行显示的内容。', 'What the three lines of the output screen show.'],
  35: [
    '用传感器测量电机温度，过热时报警或停机。',
    'Measures the motor temperature and warns or stops when it is too hot.',
  ],
  37: ['监视负载是否过大或过小，例如皮带断裂。', 'Watches for too much or too little load, such as a broken belt.'],
  40: [
    '闭环控制的第一组参数：给定、反馈和调节器。',
    'First set for closed-loop control: setpoint, feedback and controller.',
  ],
  41: ['闭环控制的第二组参数，由 4027 选择。', 'Second set for closed-loop control, chosen by 4027.'],
  81: ['用继电器投切辅助泵或风机。', 'Switches auxiliary pumps or fans by relays.'],
  98: ['保留入口：本模拟器没有 RS485/Modbus 通讯。', 'Only a reserved entry: RS485/Modbus is not simulated.'],
}

/**
 * The key is the group number followed by two digits for the parameter: 9901 is parameter 01 of
 * group 99, 1001 is parameter 01 of group 10. The order of the entries has no effect on a lookup.
 * The closing words about recording are written out here, because this table is built before
 * NOT_MODELLED and recorded exist; using either here would throw while the module loads. If that
 * wording changes, change it here too. 4001, 4002, 4010 and 4014 are also described by position in
 * PID_HELP, so keep both texts in agreement.
 */
export const PARAMETER_HELP: Pairs = {
  9901: ['选择控制盘的显示语言。', 'Chooses the language of the keypad.'],
  9902: [
    '应用宏是一套接线和控制模板，一次设好命令源、给定源和端子功能；其他参数保持原值，真机会把大多数恢复为默认值。',
    'A macro is a wiring and control template: it presets command source, reference and terminal functions. All else keeps its value, where the real drive takes most defaults.',
  ],
  9905: ['电机铭牌上的额定电压，通常为 380 到 400V。', 'Voltage on the motor plate, usually 380 to 400 V.'],
  9906: ['电机铭牌上的额定电流，用于计算负载。', 'Current on the motor plate; the load is calculated from it.'],
  9907: ['电机铭牌上的额定频率，通常为 50Hz。', 'Frequency on the motor plate, usually 50 Hz.'],
  9908: [
    '电机铭牌上的额定转速，四极电机约为 1400 到 1500 转/分。',
    'Speed on the motor plate, about 1400 to 1500 rpm for a four-pole motor.',
  ],
  9909: ['电机铭牌上的额定功率。', 'Power on the motor plate.'],
  1001: [
    '外部控制地 EXT1 用哪些端子启动、停止和换向。',
    'Which terminals start, stop and reverse the drive from EXT1.',
  ],
  1002: [
    '外部控制地 EXT2 用哪些端子启动、停止和换向。',
    'Which terminals start, stop and reverse the drive from EXT2.',
  ],
  1003: [
    '允许的转向，对端子和控制盘都有效。要换向必须选“双向”。',
    'Permitted directions, for terminals and keypad alike. Reversing needs REQUEST.',
  ],
  1101: [
    '控制盘在本地控制时给定的类型。本模拟器始终以 Hz 给定。',
    'Kind of reference that the keypad sets in local control. In this simulator it is always in Hz.',
  ],
  1102: [
    '选择当前使用 EXT1 还是 EXT2，也可以由数字输入切换。',
    'Chooses EXT1 or EXT2; a digital input can switch between them.',
  ],
  1103: ['EXT1 的频率给定来自哪里。', 'Where the reference of EXT1 comes from.'],
  1104: ['模拟信号为 0% 时的给定频率。', 'Reference at 0 % of the analog signal.'],
  1105: ['模拟信号为 100% 时的给定频率。', 'Reference at 100 % of the analog signal.'],
  1201: [
    '哪些数字输入用来选择恒速：1～6 为 DI1～DI6；7 为 DI1、2；8 为 DI2、3；9 为 DI3、4；10 为 DI4、5；11 为 DI5、6；12 为 DI1～3；13 为 DI3～5；14 为 DI4～6。负值为反逻辑。',
    'Which inputs choose the constant speeds: 1 to 6 are DI1 to DI6; 7 is DI1,2; 8 DI2,3; 9 DI3,4; 10 DI4,5; 11 DI5,6; 12 DI1 to 3; 13 DI3 to 5; 14 DI4 to 6. Negative values invert them.',
  ],
  1301: ['AI1 信号的下限，低于它按 0% 计算。', 'Low end of the AI1 signal: below it counts as 0 %.'],
  1302: ['AI1 信号的上限，高于它按 100% 计算。', 'High end of the AI1 signal: above it counts as 100 %.'],
  1401: ['继电器 1 在什么情况下动作。', 'When relay 1 switches.'],
  1501: [
    '模拟输出 AO1 表示哪个实际值，例如 103 为输出频率（0103）。99 和 100 输出恒定电流，给电机里的 PTC 或 PT100 温度传感器供电，见 3501。',
    'Which value the analog output AO1 shows: 103 is the output frequency (0103). 99 and 100 send a steady current through a PTC or PT100 sensor in the motor, see 3501.',
  ],
  2101: [
    '电机的启动方式，总是从当前频率沿斜坡启动。本模拟器只记录此值。',
    'How the motor starts: it always ramps from the present frequency. This simulator only records it.',
  ],
  2102: ['停止时自由停车，还是沿减速斜坡停车。', 'Whether the motor coasts or ramps down when it stops.'],
  2202: ['从 0 加速到最大频率（2008）所需的时间。', 'Time from 0 to the maximum frequency (2008).'],
  2203: ['从最大频率（2008）减速到 0 所需的时间。', 'Time from the maximum frequency (2008) to 0.'],
  3001: [
    '模拟给定丢失时，或 PID 运行中给定或反馈信号丢失时，变频器怎样反应。',
    'What the drive does when its analog reference is lost, or under PID the setpoint or the feedback.',
  ],
  3101: ['在 3102 的时间内最多自动复位几次。', 'How often a fault may reset itself within the time of 3102.'],
  3401: [
    '运行画面第一行显示哪个实际值，例如 103 为输出频率（0103）；100 为不显示。',
    'Which value the first line of the output screen shows: 103 is the output frequency (0103), 100 nothing.',
  ],
  3501: [
    '电机温度传感器的类型。PT100 和 PTC 由模拟输出供电：1501（AO1）或 1507（AO2）设为 100 或 99。',
    'Kind of motor temperature sensor. An analog output feeds a PT100 or PTC: set 1501 (AO1) or 1507 (AO2) to 100 or 99.',
  ],
  4001: [
    '调节器的增益。越大反应越强，过大会振荡。',
    'Gain of the controller. More reacts harder; too much oscillates.',
  ],
  4002: ['积分时间。越短，剩余偏差消除得越快。', 'Integration time. The shorter, the sooner the remaining error goes.'],
  4010: ['过程给定值来自哪里。', 'Where the process setpoint comes from.'],
  4014: ['反馈值由一个还是两个实际值计算。', 'Whether the feedback is made of one or two actual values.'],
  8103: ['一台辅助电机运行时，给定值增加多少。', 'How much the setpoint rises while one auxiliary motor runs.'],

  1601: [
    '运行允许：所选输入接通时才能运行。再接通时，外部启动命令仍在就会启动。',
    'Run enable: the drive runs only while the chosen input is on. As it comes on again, an external start command that is still there starts the drive.',
  ],
  1602: ['参数锁：锁定后不能修改参数。', 'Parameter lock: while closed, parameters can not be changed.'],
  1603: ['参数锁的密码，输入正确后解锁。', 'Pass code of the parameter lock; the right one opens it.'],
  1604: ['除控制盘外，还可以用哪个信号复位故障。', 'Which signal resets faults besides the keypad.'],
  1606: ['本地锁定：禁止从远程切换到本地控制。', 'Local lock: refuses the switch from remote to local control.'],
  1607: ['保存参数，完成后自动回到“完成”。', 'Saves the parameters, then returns to DONE by itself.'],
  2003: [
    '允许的最大输出电流。本模拟器只记录此值。',
    'Highest permitted output current. This simulator only records it.',
  ],
  2005: [
    '过压控制器：减速时防止直流母线过压。本模拟器只记录此值。',
    'Overvoltage controller for decelerating. This simulator only records it.',
  ],
  2006: [
    '欠压控制器：电源短时下降时维持运行。本模拟器只记录此值。',
    'Undervoltage controller for short supply dips. This simulator only records it.',
  ],
  2007: ['最小输出频率，给定低于它时按它运行。', 'Lowest output frequency; smaller references are raised to it.'],
  2008: ['最大输出频率，也是加减速时间的基准。', 'Highest output frequency, and the scale of the ramp times.'],
  2103: [
    '启动前直流磁化的时间。本模拟器只记录此值。',
    'DC magnetising time before a start. This simulator only records it.',
  ],
  2108: [
    '启动禁止：故障复位或运行允许恢复后，启动命令须先断开再接通。',
    'Start inhibit: after a reset or enable, the start command must go off and on again.',
  ],
  2109: [
    '急停输入：有效时按 2208 的时间减速停车。解除后不会自行启动，须重新给出启动命令。',
    'Emergency stop input: the drive stops on the ramp of 2208. It starts again only by a new start command.',
  ],
  2113: ['收到启动命令后延时多久才启动。', 'How long the drive waits after a start command.'],
  2201: [
    '用哪个输入在两组加减速时间之间切换：1～6 为 DI1～DI6，接通时用第二组；负值为反逻辑；0 和 7 始终用第一组。',
    'Which input switches to the second pair of ramp times: 1 to 6 are DI1 to DI6, negative values invert them; 0 and 7 always use the first pair.',
  ],
  2204: ['第一组斜坡的 S 曲线时间，0 为直线。', 'S-curve time of ramp pair 1; 0 is a straight ramp.'],
  2205: ['第二组加速时间。', 'Acceleration time of ramp pair 2.'],
  2206: ['第二组减速时间。', 'Deceleration time of ramp pair 2.'],
  2207: ['第二组斜坡的 S 曲线时间，0 为直线。', 'S-curve time of ramp pair 2; 0 is a straight ramp.'],
  2208: ['急停时的减速时间。', 'Deceleration time of an emergency stop.'],
  3002: ['控制盘通讯丢失时的反应。本模拟器只记录此值。', 'Reaction to a lost keypad. This simulator only records it.'],
  3003: ['外部故障 1 的输入，有效时跳 F0014。', 'Input of external fault 1; it trips F0014.'],
  3004: ['外部故障 2 的输入，有效时跳 F0015。', 'Input of external fault 2; it trips F0015.'],
  3005: [
    '电机热保护的反应。本模拟器只记录此值。',
    'Reaction of the motor thermal protection. This simulator only records it.',
  ],
  3006: ['电机热时间常数。本模拟器只记录此值。', 'Thermal time constant of the motor. This simulator only records it.'],
  3007: ['电机负载曲线。本模拟器只记录此值。', 'Load curve of the motor. This simulator only records it.'],
  3008: ['零速时允许的负载。本模拟器只记录此值。', 'Permitted load at zero speed. This simulator only records it.'],
  3009: [
    '负载曲线转折点的频率。本模拟器只记录此值。',
    'Break point of the load curve. This simulator only records it.',
  ],
  3010: ['电机堵转时的反应。本模拟器只记录此值。', 'Reaction to a stalled motor. This simulator only records it.'],
  3011: [
    '判断堵转的频率。本模拟器只记录此值。',
    'Frequency below which a stall counts. This simulator only records it.',
  ],
  3012: ['判断堵转的时间。本模拟器只记录此值。', 'Time after which a stall counts. This simulator only records it.'],
  3017: ['接地故障保护。本模拟器只记录此值。', 'Earth fault protection. This simulator only records it.'],
  3018: ['通讯故障时的反应。本模拟器只记录此值。', 'Reaction to lost communication. This simulator only records it.'],
  3019: [
    '判断通讯故障的时间。本模拟器只记录此值。',
    'Time until communication counts as lost. This simulator only records it.',
  ],
  3021: ['AI1 低于此值时视为信号丢失。', 'Below this the AI1 signal counts as lost.'],
  3022: ['AI2 低于此值时视为信号丢失。', 'Below this the AI2 signal counts as lost.'],
  3023: ['接线错误保护。本模拟器只记录此值。', 'Wiring fault protection. This simulator only records it.'],
  3024: [
    '控制板温度保护。本模拟器只记录此值。',
    'Control board temperature protection. This simulator only records it.',
  ],
  3102: ['计算自动复位次数的时间范围。', 'Time within which automatic resets are counted.'],
  3103: ['故障原因消除后，延时多久自动复位。', 'How long the drive waits before it resets a fault by itself.'],
  3502: ['电机温度传感器接在哪个输入。', 'Input to which the motor temperature sensor is wired.'],
  3503: ['电机温度超过此值时报警 A2010。', 'Above this the drive shows the alarm A2010.'],
  3504: ['电机温度超过此值时跳 F0009。', 'Above this the drive trips F0009.'],
  3701: ['监视欠载、过载，或两者都监视。', 'Watches for underload, overload or both.'],
  3702: ['负载越限时跳故障，还是只报警。', 'Whether a load outside its limits trips a fault or only warns.'],
  3703: ['负载越限持续多久后动作。', 'How long the load may stay outside its limits.'],
  4027: ['使用哪一组过程 PID 参数。', 'Which set of process PID parameters is used.'],
  9802: ['通讯协议。本模拟器没有通讯功能。', 'Communication protocol; communication is not simulated.'],
}

/** With these words ends the help of what can be set and changes nothing. */
export const NOT_MODELLED: Pair = ['本模拟器只记录此值。', 'This simulator only records it.']
/**
 * Adds the closing sentence in both languages and returns a new pair. Chinese is joined directly,
 * English with a space, so both inputs must already end with their full stop: 'Unit of the process
 * value.' becomes 'Unit of the process value. This simulator only records it.' PID_HELP and
 * PUMP_HELP call this while the module loads, so it and NOT_MODELLED must stay above them.
 */
const recorded = ([chinese, english]: Pair): Pair => [chinese + NOT_MODELLED[0], `${english} ${NOT_MODELLED[1]}`]

/** By the place of a parameter in its PID set. */
export const PID_HELP: readonly Pair[] = [
  ['调节器增益，越大反应越强。', 'Gain of the controller.'],
  ['积分时间，越短校正越快；0 为不积分。', 'Integration time; 0 switches it off.'],
  ['微分时间，0 为不使用。', 'Derivation time; 0 switches it off.'],
  ['微分滤波时间，减小信号抖动的影响。', 'Filter of the derivative against a restless signal.'],
  [
    '偏差取反：反馈大于给定时加速，用于制冷等。',
    'Inverts the error: feedback above the setpoint speeds the drive up, as for cooling.',
  ],
  recorded(['过程值的单位。', 'Unit of the process value.']),
  recorded(['过程值显示的小数位数。', 'Decimals of the displayed process value.']),
  recorded(['过程值 0% 对应的工程量。', 'Engineering value at 0 %.']),
  recorded(['过程值 100% 对应的工程量。', 'Engineering value at 100 %.']),
  ['过程给定值来自哪里。', 'Source of the setpoint.'],
  ['内部给定值，在给定来自控制盘或内部时使用。', 'Internal setpoint, for the sources KEYPAD and INTERNAL.'],
  ['给定值的下限。', 'Lowest setpoint.'],
  ['给定值的上限。', 'Highest setpoint.'],
  ['反馈值怎样由 ACT1 和 ACT2 计算。', 'How the feedback is made of ACT1 and ACT2.'],
  ['反馈值的乘数，0 为不使用。', 'Multiplier of the feedback; 0 switches it off.'],
  ['实际值 1 来自哪个输入。', 'Input of actual value 1.'],
  ['实际值 2 来自哪个输入。', 'Input of actual value 2.'],
  ['实际值 1 的下限。', 'Low end of ACT1.'],
  ['实际值 1 的上限。', 'High end of ACT1.'],
  ['实际值 2 的下限。', 'Low end of ACT2.'],
  ['实际值 2 的上限。', 'High end of ACT2.'],
  ['睡眠功能怎样启用。', 'How the sleep function is switched on.'],
  ['频率低于此值并持续一段时间后进入睡眠。', 'The drive goes to sleep below this frequency.'],
  ['进入睡眠前的延时。', 'Delay before it goes to sleep.'],
  ['反馈偏离给定多少时唤醒。', 'Deviation from the setpoint that wakes it up.'],
  ['唤醒前的延时。', 'Delay before it wakes up.'],
]

/**
 * Further parameters of group 81; the text of 8103 stands in PARAMETER_HELP. The setpoint steps
 * add up: with 8103, 8104 and 8105 at 5, 3 and 2, the rise is 5 with one auxiliary motor, 8 with
 * two and 10 with three. Starting and stopping have a margin of 1 Hz and a delay: with 8109 at 50
 * Hz the first motor starts above 51 Hz after the time of 8115, and with 8112 at 25 Hz it stops
 * below 24 Hz after that of 8116. Entries wrapped in recorded tell the user that the setting has
 * no effect, so 8123 must stay unwrapped.
 */
export const PUMP_HELP: Pairs = {
  8104: [
    '两台辅助电机运行时，给定值再增加多少。',
    'How much the setpoint rises further while two auxiliary motors run.',
  ],
  8105: [
    '三台辅助电机运行时，给定值再增加多少。',
    'How much the setpoint rises further while three auxiliary motors run.',
  ],
  8109: [
    '频率高于此值 1Hz 并持续 8115 的时间后，投入第一台辅助电机。',
    'Above it by 1 Hz for the time of 8115, the first auxiliary motor starts.',
  ],
  8110: ['投入第二台辅助电机的频率。', 'Frequency at which the second auxiliary motor starts.'],
  8111: ['投入第三台辅助电机的频率。', 'Frequency at which the third auxiliary motor starts.'],
  8112: [
    '频率低于此值 1Hz 并持续 8116 的时间后，切除第一台辅助电机。',
    'Below it by 1 Hz for the time of 8116, the first auxiliary motor stops.',
  ],
  8113: ['切除第二台辅助电机的频率。', 'Frequency at which the second auxiliary motor stops.'],
  8114: ['切除第三台辅助电机的频率。', 'Frequency at which the third auxiliary motor stops.'],
  8115: ['投入辅助电机前的延时。', 'Delay before an auxiliary motor starts.'],
  8116: ['切除辅助电机前的延时。', 'Delay before an auxiliary motor stops.'],
  8117: [
    '辅助电机的数量，每台需要一个设为 PFC 的继电器。',
    'Number of auxiliary motors; each needs a relay set to PFC.',
  ],
  8118: recorded(['电机自动切换的间隔，0 为不切换。', 'Interval of the automatic changeover; 0 switches it off.']),
  8119: recorded(['允许自动切换的输出上限。', 'Highest output at which motors change over.']),
  8120: recorded(['电机联锁使用的第一个数字输入。', 'First digital input of the motor interlocks.']),
  8121: recorded(['旁路调节器，直接用反馈控制频率。', 'Bypasses the controller: the feedback sets the frequency.']),
  8122: recorded(['PFC 启动前的延时。', 'Delay before PFC starts the motor.']),
  8123: ['启用 PFC 控制，按需要投切辅助电机。', 'Switches PFC control on: auxiliary motors run as needed.'],
  8124: recorded(['切除辅助电机时的加速时间。', 'Acceleration time while an auxiliary motor stops.']),
}

/**
 * Keyed by the value chosen for a relay, not by the relay, so one text serves all three. Values 3
 * and 4 are opposites: 3 holds the relay while all is well and lets go on a fault, 4 pulls it in
 * on a fault. For supervisor n the high limit is value 6 + 2n and the low limit 7 + 2n, so
 * supervisor 2 has 10 and 11. Value 31 is the PFC setting that 8117 asks for, once for each
 * auxiliary motor.
 */
export const RELAY_HELP: Pairs = {
  0: ['继电器不使用。', 'The relay is not used.'],
  1: ['变频器准备好时吸合。', 'Energised while the drive is ready.'],
  2: ['变频器有输出时吸合。', 'Energised while the drive runs.'],
  3: ['没有故障时吸合，发生故障时释放。', 'Energised without a fault, released on a fault.'],
  4: ['发生故障时吸合。', 'Energised on a fault.'],
  5: ['报警时吸合。', 'Energised on an alarm.'],
  8: ['监控器 1 的值高于高限时吸合。', 'Energised when supervisor 1 is above its high limit.'],
  9: ['监控器 1 的值低于低限时吸合。', 'Energised when supervisor 1 is below its low limit.'],
  10: ['监控器 2 的值高于高限时吸合。', 'Energised when supervisor 2 is above its high limit.'],
  11: ['监控器 2 的值低于低限时吸合。', 'Energised when supervisor 2 is below its low limit.'],
  12: ['监控器 3 的值高于高限时吸合。', 'Energised when supervisor 3 is above its high limit.'],
  13: ['监控器 3 的值低于低限时吸合。', 'Energised when supervisor 3 is below its low limit.'],
  15: ['故障等待自动复位时吸合。', 'Energised while a fault waits for its automatic reset.'],
  16: ['有故障或报警时吸合。', 'Energised on a fault or an alarm.'],
  19: ['数字输入选择了恒速时吸合。', 'Energised while the inputs choose a constant speed.'],
  27: ['电机过热报警或故障时吸合。', 'Energised when the motor is too hot.'],
  28: ['电机堵转时吸合。本模拟器不模拟堵转。', 'Energised when the motor stalls, which is not simulated.'],
  30: ['PID 睡眠时吸合。', 'Energised while the drive sleeps.'],
  31: ['由 PFC 控制，投切一台辅助电机。', 'PFC control switches an auxiliary motor with it.'],
  47: ['负载超出用户曲线时吸合。', 'Energised when the load leaves the user curve.'],
}

/**
 * One pair shared by three labels in REFERENCE_HELP and by value 8 of parameter 1103, so an edit
 * here changes all four. In REFERENCE_HELP the shorthand entry makes the name of this constant the
 * lookup key as well: renaming it without writing the key out would lose the text for the label
 * COMM. It must stay above both tables, which read it as they are built.
 */
const COMM: Pair = [
  '给定来自通讯，本版本未启用通讯。',
  'Reference from communication, which is not enabled in this version.',
]
/**
 * Builds the text for a pair of inputs that move the reference up and down. The first argument is
 * the raising input, and the third tells whether the reference falls back to zero after a stop. So
 * steps('DI3', 'DI4', true) gives 'DI3 raises the reference and DI4 lowers it; it returns to zero
 * after a stop.', and false ends it with 'it is kept after a stop.' Swapped inputs would still
 * compile and tell the user the wrong direction.
 */
const steps = (up: string, down: string, returns: boolean): Pair => [
  `${up} 升高给定，${down} 降低给定，${returns ? '停止后回到零' : '停止后保留'}。`,
  `${up} raises the reference and ${down} lowers it; ${returns ? 'it returns to zero' : 'it is kept'} after a stop.`,
]

/**
 * Keyed by the label of an option, not by its number, so a key must match the label to the
 * character, with its commas, slashes and brackets. An R in the brackets goes with a return to
 * zero: (R) and (RNC) pass true to steps, (NC) and no brackets pass false. The combined inputs are
 * neutral when AI2 is at 50 %. With AI1 at 40 % and AI2 at 60 %, the sum is 40 + 10 = 50 %, the
 * product 40 × 60 / 50 = 48 %, the difference 40 - 10 = 30 % and the quotient 40 × 50 / 60, about
 * 33 %.
 */
export const REFERENCE_HELP: Pairs = {
  KEYPAD: ['给定来自控制盘。', 'The keypad gives the value.'],
  AI1: ['给定来自模拟输入 AI1。', 'The analog input AI1 gives the value.'],
  AI2: ['给定来自模拟输入 AI2。', 'The analog input AI2 gives the value.'],
  'AI1/JOYST': ['AI1 接操纵杆，量程中点为零，两侧转向相反。', 'A joystick on AI1: zero at mid-range, both directions.'],
  'AI2/JOYST': ['AI2 接操纵杆，量程中点为零，两侧转向相反。', 'A joystick on AI2: zero at mid-range, both directions.'],
  'DI3U,4D(R)': steps('DI3', 'DI4', true),
  'DI3U,4D': steps('DI3', 'DI4', false),
  'DI5U,6D': steps('DI5', 'DI6', false),
  COMM,
  'COMM+AI1': COMM,
  'COMM*AI1': COMM,
  'DI3U,4D(RNC)': steps('DI3', 'DI4', true),
  'DI3U,4D(NC)': steps('DI3', 'DI4', false),
  'DI5U,6D(NC)': steps('DI5', 'DI6', false),
  'AI1+AI2': ['两个模拟输入之和，AI2 以 50% 为零点。', 'Sum of both analog inputs; AI2 counts from 50 %.'],
  'AI1*AI2': [
    '两个模拟输入之积，AI2 为 50% 时等于 AI1。',
    'Product of both analog inputs; at 50 % of AI2 it equals AI1.',
  ],
  'AI1-AI2': ['两个模拟输入之差，AI2 以 50% 为零点。', 'Difference of both analog inputs; AI2 counts from 50 %.'],
  'AI1/AI2': ['AI1 除以 AI2，AI2 为 50% 时等于 AI1。', 'AI1 divided by AI2; at 50 % of AI2 it equals AI1.'],
  INTERNAL: ['使用参数中的内部给定值。', 'The internal setpoint parameter gives the value.'],
  PID1OUT: ['给定来自过程调节器 PID1 的输出。', 'The process controller PID1 gives the reference.'],
  'PID2 OUT': ['给定来自 PID2，本模拟器没有 PID2。', 'The controller PID2 gives the value; it is not simulated.'],
  'KEYPAD(RNC)': ['给定来自控制盘，停止后回到零。', 'The keypad gives the reference; it returns to zero after a stop.'],
  'KEYPAD(NC)': ['给定来自控制盘，停止后保留。', 'The keypad gives the reference; it is kept after a stop.'],
}

/**
 * This pair and the six below each serve two keys of LABEL_HELP, the English label and the Chinese
 * one, so both lead to the same object and can not drift apart. They are read while that table is
 * built and must stay above it. The wording is general, because a label alone does not tell to
 * which parameter it belongs.
 */
const NOT_CHOSEN: Pair = ['不选择任何功能。', 'No function is selected.']
/**
 * Speaks of protection or control, since a bare ENABLE can stand for either; a text for one
 * parameter belongs in OPTION_HELP.
 */
const ENABLED: Pair = ['允许此功能参与保护或控制。', 'Lets the function take part in protection or control.']
/**
 * For 禁止 and DISABLE. The labels 关闭 and 打开 have texts of their own in LABEL_HELP, so a change here
 * does not reach them.
 */
const DISABLED: Pair = ['禁止此功能。', 'Disables the function.']
/**
 * The stop is part of the meaning: this is what sets FAULT apart from WARNING in the same list of
 * reactions.
 */
const TRIPS: Pair = ['条件出现时跳故障并停机。', 'Trips and stops when the condition occurs.']
/**
 * 'Immediate' matters: the text does not promise that the drive keeps running, only that the
 * warning itself does not stop it at once.
 */
const WARNS: Pair = ['只报警，不立即停机。', 'Only warns, without an immediate stop.']
/**
 * The parameter number is part of the text, so it has to follow if constant speed 7 ever moves
 * from 1208. The drive then runs at a preset value, whatever the speed was before.
 */
const SPEED_7: Pair = ['改按恒速 7（参数 1208）运行。', 'Goes on at constant speed 7 (parameter 1208).']
/**
 * Holds what the drive was doing before the condition came up, unlike SPEED_7, which changes to a
 * preset. It also differs from value 0 of 3001, where the drive outside PID goes on as if the
 * reference were at 0 %.
 */
const LAST_SPEED: Pair = ['保持最后的有效转速。', 'Keeps the last valid speed.']

/**
 * Texts found by the label alone, without the parameter, so they suit only labels that mean the
 * same wherever they appear. Where a value has a special effect, OPTION_HELP holds a closer text:
 * NOT SEL here says that nothing is selected, while value 0 of 3001 there explains how the drive
 * goes on without its signal. Spaces count in the keys: 'CONST SP 7' has two, 恒速7 has none. From
 * 关闭 on, each entry has a key in one language only, so the label in the other language does not
 * find it.
 */
export const LABEL_HELP: Pairs = {
  'NOT SEL': NOT_CHOSEN,
  未选择: NOT_CHOSEN,
  禁止: DISABLED,
  DISABLE: DISABLED,
  允许: ENABLED,
  ENABLE: ENABLED,
  FAULT: TRIPS,
  故障: TRIPS,
  WARNING: WARNS,
  报警: WARNS,
  'CONST SP 7': SPEED_7,
  恒速7: SPEED_7,
  'LAST SPEED': LAST_SPEED,
  最后转速: LAST_SPEED,
  关闭: ['关闭此功能。', 'Switches the function off.'],
  打开: ['打开此功能。', 'Switches the function on.'],
  NO: ['不启用此选项。', 'The option is not enabled.'],
  YES: ['启用此选项。', 'The option is enabled.'],
  ACTIVE: ['正常的 PFC 控制。', 'Normal PFC control.'],
  'CYCLE SOFT START': [
    '循环软启动方式的 PFC 控制。本模拟器中与正常方式相同。',
    'PFC control with cyclic soft start; in this simulator the same as the normal mode.',
  ],
}

/**
 * Used for parameter 1606 with the values 1 to 6 and 8, which Object.fromEntries turns into the
 * keys '1' to '6' and '8'. Value 0 has its own text, and 7 is not in that list. The second
 * sentence is needed because the choice of an input suggests that the lock follows it, while here
 * local control stays locked whatever the input does.
 */
const LOCAL_LOCKED: Pair = [
  '不能切换到本地控制。本模拟器不看该信号的状态。',
  'Local control is locked; this simulator does not look at the signal itself.',
]
/**
 * Shared by 4022 and 4122, the same place in the two PID sets; in PID_HELP it is the 22nd entry,
 * at index 21. The meaning of a value depends on its parameter: 7 lets the controller's output
 * decide here, but chooses the second set under 4027 and EXT2 under 1102. That is why OPTION_HELP
 * needs the parameter first and the value second. For a parameter that it does not list, the first
 * step gives undefined, so check that before asking for the value.
 */
const SLEEP: Pairs = {
  0: ['不使用睡眠功能。', 'The drive never sleeps.'],
  7: ['由调节器的输出频率决定何时睡眠。', "The controller's output frequency decides when the drive sleeps."],
}

/** By parameter and value. */
export const OPTION_HELP: Readonly<Record<string, Pairs>> = {
  9901: {
    0: ['控制盘显示英文。', 'The keypad shows English.'],
    1: ['控制盘显示中文。', 'The keypad shows Chinese.'],
    2: ['控制盘使用韩文；本模拟器显示中文。', 'The keypad uses Korean; this simulator shows Chinese.'],
    3: ['控制盘使用日文；本模拟器显示中文。', 'The keypad uses Japanese; this simulator shows Chinese.'],
  },
  9902: {
    1: [
      '两线制启停，AI1 给定，DI3、DI4 选择恒速。',
      'Two-wire start, reference from AI1, constant speeds by DI3 and DI4.',
    ],
    2: [
      '三线制：DI1 接常开按钮启动，DI2 接常闭按钮停止，DI3 换向；DI4、DI5 选择恒速。',
      'Three-wire: a button at DI1 starts, one that opens DI2 stops, DI3 reverses; DI4 and DI5 choose constant speeds.',
    ],
    3: ['DI1 正转，DI2 反转。', 'DI1 runs forward, DI2 in reverse.'],
    4: [
      'DI3 升速，DI4 降速；DI6 接通才允许运行。',
      'DI3 raises the speed, DI4 lowers it; the drive runs only while DI6 is on.',
    ],
    5: [
      '手动：DI1 启动，AI1 给定。自动：DI3 接通，DI6 启动，AI2 给定。DI4 接通才允许运行。',
      'Hand: DI1 starts, AI1 is the reference. Auto: DI3 on, DI6 starts, AI2 is the reference. DI4 must be on.',
    ],
    6: [
      '闭环控制：AI1 接给定，AI2 接变送器（0–10V 的把 AI2 开关拨到 U）。DI5 允许运行，DI2 选择 PID，DI6 启动。',
      'Closed-loop control: setpoint at AI1, transmitter at AI2 (0–10 V: set the switch AI2 to U). DI5 enables, DI2 selects PID, DI6 starts.',
    ],
    7: [
      '闭环控制，RO3 投切辅助泵：AI1 接给定，AI2 接变送器（0–10V 的把 AI2 开关拨到 U）。DI2 允许运行，DI3 选择 PID，DI6 启动。',
      'Closed-loop control, RO3 switches an auxiliary pump: setpoint at AI1, transmitter at AI2 (0–10 V: set the switch AI2 to U). DI2 enables, DI3 selects PID, DI6 starts.',
    ],
    15: [
      'SPFC 宏：多台泵或风机循环软启动，端子与 PFC 宏相同。',
      'SPFC macro: cyclic soft start of several pumps or fans, with the terminals of the PFC macro.',
    ],
  },
  1102: {
    0: ['固定使用 EXT1。', 'Always EXT1.'],
    7: ['固定使用 EXT2。', 'Always EXT2.'],
  },
  1601: {
    0: ['不需要运行允许信号。', 'No enabling signal is needed.'],
    7: [
      '由通讯允许运行；本版本未启用通讯，始终允许。',
      'Enabled by communication, which is not there: always enabled.',
    ],
  },
  1604: {
    0: ['只用控制盘复位。', 'Only the keypad resets faults.'],
    7: ['停止命令同时复位故障。', 'The stop command also resets the fault.'],
  },
  1606: {
    0: ['可以切换到本地控制。', 'Local control can be chosen.'],
    ...Object.fromEntries([1, 2, 3, 4, 5, 6, 8].map((value) => [value, LOCAL_LOCKED])),
  },
  3001: {
    0: [
      '给定丢失时，按信号为 0% 继续运行；PID 运行中保持最后的转速，水泵可能一直全速运行。',
      'The drive goes on as if its reference were at 0 %; under PID it keeps its last speed, maybe full speed.',
    ],
  },
  4022: SLEEP,
  4122: SLEEP,
  4027: {
    0: ['固定使用第一组参数。', 'Always the first set.'],
    7: ['固定使用第二组参数。', 'Always the second set.'],
  },
  1003: {
    1: ['只允许正转。', 'Forward only.'],
    2: ['只允许反转。', 'Reverse only.'],
    3: ['两个方向都允许，由命令决定。', 'Both directions, as commanded.'],
  },
  1103: {
    0: ['保持控制盘设定的给定。', 'Keeps the reference set on the keypad.'],
    1: ['给定来自模拟输入 AI1。', 'Reference from the analog input AI1.'],
    2: ['给定来自模拟输入 AI2。', 'Reference from the analog input AI2.'],
    8: COMM,
    12: [
      'DI3 升高给定，DI4 降低给定，停止后保留。只在电动电位器宏（9902 = 4）中有效。',
      'DI3 raises the reference and DI4 lowers it; it is kept after a stop. Only with the macro MOTOR POT (9902 = 4).',
    ],
  },
  2102: {
    1: ['自由停车：立即切断输出，电机惯性停转。', 'Coast: the output goes off at once.'],
    2: ['斜坡停车：按减速时间降到 0。', 'Ramp: the output falls to 0 in the deceleration time.'],
  },
  2101: {
    1: ['自动选择启动方式。', 'Automatic start method.'],
    2: ['启动前按 2103 的时间直流磁化。', 'DC magnetising for the time in 2103 before starting.'],
    3: ['跟踪启动：接住正在旋转的电机。', 'Catches a spinning motor.'],
    4: ['启动时提升转矩。', 'Torque boost at the start.'],
    5: ['跟踪启动，零速时提升转矩。', 'Flying start, with torque boost at zero speed.'],
    8: ['从零频率沿斜坡启动。', 'Ramps up from zero frequency.'],
  },
  2006: {
    0: ['关闭欠压控制器。', 'Undervoltage controller off.'],
    1: ['在限定时间内维持运行。', 'On for a limited ride-through time.'],
    2: ['只要电机还能回馈能量就维持运行。', 'On while the motor gives back energy.'],
  },
  3501: {
    0: ['没有外接传感器。', 'No external sensor.'],
    1: ['一个 PT100。', 'One PT100.'],
    2: ['两个 PT100 串联。', 'Two PT100 in series.'],
    3: ['三个 PT100 串联。', 'Three PT100 in series.'],
    4: ['PTC 热敏电阻。', 'PTC thermistor.'],
    5: ['热敏开关，断开表示过热。', 'Thermistor switch; open means too hot.'],
    6: ['热敏开关，接通表示过热。', 'Thermistor switch; closed means too hot.'],
  },
  3701: {
    0: ['不监视负载曲线。', 'The load curve is not supervised.'],
    1: ['只监视欠载。', 'Only underload is supervised.'],
    2: ['只监视过载。', 'Only overload is supervised.'],
    3: ['欠载和过载都监视。', 'Underload and overload are supervised.'],
  },
  9802: {
    0: ['不使用通讯协议。', 'No protocol.'],
    1: ['内置 Modbus，本模拟器未启用。', 'Embedded Modbus, not enabled here.'],
    4: ['外部总线适配器，本模拟器未启用。', 'External fieldbus adapter, not enabled here.'],
  },
}

/**
 * Keyed by the value of a start command setting. The texts name neither EXT1 nor EXT2, so they fit
 * 1001 and 1002 alike. In 1, 2, 6, 7 and 9 the inputs must stay closed to keep the drive running.
 * In 3, 4 and 5 a pulse starts it and an opening contact stops it, so the stop input has to be
 * closed before a start; it is DI2 in 3 and 4 but DI3 in 5. In 9, DI1 alone runs forward, DI2
 * alone in reverse, and both together stop.
 */
export const COMMAND_HELP: Pairs = {
  0: ['没有外部命令。', 'No external command.'],
  1: ['DI1 接通运行，断开停止。', 'DI1 closed runs, open stops.'],
  2: ['DI1 启停，DI2 接通时反转。', 'DI1 starts and stops; DI2 reverses.'],
  3: ['脉冲控制：DI1 启动，DI2 断开停止。', 'Pulses: DI1 starts, opening DI2 stops.'],
  4: ['脉冲控制：DI1 启动，DI2 断开停止，DI3 反转。', 'Pulses: DI1 starts, opening DI2 stops, DI3 reverses.'],
  5: ['脉冲控制：DI1 正转，DI2 反转，DI3 断开停止。', 'Pulses: DI1 forward, DI2 reverse, opening DI3 stops.'],
  6: ['DI6 接通运行，断开停止。', 'DI6 closed runs, open stops.'],
  7: ['DI6 启停，DI5 接通时反转。', 'DI6 starts and stops; DI5 reverses.'],
  8: ['用控制盘启动和停止。', 'The keypad starts and stops.'],
  9: ['DI1 正转，DI2 反转；都接通或都断开时停止。', 'DI1 forward, DI2 reverse; both or neither stop.'],
  10: ['命令来自通讯，本版本未启用。', 'Commands from communication, not enabled in this version.'],
}

/**
 * Keyed by the value that says how ACT1 and ACT2 make the feedback, the choice described for 4014.
 * With ACT1 = 9 and ACT2 = 4, value 2 gives 5, 3 gives 13, 4 gives 36, 5 gives 2.25, 6 gives 4, 7
 * gives 9, 10 gives 3 and 13 gives 6.5. Values 8 and 9 are easy to mix up: 8 takes the root after
 * subtracting, √5 or about 2.24, while 9 takes both roots first and adds them, 3 + 2 = 5.
 * Subtraction comes before addition in this numbering.
 */
export const FEEDBACK_HELP: Pairs = {
  1: ['反馈值等于 ACT1。', 'The feedback is ACT1.'],
  2: ['反馈值为 ACT1 减 ACT2。', 'ACT1 minus ACT2.'],
  3: ['反馈值为 ACT1 加 ACT2。', 'ACT1 plus ACT2.'],
  4: ['反馈值为 ACT1 乘 ACT2。', 'ACT1 times ACT2.'],
  5: ['反馈值为 ACT1 除以 ACT2。', 'ACT1 divided by ACT2.'],
  6: ['取 ACT1 和 ACT2 中较小的。', 'The smaller of ACT1 and ACT2.'],
  7: ['取 ACT1 和 ACT2 中较大的。', 'The larger of ACT1 and ACT2.'],
  8: ['ACT1 减 ACT2 后开平方，用于由压差求流量。', 'Square root of ACT1 minus ACT2: flow from a pressure difference.'],
  9: ['ACT1 和 ACT2 分别开平方后相加。', 'Sum of the square roots of ACT1 and ACT2.'],
  10: ['ACT1 开平方。', 'Square root of ACT1.'],
  11: ['通讯反馈 1，本版本未启用。', 'Communication feedback 1, not enabled.'],
  12: ['通讯反馈 2，本版本未启用。', 'Communication feedback 2, not enabled.'],
  13: ['ACT1 和 ACT2 的平均值。', 'Average of ACT1 and ACT2.'],
}

/**
 * Keyed by the source chosen for an actual value; the texts name neither ACT1 nor ACT2, so they
 * fit both. Values 3 to 5 are quantities of the drive itself and need no transmitter at an analog
 * input. The choice comes before the calculation in FEEDBACK_HELP: with ACT1 set to 2, ACT2 set to
 * 1 and feedback value 2, the feedback is AI2 minus AI1.
 */
export const ACTUAL_HELP: Pairs = {
  1: ['实际值来自 AI1。', 'Actual value from AI1.'],
  2: ['实际值来自 AI2。', 'Actual value from AI2.'],
  3: ['实际值为输出电流。', 'The output current.'],
  4: ['实际值为估算转矩。', 'The estimated torque.'],
  5: ['实际值为输出功率。', 'The output power.'],
  6: ['来自通讯通道 1，本版本未启用。', 'Communication channel 1, not enabled.'],
  7: ['来自通讯通道 2，本版本未启用。', 'Communication channel 2, not enabled.'],
}

/**
 * An array, so the position is the value and the order must not change. The first map fills 0 to 3
 * with the signed formats, the second fills 4 to 7 with the unsigned ones, then 8 is the bar graph
 * and 9 the signal's own format. Index 6 is therefore 4 + 2, 'Unsigned, 2 decimals.' Adding a
 * digit to either list would shift all that follows. The return type on the callbacks keeps each
 * result a tuple of two texts instead of a plain string array.
 */
export const FORMAT_HELP: readonly Pair[] = [
  ...[0, 1, 2, 3].map((digits): Pair => [`带符号，${digits} 位小数。`, `Signed, ${digits} decimals.`]),
  ...[0, 1, 2, 3].map((digits): Pair => [`不带符号，${digits} 位小数。`, `Unsigned, ${digits} decimals.`]),
  ['棒图显示。', 'Bar graph.'],
  ['直接显示信号本身的格式。', "The signal's own format."],
]
