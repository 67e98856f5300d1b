/** What a parameter does, and each value that it can take. */
interface Help {
  text: string
  options: Readonly<Record<string, string>>
}

const COMMANDS: Help['options'] = {
  0: '没有外部启停和方向命令。',
  1: 'DI1 两线制启停：接通运行，断开停止。方向由 1003 决定。',
  2: 'DI1 两线制启停，DI2 决定方向：断开正转，接通反转。要换向，1003 须为 3（双向）。',
  3: '三线制脉冲控制：DI1 的常开按钮启动，DI2 的常闭按钮停止。多个启动按钮并联，多个停止按钮串联。',
  4: '三线制脉冲控制：DI1 启动，DI2 断开停止，DI3 决定方向。要换向，1003 须为 3（双向）。',
  5: 'DI1 脉冲正转启动，DI2 脉冲反转启动，DI3 断开停止。停止按钮串联，1003 须为 3（双向）。',
  6: 'DI6 两线制启停：接通运行，断开停止。方向由 1003 决定。',
  7: 'DI6 两线制启停，DI5 决定方向：断开正转，接通反转。要换向，1003 须为 3（双向）。',
  8: '启停和方向命令来自控制盘。要换向，1003 须为 3（双向）。',
  9: 'DI1 接通正转，DI2 接通反转；两者都接通或都断开时停止。1003 须为 3（双向）。',
  10: '命令来自通讯控制字 1（参数 0301）的第 0 到 2 位。本模拟器没有通讯功能。',
}

const joystick = (input: string) =>
  `给定来自 ${input} 的操纵杆：信号最小时为最大反转给定，最大时为最大正转给定，极限由 1104 和 1105 设定。1003 须为 3（双向）。不要用 0V 作为量程下限，否则断线会被当成最大反转给定。`
const upDown = (up: string, down: string, more: string) =>
  `${up} 接通时升速，${down} 接通时降速，变化快慢由 2205 设定。${more}`
const RESETS = '停止后给定回到零。'
const KEEPS = '停止后保留给定。'
const RESETS_ONLY_ON_STOP = '停止后给定回到零；切换控制地时不复制给定。'
const KEEPS_ON_CHANGE = '停止后保留给定；切换控制地时不复制给定。'
const BUS = '本模拟器没有通讯功能。'

const REFERENCES: Help['options'] = {
  0: '给定来自控制盘。',
  1: '给定来自模拟输入 AI1。',
  2: '给定来自模拟输入 AI2。',
  3: joystick('AI1'),
  4: joystick('AI2'),
  5: upDown('DI3', 'DI4', RESETS),
  6: upDown('DI3', 'DI4', KEEPS),
  7: upDown('DI5', 'DI6', KEEPS),
  8: `给定来自通讯。${BUS}`,
  9: `给定为通讯给定与 AI1 之和。${BUS}`,
  10: `给定为通讯给定与 AI1 之积。${BUS}`,
  11: upDown('DI3', 'DI4', RESETS_ONLY_ON_STOP),
  12: upDown('DI3', 'DI4', KEEPS_ON_CHANGE),
  13: upDown('DI5', 'DI6', KEEPS_ON_CHANGE),
  14: '给定为 AI1 与 AI2 之和，AI2 以 50% 为零点。',
  15: '给定为 AI1 与 AI2 之积，AI2 为 50% 时等于 AI1。',
  16: '给定为 AI1 与 AI2 之差，AI2 以 50% 为零点。',
  17: '给定为 AI1 除以 AI2，AI2 为 50% 时等于 AI1。',
  19: '给定来自 PID1 调节器的输出。使用 PID 控制时必须选此值。本模拟器不做 PID 调节，频率直接跟随 AI2。',
  20: '给定来自控制盘。停止后给定回到零；切换控制地时不复制给定。',
  21: '给定来自控制盘。停止后保留给定；切换控制地时不复制给定。',
}

const PAIRS: Readonly<Record<number, readonly number[]>> = {
  7: [1, 2],
  8: [2, 3],
  9: [3, 4],
  10: [4, 5],
  11: [5, 6],
  12: [1, 2, 3],
  13: [3, 4, 5],
  14: [4, 5, 6],
}

/** A value below 0 reads the inputs the other way round. */
function constantSpeed(value: number): string {
  if (value === 0) return '不使用恒速。'
  const [closed, open] = value > 0 ? ['接通', '断开'] : ['断开', '接通']
  const [first, second, third] = PAIRS[Math.abs(value)] ?? [Math.abs(value)]
  if (!second) return `DI${first} ${closed}时选择恒速 1（1202）。`
  if (third)
    return `DI${first}、DI${second}、DI${third} 组合选择恒速 1 到 7（1202 到 1208），${closed}的输入分别计 1、2、4；全部${open}时不使用恒速。`
  return `仅 DI${first} ${closed}时为恒速 1（1202），仅 DI${second} ${closed}时为恒速 2（1203），两者都${closed}时为恒速 3（1204）；都${open}时不使用恒速。`
}
const CONSTANT_SPEEDS = [0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 13, 14]
const INVERTED = Array.from({ length: 14 }, (_, at) => -1 - at)

