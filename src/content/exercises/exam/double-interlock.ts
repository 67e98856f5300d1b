/*
 * Holds the reversing exercise in which each start button also breaks the line of the other
 * direction. Devices, the phase exchange and the interlocked drawing are shared through
 * reversing.ts, and the stop line through starter.ts; the two coil lines are written out here.
 * Each coil line passes the opposite button first and the opposite contactor second, so a change
 * to one direction normally needs its mirror image in the other.
 */
import type { ExerciseSource } from '#content/exercises/exercise.ts'
import {
  DRAWN_SWAPPED_BEHIND,
  drawnInterlockWith,
  REVERSING_DEVICES,
  SWAPPED_BEHIND,
} from '#content/exercises/reversing.ts'
import {
  BEFORE_WIRING,
  FILMED_MAIN_CIRCUIT,
  FILMED_STOP,
  MOTOR_SUPPLY,
  TO_START_BUTTON,
} from '#content/exercises/starter.ts'

/**
 * The holding contacts join ahead of the opposite button's 11. Pressing SB3 therefore also breaks
 * the current that holds KM1; joined behind 12, it would keep KM1 in, and the contact 61-62 of KM1
 * would keep KM2 out. In the mistake SB3.11 has no wire, so KM1 gets no current. Pressing SB2 does
 * not pull in KM2 either, although its 24 now reaches 11, because the same press opens 11-12.
 */
export const doubleInterlock: ExerciseSource = {
  key: 'exam-double-interlock',
  type: 4,
  title: '正反转（按钮、接触器双重互锁）',
  desc: '按钮的常闭触头也参加互锁，不按停止就能直接换向。',
  level: 5,
  info: `
## 任务

按 SB2 正转，按 SB3 直接改为反转，再按 SB2 又改为正转。按 SB1 停止。

## 怎么接

- 主电路和“三相异步电动机正反转”一样，KM2 把 L1 和 L3 对调。
- 正转线圈回路：SB2 常开 → **SB3 常闭** → KM2 常闭 → KM1 线圈。
- 反转线圈回路：SB3 常开 → **SB2 常闭** → KM1 常闭 → KM2 线圈。
- 自锁触头接在按钮常开的两端，不要把常闭也包进去。

## 为什么

按下 SB3，它的常闭先断开 KM1，KM1 释放后自己的常闭才闭合，KM2 才能吸合。两道互锁，坏一道还有一道：触头熔焊时，只靠按钮互锁仍会短路，所以接触器互锁不能省。

## 容易接错

从 KM1 的 54 出来的线应接 SB3 的 11，也就是**对方**按钮的常闭。接成自己的按钮 SB2 的 11，KM1 线圈前就断了线，按 SB2 电动机不动，只能反转。

换向时电流很大，大电动机和带惯性的机械应先停再反。

${BEFORE_WIRING}`,
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: REVERSING_DEVICES,
    wires: [
      ...SWAPPED_BEHIND,
      ...TO_START_BUTTON,
      'SB2.24/NO KM1.54/NO',
      'KM1.54/NO SB3.11/NC',
      'SB3.12/NC KM2.61/NC',
      'KM2.62/NC KM1.A1',
      'SB2.23/NO SB3.23/NO',
      'SB3.24/NO KM2.54/NO',
      'KM2.54/NO SB2.11/NC',
      'SB2.12/NC KM1.61/NC',
      'KM1.62/NC KM2.A1',
      'SB3.23/NO KM1.53/NO',
      'KM1.53/NO KM2.53/NO',
      'KM2.A2 KM1.A2',
      'KM1.A2 N',
    ],
  },
  schematic: drawnInterlockWith('button_nc', 'SB3 nc', 'SB2 nc', DRAWN_SWAPPED_BEHIND),
  proof: [
    ['QF, SB2', 'KM1 down, KM2 up, M forward'],
    ['SB3', 'KM1 up, KM2 down, M reverse'],
    ['SB2', 'KM1 down, KM2 up, M forward'],
    ['SB1', 'KM1 up, KM2 up, M stop'],
  ],
  mistake: [
    'KM1.54/NO SB3.11/NC',
    'KM1.54/NO SB2.11/NC',
    [
      ['QF, SB2', 'KM1 up, KM2 up, M stop'],
      ['SB3', 'KM1 up, KM2 down, M reverse'],
    ],
  ],
  film: {
    wiring: {
      ...FILMED_MAIN_CIRCUIT,
      'KM1.1/L1 KM2.1/L1': 'KM2 的进线和 KM1 一一对应',
      'KM2.2/T1 KM1.6/T3': '反转：对调任意两根相线。这里在 KM2 的出线侧对调 L1 和 L3',
      ...FILMED_STOP,
      'SB2.24/NO KM1.54/NO': '正转线圈前有两道互锁：对方按钮的常闭，对方接触器的常闭',
      'SB3.24/NO KM2.54/NO': '反转一侧也是两道：触头熔焊时，靠接触器互锁挡住短路',
      'SB3.23/NO KM1.53/NO': '两个 53 都接到按钮前：松手后各自保持',
    },
    proof: ['按 SB2：正转', '直接按 SB3：常闭先断开 KM1，KM2 再吸合，反转', '再按 SB2：又换回正转', '按 SB1：停'],
    mistake: ['KM1 的 54 接到了自己按钮 SB2 的常闭', 'KM1 线圈前断了线：按 SB2 不动，只能反转'],
  },
}
