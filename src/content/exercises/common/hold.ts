/*
 * Describes the basic held starter, whose drawing is taken whole from the shared starter pieces.
 * The control chain up to SB2 is shared as well, so the wires written out here are the coil feed,
 * the hold and the return to N.
 */
import type { ExerciseSource } from '#content/exercises/exercise.ts'
import {
  BEFORE_WIRING,
  DRAWN_STARTER,
  FILMED_MAIN_CIRCUIT,
  FILMED_STOP,
  MOTOR_SUPPLY,
  mainCircuit,
  TO_START_BUTTON,
} from '#content/exercises/starter.ts'

/**
 * A step that names SB2 means pressed and let go, so KM down after it proves the hold. FR is named
 * twice, for the trip and for the reset, and KM stays up at the second because its own 53 to 54
 * opened at the first. In the mistake 54 shares SB2.23 with 53, so closing KM joins a point to
 * itself and KM drops on release.
 */
export const hold: ExerciseSource = {
  key: 'common-hold',
  type: 1,
  title: '自锁控制',
  desc: '按一下起动，松手后继续转，过载时自动停机。',
  level: 2,
  info: `
## 任务

按 SB2 起动，松手后继续运转；按 SB1 停止。过载时热继电器 FR 使电动机停下。

## 怎么接

- 主电路：电源 → QF → KM 主触头 → FR 热元件 → 电动机，外壳接 PE。
- 控制电路：QF 的 2 → FR 常闭 95、96 → SB1 常闭 → SB2 常开 → KM 线圈 → N。
- 自锁：KM 的常开 53、54 接在 SB2 的**两端**，23 接 53，24 接 54。

## 为什么

KM 吸合后，53、54 闭合，替手按住了按钮。停电时 KM 释放，来电后不会自己起动，要重新按 SB2，这叫失压保护。

FR 只保护过载，短路要靠 QF。

## 容易接错

54 要接 SB2 的 24。如果 53 和 54 都接到了 23 上，触头两头是同一点，起不了作用：**一松手电动机就停**。

${BEFORE_WIRING}`,
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Air3PSwitchSprite',
      SB1: 'ComplexSwitchRedSprite',
      SB2: 'ComplexSwitchGreenSprite',
      M: 'ThreePhaseMotorSprite',
      KM: 'AcContactorSprite',
      FR: 'ThermalRelaySprite',
    },
    wires: [
      ...mainCircuit('KM'),
      ...TO_START_BUTTON,
      ...['SB2.24/NO KM.A1', 'SB2.23/NO KM.53/NO', 'SB2.24/NO KM.54/NO', 'KM.A2 N'],
    ],
  },
  schematic: DRAWN_STARTER,
  proof: [
    ['QF, SB2', 'KM down, M forward'],
    ['SB1', 'KM up, M stop'],
    ['SB2', 'KM down, M forward'],
    ['FR', 'KM up, M stop'],
    ['FR', 'KM up, M stop'],
  ],
  mistake: ['SB2.24/NO KM.54/NO', 'SB2.23/NO KM.54/NO', [['QF, SB2', 'KM up, M stop']]],
  film: {
    wiring: {
      ...FILMED_MAIN_CIRCUIT,
      ...FILMED_STOP,
      'SB2.24/NO KM.A1': '起动按钮用常开：按下才给线圈通电',
      'SB2.23/NO KM.53/NO': '自锁：KM 的 53、54 并联在 SB2 两端，松手也不断电',
    },
    proof: [
      '按 SB2：KM 吸合，松手后继续转',
      '按 SB1：线圈断电，自锁也断开',
      '再起动一次',
      '过载：FR 的常闭断开，电动机停',
      '复位以后不会自己转，要重新按 SB2',
    ],
    mistake: ['53、54 都接到了 SB2 的 23 上', '触头两头是同一点，替不了按钮：一松手就停'],
  },
}
