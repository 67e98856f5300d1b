import type { ExerciseSource } from '#content/exercises/exercise.ts'
import {
  DRAWN_STARTER,
  FILMED_STOP,
  MOTOR_SUPPLY,
  mainCircuit,
  STARTER_DEVICES,
  TO_START_BUTTON,
} from '#content/exercises/starter.ts'

/** For the school that shows how schools have exercises of their own. */
export const startAndStop: ExerciseSource = {
  key: 'step-start-and-stop',
  type: 3,
  channel: 'demo',
  title: '班级练习：电动机起动和停止',
  desc: '主电路已经接好，完成整个控制电路。',
  level: 3,
  info: `
## 任务

主电路已经接好。请接控制电路：按 SB2 起动并自锁，按 SB1 停止，过载时 FR 断开。

## 怎么接

- QF 的 2 → FR 的 95、96 → SB1 的 11、12 → SB2 的 23、24 → KM 的 A1，A2 → N。
- KM 的 53、54 并联在 SB2 两端。

## 容易接错

SB1 要用**常闭** 11、12。96 的线接到 SB1 的 12 上，停止按钮就被跳过了，按 SB1 停不下来。

接线前先断开 QF 并验电，接完自己查一遍，再请老师检查、通电。`,
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: STARTER_DEVICES,
    given: mainCircuit('KM'),
    wires: [...[...TO_START_BUTTON, 'SB2.24/NO KM.A1', 'KM.A2 N'], ...['KM.53/NO SB2.23/NO', 'KM.54/NO SB2.24/NO']],
  },
  schematic: DRAWN_STARTER,
  proof: [
    ['QF, SB2', 'KM down, M forward'],
    ['SB1', 'KM up, M stop'],
    ['SB2, FR', 'KM up, M stop'],
  ],
  mistake: [
    'FR.96/NC SB1.11/NC',
    'FR.96/NC SB1.12/NC',
    [
      ['QF, SB2', 'KM down, M forward'],
      ['SB1', 'KM down, M forward'],
    ],
  ],
  film: {
    wiring: {
      ...FILMED_STOP,
      'SB2.24/NO KM.A1': '起动按钮用常开：按下才给线圈通电',
      'KM.53/NO SB2.23/NO': '自锁：53、54 并联在 SB2 两端，松手也不断电',
    },
    proof: ['按 SB2：KM 吸合并自锁，电动机转', '按 SB1：线圈断电，电动机停', '运转中过载：FR 动作，电动机停'],
    mistake: ['96 接到 SB1 的 12，绕过了停止按钮', '按 SB1 停不下来：送电后，停止按钮一定要试'],
  },
}
