import type { ExerciseSource } from '#content/exercises/exercise.ts'
import { drawnMainCircuit, MOTOR_SUPPLY, mainCircuit } from '#content/exercises/starter.ts'

export const jog: ExerciseSource = {
  key: 'step-jog',
  type: 3,
  title: '点动控制',
  desc: '按住按钮，接触器吸合，电动机转；松手就停。',
  level: 2,
  info: `
## 任务

主电路已经接好。请接控制电路的四根线：按住 SB 电动机转，松手即停。

## 怎么接

- 从 QF 的 2 取一根相线，经热继电器 FR 的常闭触头 95、96。
- FR 的 96 接按钮 SB 的常开触头 23。
- SB 的 24 接接触器线圈 A1，线圈 A2 接中性线 N。

## 为什么

小电流的按钮控制接触器线圈，接触器的主触头再接通大电流。这个接触器的线圈电压是 220 V，所以接在一根相线和中性线之间。

## 容易接错

SB 要用**常开**触头。96 的线接到 SB 的 24 上，相线就绕过了按钮，QF 一合闸电动机马上转起来。`,
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Air3PSwitchSprite',
      KM: 'AcContactorSprite',
      FR: 'ThermalRelaySprite',
      SB: 'ComplexSwitchGreenSprite',
      M: 'ThreePhaseMotorSprite',
    },
    given: mainCircuit('KM'),
    wires: ['QF.2 FR.95/NC', 'FR.96/NC SB.23/NO', 'SB.24/NO KM.A1', 'KM.A2 N'],
  },
  schematic: {
    parts: {
      QF: 'circuit_breaker_3p',
      'KM main': 'main_contact',
      FR: 'thermal_relay',
      M: 'motor_3phase',
      'FR nc': 'thermal_relay_contact_nc',
      SB: 'button_no',
      KM: 'coil',
    },
    sheet: `
      L1, L2, L3 |
      QF         | FR nc
      KM main    | SB
      FR         | KM
      M          | N
      PE         |`,
    wires: `${drawnMainCircuit('KM')}
      QF.4 - FR nc.1
      FR nc.2 - SB.1
      SB.2 - KM.1
      KM.2 - N`,
  },
  proof: [
    ['QF, press SB', 'KM down, M forward'],
    ['release SB', 'KM up, M stop'],
  ],
  mistake: ['FR.96/NC SB.23/NO', 'FR.96/NC SB.24/NO', [['QF', 'KM down, M forward']]],
  film: {
    wiring: {
      'QF.2 FR.95/NC': '先经 FR 的常闭：过载时断开线圈',
      'FR.96/NC SB.23/NO': '按钮用常开：按住才通，松手就断',
      'SB.24/NO KM.A1': '小电流管线圈，大电流走主触头',
      'KM.A2 N': '线圈是 220V 的：接在一根相线和中性线之间',
    },
    proof: ['按住 SB：KM 吸合，电动机转', '松手：KM 释放，电动机停'],
    mistake: ['96 的线接到了 SB 的 24，绕过了按钮', '一合闸电动机就转，站在旁边的人会受伤'],
  },
}
