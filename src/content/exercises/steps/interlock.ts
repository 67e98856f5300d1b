import type { ExerciseSource } from '#content/exercises/exercise.ts'
import { DRAWN_SWAPPED_BEHIND, SWAPPED_BEHIND } from '#content/exercises/reversing.ts'
import { MOTOR_SUPPLY } from '#content/exercises/starter.ts'

export const interlock: ExerciseSource = {
  key: 'step-interlock',
  type: 3,
  title: '接触器互锁',
  desc: '两个接触器只许一个吸合：常闭触头串在对方的线圈前。',
  level: 3,
  info: `
## 任务

主电路已经接好：KM1 正转，KM2 反转。按钮的进线也接好了，都是点动。请把两个线圈经过对方的常闭触头接上。

## 怎么接

- SB2 的 24 → **KM2** 的常闭 61、62 → KM1 的 A1。
- SB3 的 24 → **KM1** 的常闭 61、62 → KM2 的 A1。

## 为什么

两个接触器同时吸合，L1 和 L3 会直接短路。有了互锁，谁先吸合，谁就断开对方的线圈回路，按住 SB2 再按 SB3，不会出事。

## 容易接错

KM1 线圈要接在 KM2 常闭触头的 62 上。直接接到 SB2 的 24，就跳过了互锁：反转时按下 SB2，两个接触器同时吸合，**相间短路**，QF 跳闸。`,
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Air3PSwitchSprite',
      KM1: 'AcContactorSprite',
      KM2: 'AcContactorSprite',
      FR: 'ThermalRelaySprite',
      SB2: 'ComplexSwitchGreenSprite',
      SB3: 'ComplexSwitchBlackSprite',
      M: 'ThreePhaseMotorSprite',
    },
    given: [
      ...SWAPPED_BEHIND,
      ...['QF.2 FR.95/NC', 'FR.96/NC SB2.23/NO', 'SB2.23/NO SB3.23/NO', 'KM2.A2 KM1.A2', 'KM1.A2 N'],
    ],
    wires: ['SB2.24/NO KM2.61/NC', 'KM2.62/NC KM1.A1', 'SB3.24/NO KM1.61/NC', 'KM1.62/NC KM2.A1'],
  },
  schematic: {
    parts: {
      QF: 'circuit_breaker_3p',
      'KM1 main': 'main_contact',
      'KM2 main': 'main_contact',
      FR: 'thermal_relay',
      M: 'motor_3phase',
      'FR nc': 'thermal_relay_contact_nc',
      SB2: 'button_no',
      SB3: 'button_no',
      'KM2 nc': 'contact_nc',
      'KM1 nc': 'contact_nc',
      KM1: 'coil',
      KM2: 'coil',
    },
    sheet: `
      L1, L2, L3 |          |        |
      QF         |          | FR nc  |
      KM1 main   | KM2 main | SB2    | SB3
      FR         |          | KM2 nc | KM1 nc
      M          |          | KM1    | KM2
      PE         |          | N      |`,
    wires: `${DRAWN_SWAPPED_BEHIND}
      QF.4 - FR nc.1
      FR nc.2 - SB2.1 - SB3.1
      SB2.2 - KM2 nc.1
      KM2 nc.2 - KM1.1
      SB3.2 - KM1 nc.1
      KM1 nc.2 - KM2.1
      KM1.2 - N
      KM1.2 - KM2.2`,
  },
  proof: [
    ['QF, press SB2', 'KM1 down, KM2 up, M forward'],
    ['release SB2, press SB3', 'KM1 up, KM2 down, M reverse'],
    ['release SB3', 'KM1 up, KM2 up, M stop'],
  ],
  mistake: ['KM2.62/NC KM1.A1', 'SB2.24/NO KM1.A1', [['QF, press SB3, press SB2', 'QF off, M stop']]],
  film: {
    wiring: {
      'SB2.24/NO KM2.61/NC': 'KM1 线圈前串 KM2 的常闭：KM2 吸合时，它就断开',
      'SB3.24/NO KM1.61/NC': 'KM2 线圈前串 KM1 的常闭：两个不会同时吸合',
    },
    proof: ['按住 SB2：KM1 吸合，正转', '松开 SB2，按住 SB3：反转', '松手：停'],
    mistake: ['KM1 线圈直接接 SB2，跳过了互锁', '按住 SB3 再按 SB2：两个同时吸合，相间短路，QF 跳闸'],
  },
}
