// 32 to 41: latches, interlocks, sequences and motor circuits.
import { all, any, type Example, nc, out, rising, rst, rung, set, ton } from './circuit.ts'

const FORWARD_REVERSE = [
  rung('forward', '正转自锁，反转时不能启动', all(any('X0', 'M0'), nc('X2'), nc('M1')), out('M0')),
  rung('reverse', '反转自锁，正转时不能启动', all(any('X1', 'M1'), nc('X2'), nc('M0')), out('M1')),
]

export const MOTORS: Example[] = [
  {
    slug: '32-self-lock',
    topic: '自锁电路（启动、保持、停止）',
    text:
      '按一下启动按钮 X0，M0 得电并通过自己的触点保持，Y0 得电；松开 X0 仍然运行。按停止按钮 X1，Y0 断电。' +
      '本例的停止按钮接常开触点。实际设备的停止按钮应接常闭触点，断线时也能停车，这时程序中的 X1 改用常开触点。',
    remark: '停电后 M0 断开，来电时设备不会自行启动，这是自锁电路的优点。',
    rungs: [
      rung('self-lock', '启动、保持、停止', all(any('X0', 'M0'), nc('X1')), out('M0')),
      rung('y0-output', '输出', 'M0', out('Y0')),
    ],
  },
  {
    slug: '33-interlock',
    topic: '互锁电路',
    text: '按住 X0，Y0 得电；按住 X1，Y1 得电。一个输出得电时另一个被锁住，两个按钮同时按住也只有先动作的那个有效。',
    remark: '凡是不能同时得电的两个输出，都要互相串入对方的常闭触点。',
    rungs: [
      rung('first', 'Y1 得电时锁住', all('X0', nc('Y1')), out('Y0')),
      rung('second', 'Y0 得电时锁住', all('X1', nc('Y0')), out('Y1')),
    ],
  },
  {
    slug: '34-priority-set',
    topic: '置位优先',
    text: '按 X0 置位 M0，Y0 得电；按 X1 复位，Y0 断电。两个按钮在同一个扫描周期按下时，写在后面的置位有效，Y0 得电。',
    remark: '程序从上到下执行，同一个元件以最后一次写入为准。',
    rungs: [
      rung('rst', '先执行复位', rising('X1'), rst('M0')),
      rung('set', '后执行置位，优先', rising('X0'), set('M0')),
      rung('y0-output', '输出', 'M0', out('Y0')),
    ],
  },
  {
    slug: '35-priority-rst',
    topic: '复位优先',
    text: '按 X0 置位 M0，Y0 得电；按 X1 复位，Y0 断电。两个按钮在同一个扫描周期按下时，写在后面的复位有效，Y0 不得电。',
    remark: '控制机械设备时应当选择复位优先，让停止总是胜过启动。',
    rungs: [
      rung('set', '先执行置位', rising('X0'), set('M0')),
      rung('rst', '后执行复位，优先', rising('X1'), rst('M0')),
      rung('y0-output', '输出', 'M0', out('Y0')),
    ],
  },
  {
    slug: '36-one-shot',
    topic: '单次触发（解锁前只响应一次）',
    text: '第一次按 X0，M0 置位，Y0 得电；之后再按 X0 都无效。按 X1 解锁后才能再次触发。',
    remark: '抢答器就是这样工作的：先按下的有效，主持人复位后才能开始下一轮。',
    rungs: [
      rung('set', '未触发时才有效', all(rising('X0'), nc('M0')), set('M0')),
      rung('unlock', '解锁', rising('X1'), rst('M0')),
      rung('y0-output', '输出', 'M0', out('Y0')),
    ],
  },
  {
    slug: '37-sequence-step',
    topic: '三步顺序控制',
    text:
      '依次按 X0、X1、X2，Y0、Y1、Y2 逐个得电，每进入下一步，上一步自动断电。顺序按错没有反应。' +
      '按 X3 全部复位，重新开始。',
    remark: 'M0、M1、M2 各代表一步，同一时刻只有一步有效，这是顺序控制的基本方法。',
    rungs: [
      rung('step-1', '没有任何一步时进入第一步', all(rising('X0'), nc('M0'), nc('M1'), nc('M2')), set('M0')),
      rung('step-2', '第一步转到第二步', all(rising('X1'), 'M0'), set('M1'), rst('M0')),
      rung('step-3', '第二步转到第三步', all(rising('X2'), 'M1'), set('M2'), rst('M1')),
      rung('reset', '全部复位', rising('X3'), rst('M0'), rst('M1'), rst('M2')),
      rung('y0-output', '第一步', 'M0', out('Y0')),
      rung('y1-output', '第二步', 'M1', out('Y1')),
      rung('y2-output', '第三步', 'M2', out('Y2')),
    ],
  },
  {
    slug: '38-start-stop-timer',
    topic: '启动后定时自动停止',
    text: '按 X0 启动，Y0 得电，运行 5 秒后自动停止。运行中按 X1 可以提前停止。',
    remark: '搅拌、清洗这类按时间完成的工序常用这种电路。',
    rungs: [
      rung('start', '启动', rising('X0'), set('M0')),
      rung('stop', '提前停止', rising('X1'), rst('M0')),
      rung('ton', '运行时间', 'M0', ton('T0', 5000)),
      rung('time-up', '时间到停止', 'T0', rst('M0')),
      rung('y0-output', '输出', 'M0', out('Y0')),
    ],
  },
  {
    slug: '39-forward-reverse',
    topic: '正反转控制（自锁+互锁）',
    text:
      '按 X0 正转，Y0 得电并保持；按 X1 反转，Y1 得电并保持；按 X2 停止。运行中按另一个方向无效，必须先停止再换向。' +
      '程序互锁不能代替接触器之间的接线互锁，见例 41。',
    remark: 'M0 和 M1 互相串入对方的常闭触点，程序就不会同时接通两个方向。',
    rungs: [
      ...FORWARD_REVERSE,
      rung('y0-output', '正转输出', 'M0', out('Y0')),
      rung('y1-output', '反转输出', 'M1', out('Y1')),
    ],
  },
  {
    slug: '40-motor-start-stop',
    topic: '电动机启停（带过载保护）',
    text:
      '按 X0 启动，Y0 接通接触器并保持；按 X1 停止。热继电器的常开触点接 X2，过载时接通：Y0 立即断电，报警灯 Y1 点亮，' +
      '过载解除后需要重新启动。实际接线中，热继电器的常闭触点还应串在接触器线圈回路里，不依赖程序也能停车；' +
      '停止按钮应接常闭触点，见例 32。',
    remark: '停止和过载信号都串联在自锁触点后面，任何一个动作都能断开自锁。',
    rungs: [
      rung('run', '启动、保持，停止或过载时断开', all(any('X0', 'M0'), nc('X1'), nc('X2')), out('M0')),
      rung('y0-output', '接触器', 'M0', out('Y0')),
      rung('y1-alarm', '过载报警', 'X2', out('Y1')),
    ],
  },
  {
    slug: '41-motor-forward-reverse',
    topic: '电动机正反转完整电路（双重互锁）',
    text:
      '按 X0 正转，Y0 得电；按 X1 反转，Y1 得电；按 X2 停止，换向前必须先停止。' +
      '运行标志 M0、M1 之间有互锁，输出 Y0、Y1 之前再互锁一次。' +
      '程序互锁不能代替接线：两个接触器的常闭辅助触点仍要互相串入对方的线圈回路，防止触点粘连时相间短路。',
    remark: '与例 39 比较，多出的一层互锁在输出之前。',
    rungs: [
      ...FORWARD_REVERSE,
      rung('y0-output', '正转接触器', all('M0', nc('M1')), out('Y0')),
      rung('y1-output', '反转接触器', all('M1', nc('M0')), out('Y1')),
    ],
  },
]
