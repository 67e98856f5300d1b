// 17 to 31: timers, counters and data words.
import {
  all,
  ctd,
  ctu,
  ctud,
  dec,
  type Example,
  eq,
  ge,
  gt,
  inc,
  le,
  lt,
  mov,
  nc,
  out,
  rising,
  rst,
  rung,
  set,
  tof,
  ton,
  tonr,
} from './circuit.ts'

export const TIMERS_COUNTERS: Example[] = [
  {
    slug: '17-ton-basic',
    topic: '通电延时定时器基础',
    text: '按住 X0，定时器 T0 开始计时，1 秒后触点接通，Y0 得电。不到 1 秒就松开，计时清零，Y0 不动作。',
    remark: '可以用来滤掉短暂的误触发信号。',
    rungs: [rung('ton', '延时 1 秒', 'X0', ton('T0', 1000)), rung('y0-output', '时间到', 'T0', out('Y0'))],
  },
  {
    slug: '18-tof-basic',
    topic: '断电延时（FX用TON实现）',
    text:
      '按下 X0，M0 置位，Y0 立即得电。松开 X0 后 T0 开始计时，3 秒后 M0 复位，Y0 断电；' +
      '3 秒内再次按下 X0，计时重新开始。',
    remark: 'FX 标准指令中没有断电延时定时器 TOF，这里用置位、通电延时和复位组合出同样的效果。',
    rungs: [
      rung('set', '立即接通', 'X0', set('M0')),
      rung('ton', '松开后计时', all(nc('X0'), 'M0'), ton('T0', 3000)),
      rung('rst', '时间到关断', 'T0', rst('M0')),
      rung('y0-output', '输出', 'M0', out('Y0')),
    ],
    siemens: {
      topic: '断电延时定时器TOF基础',
      text:
        '按下 X0，断电延时定时器 T32 的触点立即接通，Y0 得电。松开 X0 后开始计时，3 秒后触点断开，Y0 断电。' +
        'T32 的时基是 1 ms，3 秒对应预设值 3000。',
      rungs: [rung('tof', '松开后延时 3 秒', 'X0', tof('T32', 3000)), rung('y0-output', '输出', 'T32', out('Y0'))],
    },
  },
  {
    slug: '19-tonr-basic',
    topic: '带外部复位的定时器',
    text: '按住 X0 满 5 秒，T0 的触点接通，Y0 得电。按 X1 复位 T0，Y0 断电；X0 仍按住时重新计时。',
    remark: 'FX 标准指令中没有 TONR：这里的 T0 在 X0 断开时清零，不会累计。需要累计时间时使用累计型定时器 T250。',
    rungs: [
      rung('ton', '计时 5 秒', 'X0', ton('T0', 5000)),
      rung('reset', '复位', rising('X1'), rst('T0')),
      rung('y0-output', '时间到', 'T0', out('Y0')),
    ],
    siemens: {
      topic: '保持型定时器TONR基础',
      text:
        '按住 X0，保持型定时器 T64 计时；松开时当前值保留，再次按下接着累计，总共满 5 秒后 Y0 得电。' +
        '按 X1 复位 T64，Y0 断电。T64 的时基是 1 ms，5 秒对应预设值 5000。',
      rungs: [
        rung('tonr', '累计 5 秒', 'X0', tonr('T64', 5000)),
        rung('reset', '复位', rising('X1'), rst('T64')),
        rung('y0-output', '时间到', 'T64', out('Y0')),
      ],
    },
  },
  {
    slug: '20-timer-cascade',
    topic: '定时器串级（延长定时）',
    text: '按住 X0，T0 先计时 5 秒；T0 到时后 T1 再计时 5 秒。从按下 X0 算起 10 秒后 Y0 得电。松开 X0 全部清零。',
    remark: '单个定时器时间不够长时，可以这样一级接一级。',
    rungs: [
      rung('first', '第一级 5 秒', 'X0', ton('T0', 5000)),
      rung('second', '第二级 5 秒', 'T0', ton('T1', 5000)),
      rung('y0-output', '共 10 秒', 'T1', out('Y0')),
    ],
  },
  {
    slug: '21-timer-blink',
    topic: '双定时器闪烁电路',
    text: '按住 X0，Y0 熄灭 0.5 秒、点亮 0.5 秒，以 1 秒为周期闪烁；松开 X0 停止闪烁。',
    remark: 'T1 到时后切断 T0，两个定时器互相触发，循环不止。改变两个时间就能改变亮灭比例。',
    rungs: [
      rung('off-time', '熄灭时间', all('X0', nc('T1')), ton('T0', 500)),
      rung('on-time', '点亮时间', 'T0', ton('T1', 500)),
      rung('y0-output', '闪烁输出', 'T0', out('Y0')),
    ],
  },
  {
    slug: '22-timer-limited-pulse',
    topic: '固定宽度脉冲',
    text: '每按一次 X0，Y0 得电 0.2 秒后自动断电，按住多久都一样。',
    remark: '适合给电磁阀或打标机一个长度固定的动作信号。',
    rungs: [
      rung('set', '触发', rising('X0'), set('M0')),
      rung('ton', '脉冲宽度', 'M0', ton('T0', 200)),
      rung('rst', '时间到结束', 'T0', rst('M0')),
      rung('y0-output', '输出', 'M0', out('Y0')),
    ],
  },
  {
    slug: '23-ctu-basic',
    topic: '增计数器基础',
    text: 'X0 每闭合一次，计数器 C0 加 1；一直闭合只计一次。计到 5 时 Y0 得电。按 X1 清零。',
    remark: '计数器自己识别输入由断到通的变化，所以普通常开触点就够了。',
    rungs: [
      rung('count', '计数', 'X0', ctu('C0', 5)),
      rung('y0-output', '计满输出', 'C0', out('Y0')),
      rung('reset', '清零', rising('X1'), rst('C0')),
    ],
  },
  {
    slug: '24-ctd-basic',
    topic: '减计数（FX用DEC实现）',
    text:
      '按 X0 把 5 装入 D0，每按一次 X1，D0 减 1，减到 0 时 Y0 得电，并且不再继续减。' +
      '程序刚启动时 D0 是 0，Y0 已经得电，先按 X0 装入数值。',
    remark: 'FX 标准指令中没有减计数器 CTD，这里用数据寄存器和减 1 指令代替。',
    rungs: [
      rung('load', '装入 5', rising('X0'), mov(5, 'D0')),
      rung('count-down', '大于 0 才减', all(rising('X1'), gt('D0', 0)), dec('D0')),
      rung('y0-output', '减到 0', eq('D0', 0), out('Y0')),
    ],
    siemens: {
      topic: '减计数器CTD基础',
      text: '按 X1 装载预设值 5，X0 每闭合一次 C0 减 1，减到 0 时 Y0 得电。再按 X1 重新装载，Y0 断电。',
      rungs: [
        rung('count-down', 'X1 接装载端 LD', 'X0', ctd('C0', 5, { LD: 'X1' })),
        rung('y0-output', '减到 0', 'C0', out('Y0')),
      ],
    },
  },
  {
    slug: '25-ctud-basic',
    topic: '加减计数（FX用INC/DEC实现）',
    text: '按 X0 使 D0 加 1，按 X1 使 D0 减 1（不会小于 0），按 X2 清零。D0 大于等于 5 时 Y0 得电。',
    remark: 'FX 标准指令中没有加减计数器 CTUD，这里用加 1 和减 1 指令代替。停车场车位统计就是这种用法。',
    rungs: [
      rung('count-up', '加 1', rising('X0'), inc('D0')),
      rung('count-down', '大于 0 才减', all(rising('X1'), gt('D0', 0)), dec('D0')),
      rung('clear', '清零', rising('X2'), mov(0, 'D0')),
      rung('y0-output', '达到 5', ge('D0', 5), out('Y0')),
    ],
    siemens: {
      topic: '加减计数器CTUD基础',
      text: 'X0 每闭合一次 C0 加 1，X1 每闭合一次 C0 减 1，X2 闭合时清零。C0 的当前值大于等于 5 时 Y0 得电。',
      rungs: [
        rung('count', 'X1 接减计数端 CD，X2 接复位端 R', 'X0', ctud('C0', 5, { CD: 'X1', R: 'X2' })),
        rung('y0-output', '达到 5', 'C0', out('Y0')),
      ],
    },
  },
  {
    slug: '26-counter-auto-reset',
    topic: '计数器自动复位',
    text: 'X0 闭合 5 次后 C0 计满，Y0 得电；1 秒后 T0 把 C0 清零，Y0 断电，开始下一轮计数。',
    remark: '装箱机每满 5 件推出一次，用的就是这种循环。',
    rungs: [
      rung('count', '计数', 'X0', ctu('C0', 5)),
      rung('ton', '计满后保持 1 秒', 'C0', ton('T0', 1000)),
      rung('reset', '自动清零', 'T0', rst('C0')),
      rung('y0-output', '计满输出', 'C0', out('Y0')),
    ],
  },
  {
    slug: '27-counter-compare-stage',
    topic: '计数值分段控制',
    text: 'X0 闭合 1 到 3 次时 Y0 得电，4 到 6 次时 Y1 得电，第 7 次计数器清零，重新开始。',
    remark: '比较触点直接读取计数器的当前值，一个计数器就能控制多个阶段。',
    rungs: [
      rung('count', '计数', 'X0', ctu('C0', 7)),
      rung('first-stage', '第一段', all(ge('C0', 1), le('C0', 3)), out('Y0')),
      rung('second-stage', '第二段', all(ge('C0', 4), le('C0', 6)), out('Y1')),
      rung('reset', '第 7 次清零', 'C0', rst('C0')),
    ],
  },
  {
    slug: '28-mov-basic',
    topic: 'MOV数据传送基础',
    text: '按 X0 把常数 100 送入 D0，再按 X1 把 D0 的内容送入 D1。D1 大于等于 100 时 Y0 得电。',
    remark: '传送是复制：D0 的内容不会消失。',
    rungs: [
      rung('constant', '常数送入', rising('X0'), mov(100, 'D0')),
      rung('copy', '复制', rising('X1'), mov('D0', 'D1')),
      rung('y0-output', '检查结果', ge('D1', 100), out('Y0')),
    ],
  },
  {
    slug: '29-inc-dec-basic',
    topic: '加1与减1指令',
    text: '按 X0 使 D0 加 1，按 X1 使 D0 减 1，按 X2 清零。D0 大于等于 5 时 Y0 得电，小于等于 0 时 Y1 得电。',
    remark: '这里用上升沿触点，否则按住按钮时每个扫描周期都会加一次。',
    rungs: [
      rung('up', '加 1', rising('X0'), inc('D0')),
      rung('down', '减 1', rising('X1'), dec('D0')),
      rung('clear', '清零', rising('X2'), mov(0, 'D0')),
      rung('upper-limit', '上限', ge('D0', 5), out('Y0')),
      rung('lower-limit', '下限', le('D0', 0), out('Y1')),
    ],
  },
  {
    slug: '30-compare-direct',
    topic: '比较触点直接驱动输出',
    text: '按 X0 使 D0 加 1，按 X1 清零。D0 小于 5 时 Y0 得电，大于等于 5 时 Y1 得电。',
    remark: '两个比较条件互补，任何时候都恰好有一个输出得电。',
    rungs: [
      rung('up', '加 1', rising('X0'), inc('D0')),
      rung('clear', '清零', rising('X1'), mov(0, 'D0')),
      rung('low', '数值偏低', lt('D0', 5), out('Y0')),
      rung('high', '数值达到', ge('D0', 5), out('Y1')),
    ],
  },
  {
    slug: '31-mov-mode-select',
    topic: '用MOV选择运行模式',
    text: '按 X0 选择手动模式（D0 等于 1，Y0 得电），按 X1 选择自动模式（D0 等于 2，Y1 得电），按 X2 停止（D0 等于 0）。',
    remark: '用一个数据字保存模式，各种模式不可能同时有效。',
    rungs: [
      rung('manual', '手动', rising('X0'), mov(1, 'D0')),
      rung('auto', '自动', rising('X1'), mov(2, 'D0')),
      rung('stop', '停止', rising('X2'), mov(0, 'D0')),
      rung('manual-lamp', '手动指示', eq('D0', 1), out('Y0')),
      rung('auto-lamp', '自动指示', eq('D0', 2), out('Y1')),
    ],
  },
]
