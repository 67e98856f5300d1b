/*
 * Describes a reversing starter in which two contactors feed one motor, the second with L1 and L3
 * exchanged on its outgoing side, and each keeps the other's coil circuit open while it is pulled
 * in. The power wires, the devices and the drawing come from the shared reversing module, and the
 * control wires are spelled out here.
 */
import type { ExerciseSource } from '#content/exercises/exercise.ts'
import {
  DRAWN_SWAPPED_BEHIND,
  drawnInterlock,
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
 * While KM1 is in, a push of SB3 gets as far as KM2.54 and ends at the open KM1.61-62, so the
 * second proof step shows no change. SB1 drops KM1, that contact closes, and SB3 then works. In
 * the mistake KM2.2 lands on KM1.2, where KM2.6 already is, so L1 and L3 meet there once KM2 pulls
 * in, and QF trips. The captions for KM2 stand between the two spreads because its power wires
 * come before those of the stop button.
 */
export const reversing: ExerciseSource = {
  key: 'exam-reversing',
  type: 4,
  title: '三相异步电动机正反转',
  desc: '两个接触器换相，常闭触头互锁，改变转向要先停止。',
  level: 4,
  info: `
## 任务

按 SB2 正转，按 SB3 反转，按 SB1 停止。正转时按 SB3 不起作用，要先停下来再反转。

## 怎么接

- KM1 按 L1、L2、L3 的顺序给电动机供电；KM2 把 **L1 和 L3 对调**，L2 不变。
- 对调在 KM2 的出线侧做：KM2 的 2 接 KM1 的 6，KM2 的 6 接 KM1 的 2。
- 自锁：KM1 的 53、54 与 SB2 并联，KM2 的 53、54 与 SB3 并联。
- 互锁：KM2 的常闭 61、62 串在 KM1 线圈前，KM1 的常闭 61、62 串在 KM2 线圈前。

## 为什么

任意对调两根相线，电动机就反转。两个接触器如果同时吸合，L1 和 L3 会直接短路。有了互锁，一个吸合，另一个的线圈回路就断开。

## 容易接错

KM2 的 2 接 KM1 的 6，不要接到 KM1 的 2。接错以后，L1 和 L3 都通到同一个端子，KM2 一吸合就**相间短路**，QF 跳闸。

${BEFORE_WIRING}`,
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: REVERSING_DEVICES,
    wires: [
      ...SWAPPED_BEHIND,
      ...TO_START_BUTTON,
      'SB2.24/NO KM1.54/NO',
      'KM1.54/NO KM2.61/NC',
      'KM2.62/NC KM1.A1',
      'SB2.23/NO SB3.23/NO',
      'SB3.24/NO KM2.54/NO',
      'KM2.54/NO KM1.61/NC',
      'KM1.62/NC KM2.A1',
      'SB3.23/NO KM1.53/NO',
      'KM1.53/NO KM2.53/NO',
      'KM2.A2 KM1.A2',
      'KM1.A2 N',
    ],
  },
  schematic: drawnInterlock(DRAWN_SWAPPED_BEHIND),
  proof: [
    ['QF, SB2', 'KM1 down, KM2 up, M forward'],
    ['SB3', 'KM1 down, KM2 up, M forward'],
    ['SB1, SB3', 'KM1 up, KM2 down, M reverse'],
    ['SB1', 'KM1 up, KM2 up, M stop'],
  ],
  mistake: ['KM2.2/T1 KM1.6/T3', 'KM2.2/T1 KM1.2/T1', [['QF, SB3', 'QF off, M stop']]],
  film: {
    wiring: {
      ...FILMED_MAIN_CIRCUIT,
      'KM1.1/L1 KM2.1/L1': 'KM2 的进线和 KM1 一一对应',
      'KM2.2/T1 KM1.6/T3': '反转：对调任意两根相线。这里在 KM2 的出线侧对调 L1 和 L3',
      ...FILMED_STOP,
      'SB2.24/NO KM1.54/NO': '自锁：53、54 和起动按钮并联，松手也不停',
      'KM1.54/NO KM2.61/NC': '互锁：KM1 线圈前串 KM2 的常闭，KM2 吸合时它就断开',
      'KM2.54/NO KM1.61/NC': '反转一侧也一样，串 KM1 的常闭',
      'SB3.23/NO KM1.53/NO': '自锁的另一端：两个 53 都接到按钮前',
    },
    proof: [
      '按 SB2：KM1 吸合，正转',
      '正转时按 SB3 不起作用：互锁断开了 KM2 的线圈',
      '先按 SB1 停下，再按 SB3：反转',
      '按 SB1：停',
    ],
    mistake: ['KM2 的 2 接到了 KM1 的 2，没有对调', 'KM2 一吸合，L1 和 L3 就相间短路，QF 跳闸'],
  },
}
