// 01 to 16: contacts, coils and edges.
import { all, any, ctu, type Example, falling, nc, out, rising, rst, rung, set, ton } from './circuit.ts'

export const LOGIC: Example[] = [
  {
    slug: '01-contact-no-out',
    topic: '单个常开触点驱动线圈',
    text: '按住 X0，常开触点闭合，Y0 得电；松开 X0，Y0 立即断电。',
    remark: '这是最基本的梯形图：左边是条件，右边是结果。',
    rungs: [rung('', '', 'X0', out('Y0'))],
  },
  {
    slug: '02-contact-nc-out',
    topic: '单个常闭触点驱动线圈',
    text: '不按 X0 时常闭触点接通，Y0 得电；按住 X0，常闭触点断开，Y0 断电。',
    remark: '程序中的常闭触点只是把输入信号取反，与现场按钮接的是常开还是常闭触点是两回事。',
    rungs: [rung('', '', nc('X0'), out('Y0'))],
  },
  {
    slug: '03-series-and',
    topic: '两触点串联（AND逻辑）',
    text: 'X0 和 X1 串联，两个都闭合时 Y0 才得电，任意一个断开 Y0 就断电。',
    remark: '例如料仓有料，并且启动开关闭合，输送机才运行。',
    rungs: [rung('', '', all('X0', 'X1'), out('Y0'))],
  },
  {
    slug: '04-parallel-or',
    topic: '两触点并联（OR逻辑）',
    text: 'X0 和 X1 并联，任意一个闭合 Y0 就得电，两个都断开 Y0 才断电。',
    remark: '从两个地点启动同一台设备时用这种“或”逻辑。',
    rungs: [rung('', '', any('X0', 'X1'), out('Y0'))],
  },
  {
    slug: '05-series-parallel',
    topic: '串并联混合①：先并后串',
    text: 'X1 与 X2 先并联，再与 X0 串联。X0 闭合，并且 X1 或 X2 至少闭合一个时，Y0 得电。',
    remark: '试一试：只按 X0，或者只按 X1 和 X2，Y0 都不会动作。',
    rungs: [rung('', '', all('X0', any('X1', 'X2')), out('Y0'))],
  },
  {
    slug: '06-parallel-series',
    topic: '串并联混合②：先串后并',
    text: 'X0 与 X1 先串联，再与 X2 并联。X0 和 X1 都闭合，或者单独闭合 X2，Y0 都得电。',
    remark: '与上一例比较：同样三个触点，接法不同，逻辑就不同。',
    rungs: [rung('', '', any(all('X0', 'X1'), 'X2'), out('Y0'))],
  },
  {
    slug: '07-multi-coil',
    topic: '一个条件驱动多个线圈',
    text: '按住 X0，Y0、Y1、Y2 同时得电；松开 X0，三个输出同时断电。',
    remark: '多个线圈并联在同一个条件后面，不必把条件重复写三遍。',
    rungs: [rung('', '', 'X0', out('Y0'), out('Y1'), out('Y2'))],
  },
  {
    slug: '08-coil-as-contact',
    topic: '输出线圈的触点再驱动另一线圈',
    text: 'X0 闭合时 Y0 得电。第二行把 Y0 当作触点使用：Y0 得电并且 X1 闭合时，Y1 才得电。',
    remark: '线圈的触点可以在程序中反复使用，顺序启动就是这样实现的：先开 Y0，才能开 Y1。',
    rungs: [rung('', '', 'X0', out('Y0')), rung('', '', all('Y0', 'X1'), out('Y1'))],
  },
  {
    slug: '09-set-basic',
    topic: 'SET置位基础',
    text: '按一下 X0，Y0 置位并保持；松开 X0 后 Y0 仍然得电。本例没有复位，Y0 会一直保持到程序重新启动。',
    remark: '置位的输出必须在别处复位，做法见下一例。',
    rungs: [rung('', '', rising('X0'), set('Y0'))],
  },
  {
    slug: '10-set-rst-separate',
    topic: 'SET置位 + RST复位分开控制',
    text: '按一下 X0，Y0 置位并保持；按一下 X1，Y0 复位断电。两次按下之间 Y0 一直得电。',
    remark: '置位和复位成对出现，可以代替自锁电路。',
    rungs: [rung('set', '', rising('X0'), set('Y0')), rung('rst', '', rising('X1'), rst('Y0'))],
  },
  {
    slug: '11-out-vs-set',
    topic: 'OUT与SET的区别',
    text: '按住 X0，Y0 和 Y1 同时得电。松开 X0：Y0 由 OUT 驱动，立即断电；Y1 由 SET 置位，继续保持，按 X1 才复位。',
    remark: '需要“松手就停”用 OUT，需要“记住状态”用 SET 和 RST。',
    rungs: [
      rung('out-y0', '跟随条件', 'X0', out('Y0')),
      rung('set-y1', '置位后保持', 'X0', set('Y1')),
      rung('rst-y1', '复位', rising('X1'), rst('Y1')),
    ],
  },
  {
    slug: '12-rst-timer-counter',
    topic: 'RST复位定时器与计数器',
    text:
      '按住 X0，定时器 T0 计时 3 秒后 Y0 得电；这时按 X1 复位 T0，Y0 断电并重新计时。' +
      '按 X3 五次，计数器 C0 计满，Y1 得电；按 X2 把 C0 清零，Y1 断电。',
    remark: '计数器不会自己清零，计满后必须用 RST 复位才能重新计数。',
    rungs: [
      rung('ton', '计时', 'X0', ton('T0', 3000)),
      rung('y0-output', '时间到', 'T0', out('Y0')),
      rung('rst-timer', '定时器复位', rising('X1'), rst('T0')),
      rung('count', '按一次计一次', rising('X3'), ctu('C0', 5)),
      rung('y1-output', '计满', 'C0', out('Y1')),
      rung('rst-counter', '计数器清零', rising('X2'), rst('C0')),
    ],
  },
  {
    slug: '13-rising-edge',
    topic: '上升沿脉冲（按下瞬间触发一次）',
    text: '按下 X0 的瞬间 M0 置位，Y0 得电并保持；一直按住也只触发一次。按 X1 复位 M0，Y0 断电。',
    remark: '上升沿触点只在信号由断到通的那个扫描周期接通。',
    rungs: [
      rung('set', '按下瞬间置位', rising('X0'), set('M0')),
      rung('y0-output', '输出', 'M0', out('Y0')),
      rung('rst', '复位', rising('X1'), rst('M0')),
    ],
  },
  {
    slug: '14-falling-edge',
    topic: '下降沿脉冲（松开瞬间触发一次）',
    text: '按住 X0 时没有反应，松开 X0 的瞬间 M10 置位，Y0 得电并保持。按 X1 复位 M10，Y0 断电。',
    remark: '下降沿触点只在信号由通到断的那个扫描周期接通。',
    rungs: [
      rung('set', '松开瞬间置位', falling('X0'), set('M10')),
      rung('y0-output', '输出', 'M10', out('Y0')),
      rung('rst', '复位', rising('X1'), rst('M10')),
    ],
  },
  {
    slug: '15-edge-set-rst',
    topic: '上升沿置位、下降沿复位',
    text: '按下 X0 的瞬间 Y0 置位，松开 X0 的瞬间 Y0 复位，所以 Y0 看起来跟随按钮通断。',
    remark: '效果与普通触点加 OUT 相同，但分成了两个可以单独修改的动作。',
    rungs: [rung('set', '按下置位', rising('X0'), set('Y0')), rung('rst', '松开复位', falling('X0'), rst('Y0'))],
  },
  {
    slug: '16-edge-count',
    topic: '上升沿计数（按5次Y0得电）',
    text: '每按一次 X0，计数器 C0 加 1，按满 5 次后 Y0 得电。按 X1 清零，Y0 断电，可以重新计数。',
    remark: '打开监控可以看到 C0 的当前值逐次增加。',
    rungs: [
      rung('count', '按一次计一次', rising('X0'), ctu('C0', 5)),
      rung('y0-output', '计满输出', 'C0', out('Y0')),
      rung('reset', '清零', rising('X1'), rst('C0')),
    ],
  },
]
