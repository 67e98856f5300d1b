import type { ExerciseSource } from '#content/exercises/exercise.ts'
import { DRAWN_REVERSED, MOTOR_SUPPLY, mainCircuit, REVERSED } from '#content/exercises/starter.ts'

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

接线和改线前，先断开 QF 并验电。`,
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Air3PSwitchSprite',
      KM1: 'AcContactorSprite',
      KM2: 'AcContactorSprite',
      FR: 'ThermalRelaySprite',
      SB1: 'ComplexSwitchRedSprite',
      SB2: 'ComplexSwitchGreenSprite',
      SB3: 'ComplexSwitchBlackSprite',
      M: 'ThreePhaseMotorSprite',
    },
    wires: [
      ...mainCircuit('KM1'),
      ...REVERSED,
      'QF.2 FR.95/NC',
      'FR.96/NC SB1.11/NC',
      'SB1.12/NC SB2.23/NO',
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
  schematic: {
    parts: {
      QF: 'circuit_breaker_3p',
      'KM1 main': 'main_contact',
      'KM2 main': 'main_contact',
      FR: 'thermal_relay',
      M: 'motor_3phase',
      'FR nc': 'thermal_relay_contact_nc',
      SB1: 'button_nc',
      SB2: 'button_no',
      'KM1 hold': 'contact_no',
      SB3: 'button_no',
      'KM2 hold': 'contact_no',
      'KM2 nc': 'contact_nc',
      'KM1 nc': 'contact_nc',
      KM1: 'coil',
      KM2: 'coil',
    },
    sheet: `
      L1, L2, L3 |          |        |          |        |
      QF         |          | FR nc  |          |        |
      KM1 main   | KM2 main | SB1    |          |        |
      FR         |          | SB2    | KM1 hold | SB3    | KM2 hold
      M          |          | KM2 nc |          | KM1 nc |
      PE         |          | KM1    |          | KM2    |
                 |          | N      |          |        |`,
    wires: `${DRAWN_REVERSED}
      QF.4 - FR nc.1
      FR nc.2 - SB1.1
      SB1.2 - SB2.1 - KM1 hold.1 - SB3.1 - KM2 hold.1
      SB2.2 - KM1 hold.2
      SB2.2 - KM2 nc.1
      KM2 nc.2 - KM1.1
      SB3.2 - KM2 hold.2
      SB3.2 - KM1 nc.1
      KM1 nc.2 - KM2.1
      KM1.2 - N
      KM1.2 - KM2.2`,
  },
  proof: [
    ['QF, SB2', 'KM1 down, KM2 up, M forward'],
    ['SB3', 'KM1 down, KM2 up, M forward'],
    ['SB1, SB3', 'KM1 up, KM2 down, M reverse'],
    ['SB1', 'KM1 up, KM2 up, M stop'],
  ],
  mistake: ['KM2.2/T1 KM1.6/T3', 'KM2.2/T1 KM1.2/T1', [['QF, SB3', 'QF off, M stop']]],
}
