/*
 * Describes a motor starter whose hold circuit runs through a knob, so that one start button
 * serves both continuous running and jogging. The panel wires and the drawn schematic tell of the
 * same circuit in two notations, and the proof is the run that shows both modes. The mistake and
 * the film captions refer to panel wires by their exact text, so a wire that is reworded has to be
 * reworded there as well.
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
 * SB2 feeds the coil directly from SB2.24 to KM.A1, while the hold path goes from SB2.23 over
 * KM.53-54 and SA.11-12 back to SB2.24. With SA turned, SA.11-12 is open: pressing SB2 still pulls
 * KM in, and letting go drops it. The wrong wire joins KM.54 to SB2.24 and so spans SA, which is
 * why KM then stays down after a plain push of SB2.
 */
export const jogByKnob: ExerciseSource = {
  key: 'exam-jog-by-knob',
  type: 4,
  title: '单向连续运转带点动（旋钮选择）',
  desc: '同一个起动按钮，旋钮 SA 决定它是连续运转还是点动。',
  level: 3,
  info: `
## 任务

用两档旋钮 SA 选择工作方式。SA 在原位：按 SB2 连续运转，按 SB1 停止。SA 转过去：按住 SB2 才转，松手即停。

## 怎么接

- 先接主电路：电源 → QF → KM 主触头 → FR → 电动机，外壳接 PE。
- 控制电路：QF 出线 → FR 常闭 95、96 → SB1 常闭 → SB2 常开 → KM 线圈 → N。
- 自锁回路：SB2 进线端 → KM 常开 53、54 → SA 常闭 11、12 → SB2 出线端。

## 为什么

SA 的触头只断开自锁回路，不断开 SB2。自锁断开后，SB2 按下仍能起动，松手线圈就失电。

## 容易接错

从 KM 的 54 出来的线应接 SA 的 11。如果直接接到 SB2 的 24，就绕过了 SA：旋钮转到点动档，电动机照样连续运转。调试设备的人以为松手就停，这时最容易伤人。

${BEFORE_WIRING}`,
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Air3PSwitchSprite',
      KM: 'AcContactorSprite',
      FR: 'ThermalRelaySprite',
      SB1: 'ComplexSwitchRedSprite',
      SB2: 'ComplexSwitchGreenSprite',
      SA: 'RotarySwitch2Sprite',
      M: 'ThreePhaseMotorSprite',
    },
    wires: [
      ...mainCircuit('KM'),
      ...TO_START_BUTTON,
      'SB2.24/NO KM.A1',
      'SB2.23/NO KM.53/NO',
      'KM.54/NO SA.11/NC',
      'SA.12/NC SB2.24/NO',
      'KM.A2 N',
    ],
  },
  schematic: {
    parts: { ...DRAWN_STARTER.parts, SA: 'rotary_switch_nc' },
    sheet: `
      L1, L2, L3 |       |
      QF         | FR nc |
      KM main    | SB1   |
      FR         | SB2   | KM hold
      M          |       | SA
      PE         | KM    |
                 | N     |`,
    wires: `${drawnMainCircuit('KM')}
      QF.4 - FR nc.1
      FR nc.2 - SB1.1
      SB1.2 - SB2.1 - KM hold.1
      KM hold.2 - SA.1
      SB2.2 - SA.2
      SB2.2 - KM.1
      KM.2 - N`,
  },
  proof: [
    ['QF, SB2', 'KM down, M forward'],
    ['SB1', 'KM up, M stop'],
    ['SA, press SB2', 'KM down, M forward'],
    ['release SB2', 'KM up, M stop'],
  ],
  mistake: ['KM.54/NO SA.11/NC', 'KM.54/NO SB2.24/NO', [['QF, SA, SB2', 'KM down, M forward']]],
  film: {
    wiring: {
      ...FILMED_MAIN_CIRCUIT,
      ...FILMED_STOP,
      'SB2.24/NO KM.A1': '起动按钮到线圈，不经过旋钮 SA：两档都能起动',
      'SB2.23/NO KM.53/NO': '自锁：KM 的 53、54 替手按住 SB2',
      'KM.54/NO SA.11/NC': '自锁还要经过旋钮 SA：SA 断开，就只能点动',
    },
    proof: [
      '按 SB2：KM 吸合并自锁，松手后继续转',
      '按 SB1：线圈断电，电动机停',
      'SA 转到点动档，按住 SB2 才转',
      '松开 SB2：没有自锁，马上停',
    ],
    mistake: ['54 直接接到 SB2 的 24，绕过了 SA', '转到点动档，松手照样转：调试的人最容易受伤'],
  },
}
