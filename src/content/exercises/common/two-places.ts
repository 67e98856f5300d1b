/*
 * Holds the exercise in which one motor is started and stopped from two places. The main circuit
 * comes ready made from starter.ts for both the panel and the drawing, so what is written out here
 * is the control line alone. The steps of the proof run on from one another: each stop is tried on
 * a motor that the step before has started, from the other place or the same circuit's second
 * button.
 */
import type { ExerciseSource } from '#content/exercises/exercise.ts'
import {
  BEFORE_WIRING,
  DRAWN_MOTOR_AND_STOP,
  drawnMainCircuit,
  FILMED_MAIN_CIRCUIT,
  MOTOR_SUPPLY,
  mainCircuit,
} from '#content/exercises/starter.ts'

/**
 * Wires are chained from terminal to terminal, so the common feed is SB2.12, SB3.23, KM.53,
 * SB4.23, and the coil side is SB3.24, KM.A1, KM.54, SB4.24. The first string of the mistake has
 * to be a wire of the panel, because tests take it out before they draw the second. Starting at
 * SB2.11 leaves the contact 11-12 of SB2 with nothing behind it: pressing SB2 changes nothing,
 * while SB1 still cuts the line ahead of it. That is why the mistake tries SB2 first and SB1 last.
 */
export const twoPlaces: ExerciseSource = {
  key: 'common-two-places',
  type: 1,
  title: '两地控制',
  desc: '起动按钮并联，停止按钮串联，两个地方都能开、都能停。',
  level: 2,
  info: `
## 任务

甲地装 SB1 停止、SB3 起动，乙地装 SB2 停止、SB4 起动。两处都能起动，也都能停机。

## 怎么接

- 停止按钮**串联**：FR 的 96 → SB1 常闭 → SB2 常闭。
- 起动按钮**并联**：SB3、SB4 的 23 接在一起，24 接在一起。
- 自锁触头 KM 的 53、54 也并联在它们两端。

## 为什么

常闭串联，断开任何一个，线圈都断电；常开并联，闭合任何一个，线圈都得电。再加一处，也是同样的规律：每个地方都要能停机。

## 容易接错

从 SB2 的 **12** 出来再接 SB3。如果接在 SB2 的 11 上，SB2 就被绕过去了：乙地按停止，电动机照样转。送电后，每一个停止按钮都要试一次。

${BEFORE_WIRING}`,
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Air3PSwitchSprite',
      FR: 'ThermalRelaySprite',
      SB1: 'ComplexSwitchRedSprite',
      KM: 'AcContactorSprite',
      M: 'ThreePhaseMotorSprite',
      SB2: 'ComplexSwitchRedSprite',
      SB3: 'ComplexSwitchGreenSprite',
      SB4: 'ComplexSwitchGreenSprite',
    },
    wires: [
      ...mainCircuit('KM'),
      ...['QF.2 FR.95/NC', 'FR.96/NC SB1.11/NC', 'SB1.12/NC SB2.11/NC', 'SB2.12/NC SB3.23/NO'],
      ...['SB3.23/NO KM.53/NO', 'KM.53/NO SB4.23/NO', 'SB3.24/NO KM.A1', 'KM.A1 KM.54/NO'],
      ...['KM.54/NO SB4.24/NO', 'KM.A2 N'],
    ],
  },
  schematic: {
    parts: {
      ...DRAWN_MOTOR_AND_STOP,
      SB2: 'button_nc',
      SB3: 'button_no',
      SB4: 'button_no',
      'KM hold': 'contact_no',
      KM: 'coil',
    },
    sheet: `
      L1, L2, L3 | FR nc |     |
      QF         | SB1   |     |
      KM main    | SB2   |     |
      FR         | SB3   | SB4 | KM hold
      M          | KM    |     |
      PE         | N     |     |`,
    wires: `${drawnMainCircuit('KM')}
      QF.4 - FR nc.1
      FR nc.2 - SB1.1
      SB1.2 - SB2.1
      SB2.2 - SB3.1 - SB4.1 - KM hold.1
      SB3.2 - SB4.2 - KM hold.2
      SB3.2 - KM.1
      KM.2 - N`,
  },
  proof: [
    ['QF, SB3', 'KM down, M forward'],
    ['SB2', 'KM up, M stop'],
    ['SB4', 'KM down, M forward'],
    ['SB1', 'KM up, M stop'],
  ],
  mistake: [
    'SB2.12/NC SB3.23/NO',
    'SB2.11/NC SB3.23/NO',
    [
      ['QF, SB4', 'KM down, M forward'],
      ['SB2', 'KM down, M forward'],
      ['SB1', 'KM up, M stop'],
    ],
  ],
  film: {
    wiring: {
      ...FILMED_MAIN_CIRCUIT,
      'QF.2 FR.95/NC': 'FR 的常闭和两个停止按钮串联：断开任何一个，线圈都断电',
      'SB2.12/NC SB3.23/NO': '两个起动按钮和自锁触头并联：闭合任何一个，线圈都得电',
    },
    proof: ['在甲地按 SB3：起动', '在乙地按 SB2：停', '在乙地按 SB4：起动', '在甲地按 SB1：停'],
    mistake: ['从 SB2 的 11 引出，绕过了它的常闭', '在乙地按停止，电动机照样转，只有甲地能停'],
  },
}
