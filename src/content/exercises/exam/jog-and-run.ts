/*
 * Holds the exercise in which one button starts a motor for good and another runs it just while
 * held. The starter's main circuit, stop line and drawing are reused, and the second button is
 * added to them. In the drawing that button appears as two symbols, one for each of its contacts,
 * while on the panel it is a single device.
 */
import type { ExerciseSource } from '#content/exercises/exercise.ts'
import {
  BEFORE_WIRING,
  DRAWN_STARTER,
  drawnMainCircuit,
  FILMED_MAIN_CIRCUIT,
  FILMED_STOP,
  MOTOR_SUPPLY,
  mainCircuit,
  TO_START_BUTTON,
} from '#content/exercises/starter.ts'

/**
 * The holding path runs KM.53, KM.54, SB3.11, SB3.12, KM.A1, while the make contact of SB3 feeds
 * the coil directly. Holding SB3 closes 53-54, but the path ends at the open 11-12. The proof
 * writes "press" and "release" since the result differs between the two; a bare button name means
 * a short push. In the mistake 54 meets SB3.24, which is already joined to the coil, so the
 * holding path skips 11-12 and a single push of SB3 keeps the motor running.
 */
export const jogAndRun: ExerciseSource = {
  key: 'exam-jog-and-run',
  type: 4,
  title: '单向连续运转带点动',
  desc: '绿色按钮 SB2 起动后连续运转，黑色按钮 SB3 按住才转，松手就停。',
  level: 3,
  info: `
## 任务

按电路原理图接好主电路和控制电路。要求：按 SB2 电动机连续运转，按 SB1 停止；按住 SB3 点动，松手即停；过载时热继电器 FR 切断控制电路。

## 怎么接

- 先接主电路：电源 → QF → KM 主触头 → FR 热元件 → 电动机，外壳接 PE。
- 再接控制电路：QF 出线 → FR 常闭 95、96 → SB1 常闭 → SB2 常开 → KM 线圈 → N。
- SB3 的**常开**触头与 SB2 并联。
- SB3 的**常闭**触头串在自锁回路里，接在 KM 常开 54 之后。

## 为什么

按下 SB3 时，常闭先断开，常开后接通：线圈得电，但自锁回路是断的。松手时常开先断开，线圈失电，KM 的 53、54 已经断开，常闭再合上也接不通。

## 容易接错

从 KM 的 54 出来的线应接 SB3 的 11。如果接到了 SB3 的 24，自锁就绕过了常闭触头，按一下 SB3 电动机就一直转，点动变成了连续运转。

${BEFORE_WIRING}`,
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Air3PSwitchSprite',
      KM: 'AcContactorSprite',
      FR: 'ThermalRelaySprite',
      SB1: 'ComplexSwitchRedSprite',
      SB2: 'ComplexSwitchGreenSprite',
      SB3: 'ComplexSwitchBlackSprite',
      M: 'ThreePhaseMotorSprite',
    },
    wires: [
      ...mainCircuit('KM'),
      ...TO_START_BUTTON,
      'SB2.24/NO SB3.24/NO',
      'SB3.24/NO SB3.12/NC',
      'SB3.12/NC KM.A1',
      'SB2.23/NO SB3.23/NO',
      'SB3.23/NO KM.53/NO',
      'KM.54/NO SB3.11/NC',
      'KM.A2 N',
    ],
  },
  schematic: {
    parts: { ...DRAWN_STARTER.parts, 'SB3 no': 'button_no', 'SB3 nc': 'button_nc' },
    sheet: `
      L1, L2, L3 |       |         |
      QF         | FR nc |         |
      KM main    | SB1   |         |
      FR         | SB2   | SB3 no  | KM hold
      M          |       |         | SB3 nc
      PE         | KM    |         |
                 | N     |         |`,
    wires: `${drawnMainCircuit('KM')}
      QF.4 - FR nc.1
      FR nc.2 - SB1.1
      SB1.2 - SB2.1 - SB3 no.1 - KM hold.1
      KM hold.2 - SB3 nc.1
      SB2.2 - SB3 no.2 - SB3 nc.2
      SB2.2 - KM.1
      KM.2 - N`,
  },
  proof: [
    ['QF, SB2', 'KM down, M forward'],
    ['SB1', 'KM up, M stop'],
    ['press SB3', 'KM down, M forward'],
    ['release SB3', 'KM up, M stop'],
  ],
  mistake: ['KM.54/NO SB3.11/NC', 'KM.54/NO SB3.24/NO', [['QF, SB3', 'KM down, M forward']]],
  film: {
    wiring: {
      ...FILMED_MAIN_CIRCUIT,
      ...FILMED_STOP,
      'SB2.24/NO SB3.24/NO': 'SB2、SB3 的常开并联：按下哪一个，线圈都得电',
      'KM.54/NO SB3.11/NC': '自锁要经过 SB3 的常闭：按下 SB3，自锁就断开',
    },
    proof: [
      '按 SB2：KM 吸合并自锁，松手后继续转',
      '按 SB1：线圈断电，电动机停',
      '按住 SB3：常闭先断开自锁，常开再接通线圈',
      '松开 SB3：自锁已断开，电动机马上停',
    ],
    mistake: ['54 接到了 SB3 的 24，绕过了它的常闭', '按一下 SB3 就一直转：点动变成了连续运转'],
  },
}
