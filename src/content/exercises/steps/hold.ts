import type { ExerciseSource } from '#content/exercises/exercise.ts'
import { drawnMainCircuit, MOTOR_SUPPLY, mainCircuit } from '#content/exercises/starter.ts'

export const hold: ExerciseSource = {
  key: 'step-hold',
  type: 3,
  title: '自锁控制',
  desc: '在起动按钮两端并联接触器的常开触头，松手后继续运转。',
  level: 2,
  info: `
## 任务

电路现在只能点动：按住 SB2 才转。请再接两根线，让电动机松手后继续转，按 SB1 停止。

## 怎么接

- 接触器 KM 的 53 接 SB2 的 23。
- KM 的 54 接 SB2 的 24。

## 为什么

线圈吸合以后，53、54 闭合，电流绕过 SB2 继续供给线圈，这就是**自锁**。停电时接触器释放，来电后不会自己起动，要重新按 SB2，这叫失压保护。

## 容易接错

53 要接在 SB1 **之后**，也就是 SB2 的 23。如果接在 SB1 之前的 11 上，起动以后按 SB1 停不下来，遇到危险只能拉闸。`,
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Air3PSwitchSprite',
      KM: 'AcContactorSprite',
      FR: 'ThermalRelaySprite',
      SB1: 'ComplexSwitchRedSprite',
      SB2: 'ComplexSwitchGreenSprite',
      M: 'ThreePhaseMotorSprite',
    },
    given: [
      ...mainCircuit('KM'),
      ...['QF.2 FR.95/NC', 'FR.96/NC SB1.11/NC', 'SB1.12/NC SB2.23/NO', 'SB2.24/NO KM.A1', 'KM.A2 N'],
    ],
    wires: ['KM.53/NO SB2.23/NO', 'KM.54/NO SB2.24/NO'],
  },
  schematic: {
    parts: {
      QF: 'circuit_breaker_3p',
      'KM main': 'main_contact',
      FR: 'thermal_relay',
      M: 'motor_3phase',
      'FR nc': 'thermal_relay_contact_nc',
      SB1: 'button_nc',
      SB2: 'button_no',
      'KM hold': 'contact_no',
      KM: 'coil',
    },
    sheet: `
      L1, L2, L3 | FR nc |
      QF         | SB1   |
      KM main    | SB2   | KM hold
      FR         | KM    |
      M          | N     |
      PE         |       |`,
    wires: `${drawnMainCircuit('KM')}
      QF.4 - FR nc.1
      FR nc.2 - SB1.1
      SB1.2 - SB2.1 - KM hold.1
      SB2.2 - KM hold.2
      SB2.2 - KM.1
      KM.2 - N`,
  },
  proof: [
    ['QF, SB2', 'KM down, M forward'],
    ['SB1', 'KM up, M stop'],
  ],
  mistake: [
    'KM.53/NO SB2.23/NO',
    'KM.53/NO SB1.11/NC',
    [
      ['QF, SB2', 'KM down, M forward'],
      ['SB1', 'KM down, M forward'],
      ['QF', 'KM up, M stop'],
    ],
  ],
}
