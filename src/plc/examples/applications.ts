// 42 to 53: small machines that put the single instructions together.
import { all, ctu, type Example, ge, lt, nc, out, rising, rst, rung, set, ton } from './circuit.ts'

/**
 * Slug numbers follow the place in the full list, which a test checks. Rung order is part of each
 * program, since a ladder is solved from top to bottom: in 50 to 52 the stop rungs stand below the
 * start rung, so the reset has the last word when both conditions hold. Lamp rungs come after the
 * rungs that set and reset their flags and so show the result of the same scan. Ranges share their
 * limits: in 53 a level of 79 satisfies lt 80 and lights Y1, while 80 fails it, meets ge 80 and
 * lights Y2.
 */
export const APPLICATIONS: Example[] = [
  {
    slug: '42-conveyor-counter',
    topic: '传送带产品计数',
    text:
      'X0 接光电传感器，每通过一件产品，计数器 C0 加 1。计到 1 至 99 件时运行灯 Y0 点亮，满 100 件时满箱灯 Y1 点亮。' +
      '下班时按 X1 清零。',
    remark: '两个比较触点串联，就表示一个数值范围。',
    rungs: [
      rung('count', '光电传感器计数', 'X0', ctu('C0', 100)),
      rung('y0-running', '计数中', all(ge('C0', 1), lt('C0', 100)), out('Y0')),
      rung('y1-full', '已满 100 件', 'C0', out('Y1')),
      rung('reset', '清零', rising('X1'), rst('C0')),
    ],
  },
  {
    slug: '43-alarm-delay',
    topic: '延时确认报警',
    text:
      '传感器 X0 的信号持续 3 秒后，T0 到时，报警标志 M0 置位，报警灯 Y0 点亮。短于 3 秒的干扰信号不报警。' +
      '信号消失后报警仍然保持，按 X1 确认后熄灭。',
    remark: '先延时确认、再锁存，是报警电路减少误报又不漏报的常用做法。',
    rungs: [
      rung('t0', '确认 3 秒', 'X0', ton('T0', 3000)),
      rung('latch', '锁存报警', 'T0', set('M0')),
      rung('acknowledge', '确认报警', rising('X1'), rst('M0')),
      rung('y0-lamp', '报警灯', 'M0', out('Y0')),
    ],
  },
  {
    slug: '44-traffic-light',
    topic: '单车道红绿灯',
    text:
      '按 X0 启动：绿灯 Y0 亮 5 秒，黄灯 Y1 亮 1 秒，红灯 Y2 亮 5 秒，然后回到绿灯循环。按 X1 停止，三个灯全部熄灭。' +
      'M0、M1、M2 分别代表绿、黄、红三个阶段，T0、T1、T2 是各阶段的时间。',
    remark: '每次转换都同时置位下一阶段、复位当前阶段，所以任何时候只有一个灯亮。',
    rungs: [
      rung('start', '没有阶段运行时从绿灯开始', all(rising('X0'), nc('M0'), nc('M1'), nc('M2')), set('M0')),
      rung('t0', '绿灯时间', 'M0', ton('T0', 5000)),
      rung('to-yellow', '绿灯转黄灯', 'T0', set('M1'), rst('M0')),
      rung('t1', '黄灯时间', 'M1', ton('T1', 1000)),
      rung('to-red', '黄灯转红灯', 'T1', set('M2'), rst('M1')),
      rung('t2', '红灯时间', 'M2', ton('T2', 5000)),
      rung('to-green', '红灯转绿灯', 'T2', set('M0'), rst('M2')),
      rung('stop', '停止', rising('X1'), rst('M0'), rst('M1'), rst('M2')),
      rung('y0-green', '绿灯', 'M0', out('Y0')),
      rung('y1-yellow', '黄灯', 'M1', out('Y1')),
      rung('y2-red', '红灯', 'M2', out('Y2')),
    ],
  },
  {
    slug: '45-production-stat',
    topic: '班产量统计',
    text: 'X0 每来一个产品信号，计数器 C0 加 1。完成 50 件后过半灯 Y0 点亮，满 100 件时完成灯 Y1 点亮、Y0 熄灭。换班时按 X1 清零。',
    remark: '同一个计数器既提供当前值用于比较，又提供计满触点。',
    rungs: [
      rung('count', '产量计数', 'X0', ctu('C0', 100)),
      rung('y0-halfway', '已过半', all(ge('C0', 50), lt('C0', 100)), out('Y0')),
      rung('y1-done', '已完成', 'C0', out('Y1')),
      rung('next-shift', '换班清零', rising('X1'), rst('C0')),
    ],
  },
  {
    slug: '46-pump-level-control',
    topic: '水箱液位自动补水',
    text:
      '水位降到低液位时开关 X0 接通，M0 置位，水泵 Y0 启动补水；水位升到高液位时开关 X1 接通，M0 复位，水泵停止。' +
      '水位在两者之间时，水泵保持原来的状态。',
    remark: '两点控制避免了水泵在一个液位附近频繁启停。',
    rungs: [
      rung('low-level', '低液位开始补水', 'X0', set('M0')),
      rung('high-level', '高液位停止补水', 'X1', rst('M0')),
      rung('y0-pump', '水泵', 'M0', out('Y0')),
    ],
  },
  {
    slug: '47-door-sensor-auto',
    topic: '感应自动门',
    text:
      '有人经过时感应器 X0 接通，M0 置位，开门电机 Y0 得电；T0 计时 5 秒后 M0 复位，开门停止，关门电机 Y1 得电。' +
      'Y0 和 Y1 由同一个标志的常开和常闭触点驱动，不会同时得电。' +
      '本例只演示逻辑：实际的门还要在开门和关门回路中各串入限位开关，并装设防夹保护。',
    remark: '由自己的定时器复位的标志，适合一切“动作一段时间后还原”的设备。',
    rungs: [
      rung('detect', '有人经过', rising('X0'), set('M0')),
      rung('t0', '开门 5 秒', 'M0', ton('T0', 5000)),
      rung('time-up', '时间到', 'T0', rst('M0')),
      rung('y0-open', '开门', 'M0', out('Y0')),
      rung('y1-close', '关门', nc('M0'), out('Y1')),
    ],
  },
  {
    slug: '48-heater-hysteresis',
    topic: '加热炉温度回差控制',
    text:
      'D0 存放炉温，单位是度。低于 60 度时 M0 置位，加热器 Y0 得电；达到 65 度时 M0 复位，停止加热。' +
      '60 到 64 度之间保持原来的状态。程序本身不写 D0，它开始时是 0，所以 Y0 立即得电。' +
      '要试别的温度，先停止仿真，新增一个梯级：X0 接通时用 MOV 把 70 送入 D0；再运行并点一下 X0。' +
      '实际的炉子还要装独立的超温保护：传感器断线时读数可能一直偏低，程序就会不停加热。',
    remark: '上下限之间的差值叫回差，它使加热器不会在设定温度附近频繁通断。',
    rungs: [
      rung('heat', '低于 60 度开始加热', lt('D0', 60), set('M0')),
      rung('stop', '达到 65 度停止加热', ge('D0', 65), rst('M0')),
      rung('y0-heater', '加热器', 'M0', out('Y0')),
    ],
  },
  {
    slug: '49-batch-fill',
    topic: '定量灌装',
    text:
      '按 X1 启动，M0 置位，灌装阀 Y0 打开。流量计每流过一份液体向 X0 送一个脉冲，由 C0 计数；计满 100 个脉冲时阀门关闭，' +
      'M1 置位，完成灯 Y1 点亮。按 X2 复位后才能灌装下一份。',
    remark: '计数条件中串入 M0，阀门关闭后的滴漏就不会被计入。',
    rungs: [
      rung('start', '未完成时才能启动', all(rising('X1'), nc('M1')), set('M0')),
      rung('count', '灌装中计流量脉冲', all('X0', 'M0'), ctu('C0', 100)),
      rung('done', '计满关阀', 'C0', rst('M0'), set('M1')),
      rung('reset', '全部复位', rising('X2'), rst('M0'), rst('M1'), rst('C0')),
      rung('y0-valve', '灌装阀', 'M0', out('Y0')),
      rung('y1-done', '完成灯', 'M1', out('Y1')),
    ],
  },
  {
    slug: '50-star-delta-starter',
    topic: '星三角降压启动',
    text:
      '按 X0 启动，M0 置位，主接触器 KM1（Y0）和星形接触器（Y1）得电，电动机星形启动。T0 计时 5 秒后 M1 置位，' +
      'Y1 断电，三角形接触器（Y2）得电，转为正常运行。按 X1 停止。' +
      '实际接线还必须加接触器电气互锁，并留出切换间隔，防止电弧造成相间短路。',
    remark: 'Y1 和 Y2 由 M1 的常闭和常开触点控制，程序中不会同时得电。',
    rungs: [
      rung('start', '启动', all(rising('X0'), nc('M0')), set('M0')),
      rung('stop', '停止，胜过启动', 'X1', rst('M0'), rst('M1')),
      rung('t0', '星形启动时间', all('M0', nc('M1')), ton('T0', 5000)),
      rung('to-delta', '转三角形', 'T0', set('M1')),
      rung('y0-main', '主接触器', 'M0', out('Y0')),
      rung('y1-star', '星形接触器', all('M0', nc('M1')), out('Y1')),
      rung('y2-delta', '三角形接触器', all('M0', 'M1'), out('Y2')),
    ],
  },
  {
    slug: '51-dual-pump-backup',
    topic: '双泵一用一备',
    text:
      '按 X0 启动，1 号泵 Y0 运行。1 号泵的热继电器动作时故障信号 X2 接通，Y0 断电，备用的 2 号泵 Y1 自动投入，' +
      '故障灯 Y2 点亮。按 X1 停止。热继电器复位后会自动切回 1 号泵，所以检修前必须先停止并切断电源。',
    remark: '同一个输入的常闭触点和常开触点分别控制两台泵，切换时不会同时运行。',
    rungs: [
      rung('start', '启动', all(rising('X0'), nc('M0')), set('M0')),
      rung('stop', '停止，胜过启动', 'X1', rst('M0')),
      rung('y0-pump1', '1 号泵正常时运行', all('M0', nc('X2')), out('Y0')),
      rung('y1-pump2', '1 号泵故障时投入', all('M0', 'X2'), out('Y1')),
      rung('y2-fault', '故障灯', all('M0', 'X2'), out('Y2')),
    ],
  },
  {
    slug: '52-safety-gate-interlock',
    topic: '安全门联锁',
    text:
      'X0 接安全门开关，门关好时接通。门关好后按 X1 启动，M0 置位，机器 Y0 运行。运行中打开安全门，或者按急停 X2，' +
      '机器立即停止；重新关门后不会自动启动，必须再按 X1。门打开时报警灯 Y1 点亮。' +
      '急停按住不放时，按 X1 也不能启动。' +
      '真正的急停和安全门必须使用常闭触点和安全继电器，直接切断动力，不能只靠普通 PLC 程序。',
    remark: '启动条件中串入门开关和 M0 的常闭触点，保证每次运行都从一次新的启动开始。',
    rungs: [
      rung('start', '门关好才能启动', all(rising('X1'), 'X0', nc('M0')), set('M0')),
      rung('gate-open', '门打开立即停止', nc('X0'), rst('M0')),
      rung('emergency-stop', '急停', 'X2', rst('M0')),
      rung('y0-machine', '机器', 'M0', out('Y0')),
      rung('y1-alarm', '门未关报警', nc('X0'), out('Y1')),
    ],
  },
  {
    slug: '53-level-3stage-alarm',
    topic: '液位分段报警',
    text:
      'D0 存放液位，范围 0 到 100。低于 20 时低位报警 Y0 得电，20 到 79 时正常灯 Y1 得电，80 到 94 时高位预警 Y2 得电，' +
      '95 以上时溢出报警 Y3 得电。程序本身不写 D0，它开始时是 0。' +
      '要试别的液位，先停止仿真，新增一个梯级：X0 接通时用 MOV 把 50 送入 D0；再运行并点一下 X0。',
    remark: '相邻范围共用同一个界限值，一边用小于，另一边用大于等于，就不会重叠或漏掉。',
    rungs: [
      rung('y0-low', '低位报警', lt('D0', 20), out('Y0')),
      rung('y1-normal', '正常', all(ge('D0', 20), lt('D0', 80)), out('Y1')),
      rung('y2-high', '高位预警', all(ge('D0', 80), lt('D0', 95)), out('Y2')),
      rung('y3-overflow', '溢出报警', ge('D0', 95), out('Y3')),
    ],
  },
]
