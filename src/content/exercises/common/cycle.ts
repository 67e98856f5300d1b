/*
 * Describes a motor that runs and rests in turn, driven by two on-delay relays that switch one
 * another. The panel wires and the schematic give the same circuit twice, and both take the motor
 * side from shared helpers for KM. In the schematic KT1 appears as a coil and two contacts, KT2 as
 * a coil and one, so a change to a relay terminal touches several entries.
 */
import type { ExerciseSource } from '#content/exercises/exercise.ts'
import {
  BEFORE_WIRING,
  drawnMainCircuit,
  FILMED_MAIN_CIRCUIT,
  MOTOR_SUPPLY,
  mainCircuit,
} from '#content/exercises/starter.ts'

/**
 * Traced from SA closing: KT1 and KM have power at 0 s; at 5 s KT1 moves from 5 to 6, dropping KM
 * and starting KT2; at 10 s KT2 opens its 5, KT1 lets go, and its return restores KM and cuts KT2,
 * whose return starts KT1 again. The last proof step reaches 20 s, when KM is due to come back, so
 * the stop there is the work of SA. With KT1 fed from KT2.8 the first 5 s look right, and the
 * difference shows at 10 s, when KM stays up.
 */
export const cycle: ExerciseSource = {
  key: 'common-cycle',
  type: 1,
  title: '循环运行',
  desc: '两个时间继电器轮流计时，转一会儿，停一会儿。',
  level: 4,
  info: `
## 任务

旋钮 SA 拨到接通，电动机转 5 秒、停 5 秒，一直循环；拨回断开就停止。转和停的时间可以分别设定。

## 怎么接

- QF 的 2 → SA 的 23、24 → FR 常闭 → KT2 和 KT1 的公共端 8。
- KT2 的 **5**（延时常闭）→ KT1 线圈的 2。
- KT1 的 **5**（延时常闭）→ KM 线圈；**6**（延时常开）→ KT2 线圈的 2。
- KM 的 A2、两个 KT 的 7 接 N。

## 为什么

KT1 计的是转的时间：时间到，KM 断电，KT2 开始计停的时间。KT2 时间到，断开 KT1；KT1 返回，KT2 也跟着返回，于是又从头开始。

## 容易接错

KT1 的线圈要经过 KT2 的常闭。如果直接接在 KT2 的 8 上，KT1 永远不返回：**转一次就再也不转了**。

停着的时候它随时会自己起动。检修要断开 QF，验电并挂牌；FR 要放在手动复位。

${BEFORE_WIRING}`,
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Air3PSwitchSprite',
      KM: 'AcContactorSprite',
      KT1: 'OnDelayTimeRelaySprite',
      FR: 'ThermalRelaySprite',
      SA: 'RotarySwitch2Sprite',
      KT2: 'OnDelayTimeRelaySprite',
      M: 'ThreePhaseMotorSprite',
    },
    wires: [
      ...mainCircuit('KM'),
      ...['QF.2 SA.23/NO', 'SA.24/NO FR.95/NC', 'FR.96/NC KT2.8/COM', 'KT2.8/COM KT1.8/COM'],
      ...['KT2.5/NC KT1.2/A1', 'KT1.5/NC KM.A1', 'KT1.6/NO KT2.2/A1', 'KT2.7/A2 KT1.7/A2'],
      ...['KT1.7/A2 KM.A2', 'KM.A2 N'],
    ],
  },
  schematic: {
    parts: {
      QF: 'circuit_breaker_3p',
      'KM main': 'main_contact',
      FR: 'thermal_relay',
      M: 'motor_3phase',
      SA: 'rotary_switch_no',
      'FR nc': 'thermal_relay_contact_nc',
      KT1: 'on_delay_time_coil',
      KT2: 'on_delay_time_coil',
      'KT2 nc': 'on_delay_contact_nc',
      'KT1 nc': 'on_delay_contact_nc',
      'KT1 no': 'on_delay_contact_no',
      KM: 'coil',
    },
    sheet: `
      L1, L2, L3 | SA     |        |
      QF         | FR nc  |        |
      KM main    | KT2 nc | KT1 no | KT1 nc
      FR         | KT1    | KT2    | KM
      M          | N      |        |
      PE         |        |        |`,
    wires: `${drawnMainCircuit('KM')}
      QF.4 - SA.1
      SA.2 - FR nc.1
      FR nc.2 - KT2 nc.1 - KT1 no.1 - KT1 nc.1
      KT2 nc.2 - KT1.1
      KT1 no.2 - KT2.1
      KT1 nc.2 - KM.1
      KT1.2 - N
      KT1.2 - KT2.2 - KM.2`,
  },
  proof: [
    ['QF, SA', 'KM down, M forward'],
    ['5 s', 'KM up, M stop'],
    ['5 s', 'KM down, M forward'],
    ['5 s', 'KM up, M stop'],
    ['5 s, SA', 'KM up, M stop'],
  ],
  mistake: [
    'KT2.5/NC KT1.2/A1',
    'KT2.8/COM KT1.2/A1',
    [
      ['QF, SA', 'KM down, M forward'],
      ['5 s', 'KM up, M stop'],
      ['5 s', 'KM up, M stop'],
      ['5 s', 'KM up, M stop'],
    ],
  ],
  film: {
    wiring: {
      ...FILMED_MAIN_CIRCUIT,
      'QF.2 SA.23/NO': 'SA 接通才循环；过载时，FR 的常闭断开停机',
      'FR.96/NC KT2.8/COM': '两个时间继电器轮流计时：KT1 计转的时间，KT2 计停的时间',
      'KT2.5/NC KT1.2/A1': 'KT1 的线圈经过 KT2 的常闭：停够了，两个都返回，从头开始',
      'KT1.5/NC KM.A1': 'KM 经过 KT1 的常闭：时间到就断电，换 KT2 计时',
    },
    proof: [
      'SA 接通：电动机转，KT1 计时',
      '转够了：KM 断电，KT2 开始计时',
      '停够了：自己又起动，所以停着时也别靠近',
      '一直这样循环',
      'SA 断开：停机，不再循环',
    ],
    mistake: ['KT1 的线圈没有经过 KT2 的常闭', 'KT1 永远不返回：转一次就再也不转了'],
  },
}
