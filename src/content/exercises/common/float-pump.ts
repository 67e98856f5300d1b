/*
 * Describes a pump switched by a float, and exports its supply, both as panel wires and as drawn
 * lines, apart from the exercise. The neutral runs through the breaker in both forms, and the
 * control circuit returns to its outgoing side.
 */
import type { ExerciseSource } from '#content/exercises/exercise.ts'
import { BEFORE_WIRING, MOTOR_SUPPLY, mainCircuit } from '#content/exercises/starter.ts'

/** A residual-current breaker also takes the neutral of the control circuit. */
export const PUMP_SUPPLY = ['N QF.#1', ...mainCircuit('KM')]

/**
 * Slash lists pair up in order, so L3 goes to QF.5 and N to QF.7. QF.8, the outgoing neutral, is
 * left open here: whoever uses this text adds the coil return to it, as floatPump does with KM.2 -
 * QF.8.
 */
export const DRAWN_PUMP_SUPPLY = `
      L1/L2/L3/N - QF.1/3/5/7
      QF.2/4/6 - KM main.1/2/3
      KM main.4/5/6 - FR.1/2/3
      FR.4/5/6 - M.1/2/3
      PE - M.4`

/**
 * There is no hold: KM follows SA, FR and SL in series, so it pulls in again by itself when the
 * last open one closes. In the proof SL is named twice, first rising to open the black and blue
 * pair, then falling to close it. KM.A2 goes to QF.#8 because a direct return to N would pass the
 * coil current through one pole of the breaker and not back, an imbalance it trips on. On the
 * brown wire both results are inverted.
 */
export const floatPump: ExerciseSource = {
  key: 'common-float-pump',
  type: 1,
  title: '浮球开关控制水泵',
  desc: '水箱缺水时自动上水，水满后停泵。',
  level: 2,
  info: `
## 任务

旋钮 SA 拨到接通，水泵自动工作：水位低，浮球开关 SL 接通，水泵上水；水位高，SL 断开，停泵。

## 怎么接

- 主电路：电源 → 漏电保护器 QF → KM 主触头 → FR 热元件 → 水泵，外壳接 PE。
- 控制电路：QF 的 2 → SA 的 23、24 → FR 常闭 → 浮球**黑**线；**蓝**线 → KM 线圈。
- 线圈的 A2 接 QF **出线侧**的 N。
- 往水箱上水，用黑和蓝；从水坑排水，才用黑和棕。不用的一根包好绝缘。

## 为什么

浮球泡在水里，又带 220V，供电回路必须装 30mA 的漏电保护器。控制电流从相线出去、从 N 回来，两根都要经过保护器，否则它一工作就跳闸。

## 容易接错

棕、蓝接错，动作正好相反：**缺水不上水，水满了还在上**，水从箱顶流出来。各厂的线色不同，接线前用万用表量一量。

SL 会让水泵自己起动。检修水泵要断开 QF，验电并挂牌；FR 要放在手动复位。

${BEFORE_WIRING}`,
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Rcd3PNSprite',
      SA: 'RotarySwitch2Sprite',
      SL: 'FloatSwitchSprite',
      KM: 'AcContactorSprite',
      FR: 'ThermalRelaySprite',
      M: 'ThreePhaseMotorSprite',
    },
    wires: [...PUMP_SUPPLY, ...['QF.2 SA.23/NO', 'SA.24/NO FR.95/NC', 'FR.96/NC SL.黑', 'SL.蓝 KM.A1', 'KM.A2 QF.#8']],
  },
  schematic: {
    parts: {
      QF: 'rcd_3pn',
      'KM main': 'main_contact',
      FR: 'thermal_relay',
      M: 'motor_3phase',
      SA: 'rotary_switch_no',
      'FR nc': 'thermal_relay_contact_nc',
      SL: 'float_switch_nc',
      KM: 'coil',
    },
    sheet: `
      L1, L2, L3, N |
      QF            | SA
      KM main       | FR nc
      FR            | SL
      M             | KM
      PE            |`,
    wires: `${DRAWN_PUMP_SUPPLY}
      QF.2 - SA.1
      SA.2 - FR nc.1
      FR nc.2 - SL.1
      SL.2 - KM.1
      KM.2 - QF.8`,
  },
  proof: [
    ['QF', 'KM up, M stop'],
    ['SA', 'KM down, M forward'],
    ['SL', 'KM up, M stop'],
    ['SL', 'KM down, M forward'],
    ['SA', 'KM up, M stop'],
  ],
  mistake: [
    'SL.蓝 KM.A1',
    'SL.棕 KM.A1',
    [
      ['QF, SA', 'KM up, M stop'],
      ['SL', 'KM down, M forward'],
    ],
  ],
  film: {
    wiring: {
      'N QF.#1': '浮球泡在水里：水泵和控制电路都要经过漏电保护器',
      'E M.PE': '外壳接 PE：漏电时保护器才能马上跳闸',
      'QF.2 SA.23/NO': 'SA 接通才自动上水；过载时，FR 的常闭断开停泵',
      'FR.96/NC SL.黑': '往水箱上水，用浮球的黑线和蓝线：缺水接通，水满断开',
      'KM.A2 QF.#8': '线圈的中性线也从保护器后面取，否则它一工作就跳闸',
    },
    proof: [
      '合上 QF：SA 没有接通，水泵不转',
      'SA 接通，水箱缺水：上水',
      '水满：浮球升起，停泵',
      '水用掉了：又自动上水',
      'SA 断开：停泵',
    ],
    mistake: ['接成了浮球的棕线', '动作正好相反：缺水不上水，水满了还在上'],
  },
}
