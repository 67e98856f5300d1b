/*
 * Describes a fan that runs on after the stop button, by keeping two feeds apart: the coil of the
 * off-delay relay hangs behind SB1, its delayed contact takes power in front of it. The panel, the
 * drawing and the captions repeat that split, and it has to survive in each when a wire is moved.
 * FR stands ahead of both feeds.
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
 * FR.96, SB1.11 and KT.8 are one point, SB1.12 the next. Pressing SB1 takes power from KT.2 while
 * KT.8 to KT.6 still feeds KM, and 5 s later that contact opens. An overload removes power from
 * KT.8 too, so KM drops with no run-on. In the mistake KM.A1 sits on KT.3, the same point as the
 * coil: the start looks right, so the second step is needed, where SB1 gives KM up in place of KM
 * down.
 */
export const delayedStop: ExerciseSource = {
  key: 'common-delayed-stop',
  type: 1,
  title: '延时停止',
  desc: '按停止以后，风机再转 5 秒，把余热吹走。',
  level: 3,
  info: `
## 任务

按 SB2，风机 M 立即起动。按 SB1 以后，风机再转 5 秒才停。过载时要马上停。

## 怎么接

- SB2 常开 → **断电延时**继电器 KT 的线圈 2，7 接 N。
- KT 的瞬动触点 1、3 与 SB2 并联，作自锁。
- KT 的延时触点 8、6 → KM 线圈。8 接 SB1 的 11，也就是从 SB1 **之前**取电。

## 为什么

线圈一得电，8、6 立即闭合；线圈断电后开始计时，时间到才断开。SB1 只断开 KT 的线圈，不能断开 KM 的电源，否则就没有延时了。FR 在最前面，过载时一起断开。

## 容易接错

KM 要接在延时触点 **6** 上。如果接在瞬动触点 3 上，一按 SB1 风机马上就停，余热散不出去。

按了停止，机器还在转，还有电。等它停稳，断开 QF 并验电，才能动手。

${BEFORE_WIRING}`,
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Air3PSwitchSprite',
      KM: 'AcContactorSprite',
      KT: 'OffDelayTimeRelaySprite',
      FR: 'ThermalRelaySprite',
      M: 'ThreePhaseMotorSprite',
      SB1: 'ComplexSwitchRedSprite',
      SB2: 'ComplexSwitchGreenSprite',
    },
    wires: [
      ...mainCircuit('KM'),
      ...['QF.2 FR.95/NC', 'FR.96/NC SB1.11/NC', 'SB1.11/NC KT.8/COM', 'SB1.12/NC KT.1/COM'],
      ...['SB1.12/NC SB2.23/NO', 'SB2.24/NO KT.2/A1', 'KT.2/A1 KT.3/NO', 'KT.6/NO KM.A1', 'KT.7/A2 KM.A2'],
      ...['KM.A2 N'],
    ],
  },
  schematic: {
    parts: {
      ...DRAWN_MOTOR_AND_STOP,
      SB2: 'button_no',
      KT: 'off_delay_time_coil',
      'KT hold': 'contact_no',
      'KT no': 'off_delay_contact_no',
      KM: 'coil',
    },
    sheet: `
      L1, L2, L3 | FR nc |         |
      QF         | SB1   |         |
      KM main    | SB2   | KT hold | KT no
      FR         | KT    |         | KM
      M          | N     |         |
      PE         |       |         |`,
    wires: `${drawnMainCircuit('KM')}
      QF.4 - FR nc.1
      FR nc.2 - SB1.1
      SB1.2 - SB2.1 - KT hold.1
      SB2.2 - KT hold.2
      SB2.2 - KT.1
      FR nc.2 - KT no.1
      KT no.2 - KM.1
      KT.2 - N
      KT.2 - KM.2`,
  },
  proof: [
    ['QF, SB2', 'KM down, M forward'],
    ['SB1', 'KM down, M forward'],
    ['5 s', 'KM up, M stop'],
  ],
  mistake: [
    'KT.6/NO KM.A1',
    'KT.3/NO KM.A1',
    [
      ['QF, SB2', 'KM down, M forward'],
      ['SB1', 'KM up, M stop'],
    ],
  ],
  film: {
    wiring: {
      ...FILMED_MAIN_CIRCUIT,
      'QF.2 FR.95/NC': 'FR 在最前面：过载时全部断开',
      'SB1.11/NC KT.8/COM': '延时触点从 SB1 前面取电：按了停止，KM 还有电',
      'SB1.12/NC KT.1/COM': 'SB1 只断开 KT 的线圈，断电后才开始计时',
      'KT.2/A1 KT.3/NO': '自锁：KT 的瞬动触点 1、3 并联在 SB2 两端',
      'KT.6/NO KM.A1': 'KM 接在延时触点 6 上：到时间才断开',
    },
    proof: ['按 SB2：风机转', '按 SB1：风机继续转，吹走余热', '5 秒到：自动停'],
    mistake: ['KM 接在瞬动触点 3 上', '一按 SB1 风机马上停，余热散不出去'],
  },
}
