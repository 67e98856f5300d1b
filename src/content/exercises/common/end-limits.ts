/*
 * Describes a cart drive that stops itself at either end and can then be sent back. Two holding
 * circuits with contactor interlock share one supply point after SB1, and a limit switch sits in
 * the branch of each direction. The phase swap and the drawn interlock come from shared reversing
 * pieces, while the wires past the start button are listed here.
 */
import type { ExerciseSource } from '#content/exercises/exercise.ts'
import { DRAWN_SWAPPED_BEFORE, drawnInterlockWith, SWAPPED_BEFORE } from '#content/exercises/reversing.ts'
import {
  BEFORE_WIRING,
  FILMED_MAIN_CIRCUIT,
  FILMED_STOP,
  MOTOR_SUPPLY,
  TO_START_BUTTON,
} from '#content/exercises/starter.ts'

/**
 * SQ1 follows the point where SB2.24 and KM1.54 meet, so it breaks the button and the hold alike.
 * KM1 then drops and its hold opens, hence leaving SQ1 does not restart the cart; KM1.61 to 62
 * closes, so SB3 works in the next step with no SB1. SB3 pressed while KM1 is still in does
 * nothing. In the mistake KM2.61 sits on SQ1.11: the interlock remains, but SQ1 no longer cuts
 * KM1, and the motor still runs forward at the second step.
 */
export const endLimits: ExerciseSource = {
  key: 'common-end-limits',
  type: 1,
  title: '限位保护',
  desc: '小车走到头自动停下，只能往回开。',
  level: 4,
  info: `
## 任务

按 SB2 小车前进，按 SB3 后退，按 SB1 停止。前进到头碰到 SQ1 就停，后退到头碰到 SQ2 就停。停在终点时，仍然能往回开。

## 怎么接

- 主电路：KM1 相序不变，KM2 在进线侧对调 L1 和 L3。
- 两个接触器各自自锁，并把对方的常闭串在自己的线圈前，作**互锁**。
- SQ1 的**常闭** 11、12 串在**前进**的回路里：KM1 自锁之后 → SQ1 → KM2 常闭 → KM1 线圈。
- SQ2 的常闭串在后退的回路里：KM2 自锁之后 → SQ2 → KM1 常闭 → KM2 线圈。

## 为什么

每个行程开关只断开一个方向。碰到 SQ1，前进停了，后退的回路还是通的，所以能退回来。用常闭触头，线断了小车也会停。

## 容易接错

从 SQ1 的 **12** 出来再接 KM2 的 61。如果接在 11 上，SQ1 就不起作用：小车**到头不停**，会撞坏机器。

电源相序换过以后，前进会变成后退，两个限位全部失效。改动电源后要先点动，看清方向。${BEFORE_WIRING}`,
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Air3PSwitchSprite',
      KM1: 'AcContactorSprite',
      KM2: 'AcContactorSprite',
      SB1: 'ComplexSwitchRedSprite',
      SB2: 'ComplexSwitchGreenSprite',
      FR: 'ThermalRelaySprite',
      SQ2: 'LimitCompSwitchSprite',
      SQ1: 'LimitCompSwitchSprite',
      SB3: 'ComplexSwitchBlackSprite',
      M: 'ThreePhaseMotorSprite',
    },
    wires: [
      ...SWAPPED_BEFORE,
      ...[...TO_START_BUTTON, 'SB1.12/NC KM1.53/NO'],
      ...['KM1.53/NO KM2.53/NO', 'SB2.23/NO SB3.23/NO', 'SB2.24/NO KM1.54/NO', 'SB2.24/NO SQ1.11/NC'],
      ...['SQ1.12/NC KM2.61/NC', 'KM2.62/NC KM1.A1', 'SB3.24/NO SQ2.11/NC', 'SQ2.11/NC KM2.54/NO'],
      ...['SQ2.12/NC KM1.61/NC', 'KM1.62/NC KM2.A1', 'KM2.A2 KM1.A2', 'KM1.A2 N'],
    ],
  },
  schematic: drawnInterlockWith('limit_switch_nc', 'SQ1', 'SQ2', DRAWN_SWAPPED_BEFORE),
  proof: [
    ['QF, SB2', 'KM1 down, M forward'],
    ['SQ1', 'KM1 up, M stop'],
    ['SB3', 'KM2 down, M reverse'],
    ['SQ2', 'KM2 up, M stop'],
  ],
  mistake: [
    'SQ1.12/NC KM2.61/NC',
    'SQ1.11/NC KM2.61/NC',
    [
      ['QF, SB2', 'KM1 down, M forward'],
      ['SQ1', 'KM1 down, M forward'],
    ],
  ],
  film: {
    wiring: {
      ...FILMED_MAIN_CIRCUIT,
      'KM1.1/L1 KM2.5/L3': '后退就是反转：在 KM2 的进线侧对调 L1 和 L3',
      ...FILMED_STOP,
      'SB1.12/NC KM1.53/NO': '自锁：两个 53 都接在 SB1 后面，按 SB1 都能停',
      'SB2.24/NO SQ1.11/NC': '前进线圈前串 SQ1 的常闭：走到头就断开，线断了也会停',
      'SQ1.12/NC KM2.61/NC': '再串 KM2 的常闭作互锁：两个接触器不会同时吸合',
      'SB3.24/NO SQ2.11/NC': '后退线圈前串 SQ2：每个行程开关只管一个方向',
    },
    proof: ['按 SB2：小车前进', '碰到 SQ1：自动停下', '按 SB3：还能退回来', '碰到 SQ2：也停'],
    mistake: ['从 SQ1 的 11 引出，绕过了它的常闭', '小车到头不停，会撞坏机器'],
  },
}
