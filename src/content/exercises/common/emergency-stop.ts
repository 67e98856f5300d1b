/*
 * Describes a held motor starter with a latching emergency stop in front of its control circuit.
 * The drawing takes its parts from the plain starter and adds SB0, but lays out its own sheet and
 * wires, because SB0 has to come between QF and FR nc. DRAWN_HOLD supplies the shared lines of the
 * holding circuit, as drawnMainCircuit does for the motor side.
 */
import type { ExerciseSource } from '#content/exercises/exercise.ts'
import {
  BEFORE_WIRING,
  DRAWN_HOLD,
  DRAWN_STARTER,
  drawnMainCircuit,
  FILMED_MAIN_CIRCUIT,
  MOTOR_SUPPLY,
  mainCircuit,
} from '#content/exercises/starter.ts'

/**
 * SB0 appears twice in the proof because the first push latches it open and the second resets it.
 * KM dropped at the first, so KM.53 to 54 is open at the reset and the motor waits for SB2. In the
 * mistake FR.95 sits on SB0.11, ahead of the contact: the start gives the same result as the right
 * wiring, and the difference shows once SB0 is pushed and KM stays down.
 */
export const emergencyStop: ExerciseSource = {
  key: 'common-emergency-stop',
  type: 1,
  title: '急停',
  desc: '常闭触头串在控制电路最前面，拍下去全部停机。',
  level: 2,
  info: `
## 任务

在自锁电路上加急停按钮 SB0。拍下它，电动机立即停止；它锁住以后，按 SB2 也起动不了。复位以后，要重新按 SB2 才转。

## 怎么接

- QF 的 2 先接 SB0 的 **11**，从 12 出来再接 FR 的 95。
- 后面和自锁电路一样：FR 常闭 → SB1 → SB2 → KM 线圈 → N。

## 为什么

急停用**常闭**触头：线松了、断了，机器也会停，不会等到出事时才发现它失灵。它串在最前面，断开的是整个控制电路。

复位只是允许重新起动，不能让机器自己转起来，所以后面要有带自锁的起动按钮。

## 容易接错

去 FR 的线要从 SB0 的 12 引出。如果两根线都接在 11 上，平时一切正常，可是**拍下急停，电动机照样转**。装好以后一定要试，以后也要定期试。

急停不等于断开电源。检修前断开 QF，并验电。

${BEFORE_WIRING}`,
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Air3PSwitchSprite',
      SB0: 'StopSwitchSprite',
      SB1: 'ComplexSwitchRedSprite',
      SB2: 'ComplexSwitchGreenSprite',
      KM: 'AcContactorSprite',
      FR: 'ThermalRelaySprite',
      M: 'ThreePhaseMotorSprite',
    },
    wires: [
      ...mainCircuit('KM'),
      ...['QF.2 SB0.11/NC', 'SB0.12/NC FR.95/NC', 'FR.96/NC SB1.11/NC', 'SB1.12/NC KM.53/NO'],
      ...['SB1.12/NC SB2.23/NO', 'SB2.24/NO KM.A1', 'KM.A1 KM.54/NO', 'KM.A2 N'],
    ],
  },
  schematic: {
    parts: { ...DRAWN_STARTER.parts, SB0: 'stop_switch_nc' },
    sheet: `
      L1, L2, L3 |       |
      QF         |       |
      KM main    | SB0   |
      FR         | FR nc |
      M          | SB1   |
      PE         | SB2   | KM hold
                 | KM    |
                 | N     |`,
    wires: `${drawnMainCircuit('KM')}
      QF.4 - SB0.1
      SB0.2 - FR nc.1
      ${DRAWN_HOLD}
      KM.2 - N`,
  },
  proof: [
    ['QF, SB2', 'KM down, M forward'],
    ['SB0', 'KM up, M stop'],
    ['SB2', 'KM up, M stop'],
    ['SB0', 'KM up, M stop'],
    ['SB2', 'KM down, M forward'],
  ],
  mistake: [
    'SB0.12/NC FR.95/NC',
    'SB0.11/NC FR.95/NC',
    [
      ['QF, SB2', 'KM down, M forward'],
      ['SB0', 'KM down, M forward'],
    ],
  ],
  film: {
    wiring: {
      ...FILMED_MAIN_CIRCUIT,
      'QF.2 SB0.11/NC': '急停串在最前面，用常闭：线断了，机器也会停',
      'FR.96/NC SB1.11/NC': '后面是停止、起动和自锁：急停复位后，机器不会自己转',
    },
    proof: [
      '按 SB2：电动机转',
      '拍下急停：全部停机',
      '急停没有复位，按起动不起作用',
      '复位只是允许起动，电动机不转',
      '重新按 SB2：才转起来',
    ],
    mistake: ['两根线都接在急停的 11 上', '平时一切正常，拍下急停却停不下来：装好一定要试'],
  },
}