const RELAY: Help['options'] = {
  0: '继电器不使用。',
  1: '变频器准备好时动作：已允许运行，没有故障，电源电压正常，没有急停。',
  2: '变频器运行时动作。',
}
const MORE_RELAY: Help['options'] = {
  ...RELAY,
  3: '没有故障时吸合，发生故障时释放。',
  31: '由 PFC 控制投切电机。只在使用 PFC 控制时有效，并且只能在停机时修改。',
}

const NO_PID = '本模拟器不做 PID 调节，此值不起作用。'
const GAIN = {
  text: `PID 调节器的增益。${NO_PID}`,
  options: { 2.5: '偏差变化 10% 时，输出变化 25%。增益过大会引起振荡。' },
}
const INTEGRATION = {
  text: `PID 调节器的积分时间。${NO_PID}`,
  options: { 3: '偏差不变时，每 3 秒输出再增加一次比例部分的量。时间越短，校正越快。' },
}

/** A macro with two places of control asks for its input in one of them only. */
const ELSEWHERE: Readonly<Record<number, string>> = { 2: '自动时改由 DI4 允许。', 4: '手动时不需要。' }
const RUN_ENABLE = (input: number) =>
  `DI${input} 接通时才允许运行；断开时变频器停止，并且不能启动；再接通时，端子的启动命令仍在就会启动。${ELSEWHERE[input] ?? ''}`

/** The parameters that an application macro sets. */
export const OPTION_HELP: Readonly<Record<string, Help>> = {
  1001: { text: '外部控制地 1（EXT1）的启动、停止和方向命令。', options: COMMANDS },
  1002: { text: '外部控制地 2（EXT2）的启动、停止和方向命令。', options: COMMANDS },
  1106: { text: '外部给定 2 的信号源。', options: REFERENCES },
  1201: {
    text: '选择恒速的数字输入。本模拟器的恒速 1、2、3 为 5Hz、10Hz、15Hz。',
    options: Object.fromEntries([...CONSTANT_SPEEDS, ...INVERTED].map((value) => [value, constantSpeed(value)])),
  },
  1304: { text: '模拟输入 AI2 的下限。', options: { 0: 'AI2 从信号的 0% 开始有效。' } },
  1401: {
    text: '继电器输出 1 的功能。本模拟器中它总在停机待命时动作：RO1C 接 RO1B。',
    options: RELAY,
  },
  1402: {
    text: '继电器输出 2 的功能。本模拟器中它在运行时动作：RO2C 接 RO2B。SPFC 控制宏中它不动作。',
    options: MORE_RELAY,
  },
  1403: {
    text: '继电器输出 3 的功能。本模拟器中它在故障时接通：正转时 RO3C 接 RO3A，反转时接 RO3B。PFC 和 SPFC 控制宏中，DI5 接通时 RO3C 接 RO3B，断开时接 RO3A。',
    options: MORE_RELAY,
  },
  1501: { text: '模拟输出 AO1 的内容。', options: { 103: 'AO1 表示输出频率（参数 0103）。' } },
  1503: {
    text: '模拟输出 AO1 满量程对应的值。',
    options: {
      50: '输出频率为 50Hz 时达到满量程。',
      52: '输出频率为 52Hz 时达到满量程。本模拟器在 50Hz 时已达到满量程。',
    },
  },
  1507: {
    text: '模拟输出 AO2 的内容。本模拟器中 AO2 与 AO1 一样表示输出频率。',
    options: { 104: 'AO2 表示输出电流（参数 0104）。', 130: 'AO2 表示 PID1 反馈值（参数 0130）。' },
  },
  1510: {
    text: '模拟输出 AO2 的最小电流。',
    options: { 0: '输出从 0mA 开始。', 4: '输出从 4mA 开始，便于发现断线。本模拟器中仍从 0 开始。' },
  },
  1601: {
    text: '运行允许信号的来源。',
    options: {
      0: '不需要外部信号，始终允许运行。',
      ...Object.fromEntries([2, 4, 5, 6].map((input) => [input, RUN_ENABLE(input)])),
    },
  },
  2008: {
    text: '变频器输出的最大频率。',
    options: { 50: '输出频率最高为 50Hz。', 52: '输出频率最高为 52Hz，辅助电机投入后调节更平稳。' },
  },
  2201: {
    text: '在两组加减速时间之间切换的信号。本模拟器显示的频率每 0.05 秒（第一组）或 0.03 秒（第二组）变化 1Hz。',
    options: { 0: '始终使用第一组加减速时间。', 5: 'DI5 断开时用第一组，接通时用第二组加减速时间。' },
  },
  3201: { text: '监控器 1 监视的参数。本模拟器没有监控器。', options: { 103: '监视输出频率（参数 0103）。' } },
  3401: { text: '控制盘上显示的第一个信号。', options: { 103: '显示输出频率（参数 0103）。' } },
  4001: GAIN,
  4002: INTEGRATION,
  4101: GAIN,
  4102: INTEGRATION,
  8118: {
    text: '电机自动切换的间隔，使各台电机的运行时间相近。本模拟器不自动切换。',
    options: { 0: '不自动切换。', 0.1: '累计运行 0.1 小时后自动切换。' },
  },
  8123: {
    text: 'PFC 控制方式。本模拟器中由 DI5 投切辅助电机。',
    options: {
      0: '不使用 PFC 控制。',
      1: 'PFC 控制有效，按需要投切辅助电机。',
      2: '循环软启动：各台电机轮流由变频器启动。',
    },
  },
}
