import type { ExerciseSource } from '#content/exercises/exercise.ts'
import { DRAWN_STARTER, MOTOR_SUPPLY, mainCircuit, STARTER_DEVICES } from '#content/exercises/starter.ts'

export const overload: ExerciseSource = {
  key: 'step-overload',
  type: 3,
  title: '热继电器过载保护',
  desc: '热元件在主电路，常闭触头在控制电路，两处都要接。',
  level: 3,
  info: `
## 任务

控制电路的按钮和自锁已经接好。请把热继电器 FR 接进去：三个热元件串在 KM 和电动机之间，常闭触头串在控制电路里。

## 怎么接

- KM 的 2、4、6 接 FR 的 1、3、5；FR 的 2、4、6 接电动机 U、V、W。
- QF 的 2 接 FR 的 95，FR 的 96 接停止按钮 SB1 的 11。

## 试一试

起动后点一下 FR 的红色测试按钮，它就按过载动作：KM 释放，电动机停。再点一下复位，要重新按 SB2 才起动。

## 为什么

过载时双金属片受热弯曲，顶开 95、96，线圈失电，主触头断开。热继电器**动作慢**，不能保护短路，短路靠 QF。

## 容易接错

控制电路要从 QF 经 95、96 再到 SB1。如果把 QF 的 2 直接接到 96，常闭触头就没有用上：FR 动作了，电动机照样转，直到烧坏。`,
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: STARTER_DEVICES,
    given: [
      ...mainCircuit('KM').filter((wire) => !wire.includes('FR')),
      ...['SB1.12/NC SB2.23/NO', 'SB2.24/NO KM.A1', 'KM.A2 N', 'KM.53/NO SB2.23/NO', 'KM.54/NO SB2.24/NO'],
    ],
    wires: [...mainCircuit('KM').filter((wire) => wire.includes('FR')), ...['QF.2 FR.95/NC', 'FR.96/NC SB1.11/NC']],
  },
  schematic: DRAWN_STARTER,
  proof: [
    ['QF, SB2', 'KM down, M forward'],
    ['FR', 'KM up, M stop'],
    ['FR', 'KM up, M stop'],
    ['SB2', 'KM down, M forward'],
  ],
  mistake: [
    'QF.2 FR.95/NC',
    'QF.2 FR.96/NC',
    [
      ['QF, SB2', 'KM down, M forward'],
      ['FR', 'KM down, M forward'],
    ],
  ],
  film: {
    wiring: {
      'KM.2/T1 FR.1/L1': '三个热元件串在主电路里：电动机的电流都要经过它',
      'QF.2 FR.95/NC': '常闭 95、96 串在控制电路：过载时断开线圈',
    },
    proof: [
      '按 SB2：电动机转',
      '过载：95、96 断开，KM 释放，电动机停',
      '冷却后复位：电动机不会自己转起来',
      '要重新按 SB2 才起动',
    ],
    mistake: ['电源直接接到 96，常闭没有用上', 'FR 动作了，电动机照样转，直到烧坏'],
  },
}
