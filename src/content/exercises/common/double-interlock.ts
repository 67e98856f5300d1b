/*
 * Describes reversing without a stop in between, with two closed contacts in series before each
 * coil: one of the opposite button, one of the opposite contactor. The panel lists this chain wire
 * by wire, while the schematic comes from a shared drawing function that is given the contact
 * symbol and the names for the forward and reverse branches, in that order.
 */
import type { ExerciseSource } from '#content/exercises/exercise.ts'
import { DRAWN_SWAPPED_BEFORE, drawnInterlockWith, SWAPPED_BEFORE } from '#content/exercises/reversing.ts'
import { BEFORE_WIRING, FILMED_MAIN_CIRCUIT, FILMED_STOP, MOTOR_SUPPLY } from '#content/exercises/starter.ts'

/**
 * The hold of KM1 ends on SB2.24, ahead of SB3.11, so SB3 breaks it along with the button path;
 * joined after SB3.12 it would keep KM1 in. Then KM1.61 to 62 closes again and lets KM2 pull in.
 * With SB2 and SB3 pressed together, both button contacts are open and neither coil gets power.
 * The mistake bypasses SB3's closed contact: KM1 stays in on SB3, KM2 stays blocked by KM1, and
 * the third step shows that reverse still works after a stop.
 */
export const doubleInterlock: ExerciseSource = {
  key: 'common-double-interlock',
  type: 1,
  title: '双重互锁正反转',
  desc: '按钮互锁加接触器互锁，不按停止就能换向。',
  level: 4,
  info: `
## 任务

按 SB2 正转，按 SB3 直接改为反转，按 SB1 停止。

## 怎么接

- 主电路：KM1 相序不变，KM2 在进线侧对调 L1 和 L3，出线侧一一对应。
- 正转线圈回路：SB2 常开 → **SB3 常闭** → KM2 常闭 → KM1 线圈。
- 反转线圈回路：SB3 常开 → **SB2 常闭** → KM1 常闭 → KM2 线圈。
- 自锁触头只并联在按钮常开的两端。

## 为什么

按下 SB3，它的常闭先断开，KM1 释放；KM1 的常闭合上以后，KM2 才能吸合。按钮互锁使换向方便，接触器互锁防止短路：触头熔焊时，只有按钮互锁是不够的。

## 容易接错

SB3 的常闭两端要都接进去，从 **12** 出来接 KM2 的 61。如果接在 11 上，按钮互锁就没有了：正转时按 SB3，**电动机不换向**，还要先按停止。

换向时电流很大。大电动机和惯性大的机械，应先停稳再反转。${BEFORE_WIRING}`,
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Air3PSwitchSprite',
      KM1: 'AcContactorSprite',
      KM2: 'AcContactorSprite',
      SB1: 'ComplexSwitchRedSprite',
      SB2: 'ComplexSwitchGreenSprite',
      SB3: 'ComplexSwitchBlackSprite',
      FR: 'ThermalRelaySprite',
      M: 'ThreePhaseMotorSprite',
    },
    wires: [
      ...SWAPPED_BEFORE,
      ...['QF.2 FR.95/NC', 'FR.96/NC SB1.11/NC', 'SB1.12/NC KM1.53/NO', 'SB1.12/NC SB2.23/NO'],
      ...['SB2.23/NO SB3.23/NO', 'KM1.53/NO KM2.53/NO', 'SB2.24/NO SB3.11/NC', 'SB2.24/NO KM1.54/NO'],
      ...['SB3.12/NC KM2.61/NC', 'KM2.62/NC KM1.A1', 'SB3.24/NO SB2.11/NC', 'SB2.11/NC KM2.54/NO'],
      ...['SB2.12/NC KM1.61/NC', 'KM1.62/NC KM2.A1', 'KM2.A2 KM1.A2', 'KM1.A2 N'],
    ],
  },
  schematic: drawnInterlockWith('button_nc', 'SB3 nc', 'SB2 nc', DRAWN_SWAPPED_BEFORE),
  proof: [
    ['QF, SB2', 'KM1 down, KM2 up, M forward'],
    ['SB3', 'KM1 up, KM2 down, M reverse'],
    ['SB2', 'KM1 down, KM2 up, M forward'],
    ['SB1', 'KM1 up, KM2 up, M stop'],
  ],
  mistake: [
    'SB3.12/NC KM2.61/NC',
    'SB3.11/NC KM2.61/NC',
    [
      ['QF, SB2', 'KM1 down, KM2 up, M forward'],
      ['SB3', 'KM1 down, KM2 up, M forward'],
      ['SB1, SB3', 'KM1 up, KM2 down, M reverse'],
    ],
  ],
  film: {
    wiring: {
      ...FILMED_MAIN_CIRCUIT,
      'KM1.1/L1 KM2.5/L3': '反转：对调任意两根相线。这里在 KM2 的进线侧对调 L1 和 L3',
      ...FILMED_STOP,
      'SB1.12/NC KM1.53/NO': '自锁：53、54 和起动按钮并联，松手也不停',
      'SB2.24/NO SB3.11/NC': '正转线圈前有两道互锁：SB3 的常闭，KM2 的常闭',
      'SB3.24/NO SB2.11/NC': '反转一侧也是两道：触头熔焊时，靠接触器互锁挡住短路',
    },
    proof: ['按 SB2：正转', '直接按 SB3：先断开 KM1，再接通 KM2，反转', '再按 SB2：又换回正转', '按 SB1：停'],
    mistake: ['从 SB3 的 11 引出，绕过了它的常闭', '正转时按 SB3 不换向，还要先按停止'],
  },
}
