/*
 * Data for a worktable that reverses by itself at each end of its travel. Only the panel's control
 * wires are spelled out here; the main circuit, the common devices and the whole drawing come from
 * the shared reversing pieces. Each direction has its own branch, and a travel switch breaks one
 * branch while feeding the other.
 */
import type { ExerciseSource } from '#content/exercises/exercise.ts'
import {
  DRAWN_SWAPPED_BEFORE,
  drawnBackAndForth,
  REVERSING_DEVICES,
  SWAPPED_BEFORE,
} from '#content/exercises/reversing.ts'
import { BEFORE_WIRING, FILMED_MAIN_CIRCUIT, FILMED_STOP, MOTOR_SUPPLY } from '#content/exercises/starter.ts'

/**
 * KM1's branch runs SB2.24, SQ1.11-12, SQ3.11-12, KM2.61-62, KM1.A1, and KM2's mirrors it through
 * SQ2, SQ4 and KM1.61-62. Pressing SQ1 opens 11-12 and closes 13-14 across SB3, but KM2 can pull
 * in only once KM1 has released and closed 61-62. SQ3 sits in KM1's branch alone, so SB3 can still
 * drive the table back. In the mistake SQ3 is fed from SQ1.11, so SQ1 cannot drop KM1, whose open
 * 61-62 keeps KM2 out until SQ3 stops the motor.
 */
export const shuttle: ExerciseSource = {
  key: 'common-shuttle',
  type: 1,
  title: '自动往返',
  desc: '工作台碰到行程开关就换向，两端再加极限保护。',
  level: 5,
  info: `
## 任务

按 SB2，工作台向右走；碰到 SQ1 自动向左，碰到 SQ2 又向右，来回运动，直到按 SB1。SQ1、SQ2 失灵时，极限开关 SQ3、SQ4 使它停下。

## 怎么接

- 主电路：KM1 相序不变，KM2 在进线侧对调 L1 和 L3。
- 两个接触器各自自锁，并把对方的常闭串在自己的线圈前，作**互锁**。
- **常闭停本方向**：SQ1 串在 KM1 的回路里，SQ2 串在 KM2 的回路里。
- **常开起动反方向**：SQ1 的 13、14 与 SB3 并联，SQ2 的 13、14 与 SB2 并联。
- 极限开关只用常闭：SQ3 串在 SQ1 之后，SQ4 串在 SQ2 之后。

## 为什么

挡块压下 SQ1，常闭先断开，KM1 释放；常开后闭合，KM2 吸合并自锁，工作台往回走。极限开关装在换向开关的外侧，平时碰不到。

## 容易接错

从 SQ1 的 **12** 出来再接 SQ3。如果接在 11 上，SQ1 断不开 KM1，互锁又不让 KM2 吸合：工作台**到了不换向**，一直走到 SQ3 才停。

换向时电流大，不能太频繁。检修前断开 QF，并验电。

${BEFORE_WIRING}`,
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      ...REVERSING_DEVICES,
      SQ4: 'LimitCompSwitchSprite',
      SQ2: 'LimitCompSwitchSprite',
      SQ1: 'LimitCompSwitchSprite',
      SQ3: 'LimitCompSwitchSprite',
    },
    wires: [
      ...SWAPPED_BEFORE,
      ...['QF.2 FR.95/NC', 'FR.96/NC SB1.11/NC', 'SB1.12/NC KM1.53/NO', 'SB1.12/NC SB2.23/NO'],
      ...['SB2.23/NO SB3.23/NO', 'SB3.23/NO SQ1.13/NO', 'SQ1.13/NO SQ2.13/NO', 'KM1.53/NO KM2.53/NO'],
      ...['SB2.24/NO SQ1.11/NC', 'SB2.24/NO KM1.54/NO', 'SQ1.11/NC SQ2.14/NO', 'SQ1.12/NC SQ3.11/NC'],
      ...['SQ3.12/NC KM2.61/NC', 'KM2.62/NC KM1.A1', 'SB3.24/NO SQ1.14/NO', 'SB3.24/NO KM2.54/NO'],
      ...['SQ1.14/NO SQ2.11/NC', 'SQ2.12/NC SQ4.11/NC', 'SQ4.12/NC KM1.61/NC', 'KM1.62/NC KM2.A1'],
      ...['KM2.A2 KM1.A2', 'KM1.A2 N'],
    ],
  },
  schematic: drawnBackAndForth(DRAWN_SWAPPED_BEFORE),
  proof: [
    ['QF, SB2', 'KM1 down, KM2 up, M forward'],
    ['SQ1', 'KM1 up, KM2 down, M reverse'],
    ['SQ2', 'KM1 down, KM2 up, M forward'],
    ['SQ3', 'KM1 up, KM2 up, M stop'],
    ['SB3', 'KM1 up, KM2 down, M reverse'],
    ['SB1', 'KM1 up, KM2 up, M stop'],
  ],
  mistake: [
    'SQ1.12/NC SQ3.11/NC',
    'SQ1.11/NC SQ3.11/NC',
    [
      ['QF, SB2', 'M forward'],
      ['SQ1', 'M forward'],
      ['SQ3', 'M stop'],
    ],
  ],
  film: {
    wiring: {
      ...FILMED_MAIN_CIRCUIT,
      'KM1.1/L1 KM2.5/L3': '向左：在 KM2 的进线侧对调 L1 和 L3',
      ...FILMED_STOP,
      'SB3.23/NO SQ1.13/NO': '自锁和行程开关的常开都和按钮并联：碰到 SQ1，就像按了 SB3',
      'SQ1.12/NC SQ3.11/NC': '碰到 SQ1，它的常闭先停下 KM1；SQ1 失灵，还有极限 SQ3',
      'SB3.24/NO SQ1.14/NO': '向左也一样，用 SQ2 和 SQ4；KM1、KM2 的常闭互锁',
    },
    proof: [
      '按 SB2：工作台向右走',
      '碰到 SQ1：自动换向，向左走',
      '碰到 SQ2：又向右走',
      '假如 SQ1 失灵，碰到极限 SQ3：停',
      '按 SB3：还能退回来',
      '按 SB1：停',
    ],
    mistake: ['从 SQ1 的 11 引出，绕过了它的常闭', '到了不换向，一直走到极限开关才停'],
  },
}
