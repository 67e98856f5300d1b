/*
 * Describes a start with a warning: one on-delay relay first feeds the buzzer and then hands the
 * supply to the contactor. Its instantaneous contact keeps the relay powered after the button is
 * let go, while its delayed contact picks the load. The proof steps follow that order, and the
 * film has one caption for each of them.
 */
import type { ExerciseSource } from '#content/exercises/exercise.ts'
import {
  BEFORE_WIRING,
  DRAWN_MOTOR_AND_STOP,
  drawnMainCircuit,
  FILMED_MAIN_CIRCUIT,
  FILMED_STOP,
  MOTOR_SUPPLY,
  mainCircuit,
  TO_START_BUTTON,
} from '#content/exercises/starter.ts'

/**
 * KT.8 takes its supply from the coil terminal KT.2, so SB1 cuts the timer, the buzzer and KM
 * together, during the warning as well as after it. At 0 s the path is 8 to 5 and HA sounds; at 5
 * s it is 8 to 6 and KM pulls in. In the mistake KM.A1 sits on KT.3, which is joined to SB2.24, so
 * KM is live from the press and one step without a wait is enough to show it. HA.X2 and KT.7 reach
 * N through KM.A2.
 */
export const delayedStart: ExerciseSource = {
  key: 'common-delayed-start',
  type: 1,
  title: '延时起动',
  desc: '按下按钮先响铃预告，5 秒后电动机才转。',
  level: 3,
  info: `
## 任务

按 SB2，蜂鸣器 HA 响 5 秒，提醒大家离开；时间到，铃停，电动机起动。按 SB1 随时停止。

## 怎么接

- SB2 常开 → 通电延时继电器 KT 的线圈 2，7 接 N。
- KT 的**瞬动**触点 1、3 与 SB2 并联，作自锁。
- KT 的**延时**触点：公共端 8 接线圈的 2；5（常闭）接 HA，6（常开）接 KM 线圈。

## 为什么

KT 一得电，1、3 立即闭合，松手后继续计时。时间到，公共端 8 从 5 换到 6：HA 断电，KM 吸合。线圈一断电，全部触点立即返回。

传送带这类机器，起动的人看不见全部地方，先预告再起动，才不会伤人。

## 容易接错

KM 要接在延时触点 **6** 上。如果接在瞬动触点 3 上，一按 SB2 **电动机马上就转**，旁边的人来不及躲开。

${BEFORE_WIRING}`,
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Air3PSwitchSprite',
      KM: 'AcContactorSprite',
      KT: 'OnDelayTimeRelaySprite',
      FR: 'ThermalRelaySprite',
      SB1: 'ComplexSwitchRedSprite',
      SB2: 'ComplexSwitchGreenSprite',
      HA: 'BuzzerSprite',
      M: 'ThreePhaseMotorSprite',
    },
    wires: [
      ...mainCircuit('KM'),
      ...[...TO_START_BUTTON, 'SB2.24/NO KT.2/A1'],
      ...['SB2.23/NO KT.1/COM', 'SB2.24/NO KT.3/NO', 'KT.2/A1 KT.8/COM', 'KT.5/NC HA.X1', 'KT.6/NO KM.A1'],
      ...['HA.X2 KT.7/A2', 'KT.7/A2 KM.A2', 'KM.A2 N'],
    ],
  },
  schematic: {
    parts: {
      ...DRAWN_MOTOR_AND_STOP,
      SB2: 'button_no',
      KT: 'on_delay_time_coil',
      'KT hold': 'contact_no',
      'KT nc': 'on_delay_contact_nc',
      'KT no': 'on_delay_contact_no',
      HA: 'buzzer',
      KM: 'coil',
    },
    sheet: `
      L1, L2, L3 | FR nc |         |       |
      QF         | SB1   |         |       |
      KM main    | SB2   | KT hold |       |
      FR         |       |         | KT nc | KT no
      M          | KT    |         | HA    | KM
      PE         | N     |         |       |`,
    wires: `${drawnMainCircuit('KM')}
      QF.4 - FR nc.1
      FR nc.2 - SB1.1
      SB1.2 - SB2.1 - KT hold.1
      SB2.2 - KT hold.2 - KT nc.1 - KT no.1
      SB2.2 - KT.1
      KT nc.2 - HA.1
      KT no.2 - KM.1
      KT.2 - N
      KT.2 - HA.2 - KM.2`,
  },
  proof: [
    ['QF, SB2', 'HA on, KM up, M stop'],
    ['5 s', 'HA off, KM down, M forward'],
    ['SB1', 'HA off, KM up, M stop'],
  ],
  mistake: ['KT.6/NO KM.A1', 'KT.3/NO KM.A1', [['QF, SB2', 'KM down, M forward']]],
  film: {
    wiring: {
      ...FILMED_MAIN_CIRCUIT,
      ...FILMED_STOP,
      'SB2.24/NO KT.2/A1': '按下 SB2，时间继电器先得电',
      'SB2.23/NO KT.1/COM': '瞬动触点 1、3 作自锁：松手后继续计时',
      'KT.2/A1 KT.8/COM': '延时触点 8：先通 5 响铃，到时间换到 6 起动',
    },
    proof: ['按 SB2：铃响，电动机还不转', '5 秒到：铃停，电动机才转', '按 SB1：停'],
    mistake: ['KM 接在瞬动触点 3 上', '一按 SB2 马上就转，旁边的人来不及躲开'],
  },
}
