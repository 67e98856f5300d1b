import type { ExerciseSource } from '#content/exercises/exercise.ts'
import {
  DRAWN_STARTER,
  MOTOR_SUPPLY,
  mainCircuit,
  STARTER_DEVICES,
  TO_START_BUTTON,
} from '#content/exercises/starter.ts'

export const hold: ExerciseSource = {
  key: 'step-hold',
  type: 3,
  title: '自锁控制',
  desc: '在起动按钮两端并联接触器的常开触头，松手后继续运转。',
  level: 2,
  info: `
## 任务

电路现在只能点动：按住 SB2 才转。请再接两根线，让电动机松手后继续转，按 SB1 停止。

## 怎么接

- 接触器 KM 的 53 接 SB2 的 23。
- KM 的 54 接 SB2 的 24。

## 为什么

线圈吸合以后，53、54 闭合，电流绕过 SB2 继续供给线圈，这就是**自锁**。停电时接触器释放，来电后不会自己起动，要重新按 SB2，这叫失压保护。

## 容易接错

53 要接在 SB1 **之后**，也就是 SB2 的 23。如果接在 SB1 之前的 11 上，起动以后按 SB1 停不下来，遇到危险只能拉闸。`,
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: STARTER_DEVICES,
    given: [...mainCircuit('KM'), ...[...TO_START_BUTTON, 'SB2.24/NO KM.A1', 'KM.A2 N']],
    wires: ['KM.53/NO SB2.23/NO', 'KM.54/NO SB2.24/NO'],
  },
  schematic: DRAWN_STARTER,
  proof: [
    ['QF, SB2', 'KM down, M forward'],
    ['SB1', 'KM up, M stop'],
  ],
  mistake: [
    'KM.53/NO SB2.23/NO',
    'KM.53/NO SB1.11/NC',
    [
      ['QF, SB2', 'KM down, M forward'],
      ['SB1', 'KM down, M forward'],
      ['QF', 'KM up, M stop'],
    ],
  ],
  film: {
    wiring: {
      'KM.53/NO SB2.23/NO': '自锁：把 KM 的 53、54 并联在 SB2 两端',
      'KM.54/NO SB2.24/NO': 'KM 吸合以后，它替手按住了按钮',
    },
    proof: ['按 SB2：松手后电动机继续转', '按 SB1：线圈断电，自锁也断开'],
    mistake: ['53 接在停止按钮前面', '按 SB1 停不下来，只能拉闸'],
  },
}
