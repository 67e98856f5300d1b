import type { ExerciseSource } from '#content/exercises/exercise.ts'
import { drawnMainCircuit, MOTOR_SUPPLY, mainCircuit } from '#content/exercises/starter.ts'

/** For the school that shows how schools have exercises of their own. */
export const startAndStop: ExerciseSource = {
  key: 'step-start-and-stop',
  type: 3,
  channel: 'demo',
  title: '班级练习：电动机起动和停止',
  desc: '主电路已经接好，完成整个控制电路。',
  level: 3,
  info: `
## 任务

主电路已经接好。请接控制电路：按 SB2 起动并自锁，按 SB1 停止，过载时 FR 断开。

## 怎么接

- QF 的 2 → FR 的 95、96 → SB1 的 11、12 → SB2 的 23、24 → KM 的 A1，A2 → N。
- KM 的 53、54 并联在 SB2 两端。

## 容易接错

SB1 要用**常闭** 11、12。96 的线接到 SB1 的 12 上，停止按钮就被跳过了，按 SB1 停不下来。

接线前先断开 QF 并验电，接完自己查一遍，再请老师检查、通电。`,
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
    given: mainCircuit('KM'),
    wires: [
      ...['QF.2 FR.95/NC', 'FR.96/NC SB1.11/NC', 'SB1.12/NC SB2.23/NO', 'SB2.24/NO KM.A1', 'KM.A2 N'],
      ...['KM.53/NO SB2.23/NO', 'KM.54/NO SB2.24/NO'],
    ],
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
    ['SB2, FR', 'KM up, M stop'],
  ],
  mistake: [
    'FR.96/NC SB1.11/NC',
    'FR.96/NC SB1.12/NC',
    [
      ['QF, SB2', 'KM down, M forward'],
      ['SB1', 'KM down, M forward'],
    ],
  ],
}
