/*
 * Describes the two-level pump exercise as plain data: a wired panel, a schematic of the same
 * circuit, switching steps that show it works, and one wiring error with steps of its own. These
 * views name the same connections in different notations, so moving a terminal means changing the
 * panel wires, the schematic nets, the mistake and the film captions together. The pump's supply
 * wires come from float-pump.ts; the control circuit is spelled out here.
 */
import type { ExerciseSource } from '#content/exercises/exercise.ts'
import { BEFORE_WIRING, MOTOR_SUPPLY } from '#content/exercises/starter.ts'
import { DRAWN_PUMP_SUPPLY, PUMP_SUPPLY } from './float-pump.ts'

/**
 * A float named in a step changes over and stays so, and the next step starts from there. At first
 * both floats conduct and KM pulls in. SL1 opens, and current goes on through 53 and 54; SL2
 * opens, and KM drops. When SL2 closes again, SL1 and the holding contact are both open, so the
 * pump rests until SL1 closes. With 53 on the black wire of SL2, the holding contact bridges both
 * floats, and the pump runs on with both open.
 */
export const twoFloats: ExerciseSource = {
  key: 'common-two-floats',
  type: 1,
  title: '低水位起动，高水位停止',
  desc: '两个浮球拉开距离，水泵不会频繁起停。',
  level: 3,
  info: `
## 任务

水降到低水位，SL1 起动水泵；水升到高水位，SL2 使它停下。水位在两者之间时，保持原来的状态。旋钮 SA 控制整个电路。

## 怎么接

- 控制电路：QF 的 2 → SA → FR 常闭 → SL2（高）→ SL1（低）→ KM 线圈 → QF 出线侧的 N。
- 两个浮球都用**黑**和**蓝**：水低时接通。
- KM 的 53、54 与 **SL1** 并联，作自锁。

## 为什么

SL1 像起动按钮，SL2 像停止按钮。水刚升起来，SL1 就断开了，靠自锁继续上水，直到 SL2 断开。液位继电器也是按这个道理工作的，只是用探头代替浮球。

## 容易接错

53 要接在 SL2 **之后**，也就是 SL1 的黑线上。如果接在 SL2 之前，高水位断不开自锁：**水满了泵也不停**。

水泵随时会自己起动。检修前断开 QF，验电并挂牌。

${BEFORE_WIRING}`,
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Rcd3PNSprite',
      SL2: 'FloatSwitchSprite',
      SL1: 'FloatSwitchSprite',
      KM: 'AcContactorSprite',
      FR: 'ThermalRelaySprite',
      M: 'ThreePhaseMotorSprite',
      SA: 'RotarySwitch2Sprite',
    },
    wires: [
      ...PUMP_SUPPLY,
      ...['QF.2 SA.23/NO', 'SA.24/NO FR.95/NC', 'FR.96/NC SL2.黑', 'SL2.蓝 SL1.黑', 'SL1.黑 KM.53/NO'],
      ...['SL1.蓝 KM.A1', 'KM.A1 KM.54/NO', 'KM.A2 QF.#8'],
    ],
  },
  schematic: {
    parts: {
      QF: 'rcd_3pn',
      'KM main': 'main_contact',
      FR: 'thermal_relay',
      M: 'motor_3phase',
      SA: 'rotary_switch_no',
      'FR nc': 'thermal_relay_contact_nc',
      SL2: 'float_switch_nc',
      SL1: 'float_switch_nc',
      'KM hold': 'contact_no',
      KM: 'coil',
    },
    sheet: `
      L1, L2, L3, N | SA    |
      QF            | FR nc |
      KM main       | SL2   |
      FR            | SL1   | KM hold
      M             | KM    |
      PE            |       |`,
    wires: `${DRAWN_PUMP_SUPPLY}
      QF.2 - SA.1
      SA.2 - FR nc.1
      FR nc.2 - SL2.1
      SL2.2 - SL1.1 - KM hold.1
      SL1.2 - KM hold.2
      SL1.2 - KM.1
      KM.2 - QF.8`,
  },
  proof: [
    ['QF, SA', 'KM down, M forward'],
    ['SL1', 'KM down, M forward'],
    ['SL2', 'KM up, M stop'],
    ['SL2', 'KM up, M stop'],
    ['SL1', 'KM down, M forward'],
  ],
  mistake: [
    'SL1.黑 KM.53/NO',
    'SL2.黑 KM.53/NO',
    [
      ['QF, SA', 'KM down, M forward'],
      ['SL1, SL2', 'KM down, M forward'],
    ],
  ],
  film: {
    wiring: {
      'N QF.#1': '浮球泡在水里：水泵和控制电路都要经过漏电保护器',
      'E M.PE': '外壳接 PE：漏电时保护器才能马上跳闸',
      'QF.2 SA.23/NO': 'SA 允许自动上水，FR 的常闭防过载',
      'FR.96/NC SL2.黑': '高水位浮球 SL2 像停止按钮，串在前面',
      'SL2.蓝 SL1.黑': '低水位浮球 SL1 像起动按钮，两端并联自锁',
      'KM.A2 QF.#8': '线圈的中性线也从保护器后面取，否则它一工作就跳闸',
    },
    proof: [
      '水箱空：SA 转到自动，水泵起动',
      '水升过 SL1：靠自锁继续上水',
      '水到 SL2：停泵',
      '水刚降下一点，还不起动',
      '水低过 SL1：才重新上水',
    ],
    mistake: ['自锁接在了 SL2 前面', '水满了，SL2 断不开自锁，泵还在转'],
  },
}
