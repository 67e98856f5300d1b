/*
 * Describes a motor that can run continuously or just while a button is held. The hold belongs to
 * the relay KA, and the contactor KM has two parallel feeds, one from a contact of KA and one from
 * SB3, so the two ways of running do not mix. In the drawing KA is split into its coil, KA hold
 * and KA run, which match the panel pairs 9 to 5 and 12 to 8.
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
 * SB2 powers KA.14, 9 to 5 holds it, and 12 to 8 feeds KM.A1. SB3 reaches KM.A1 directly; as KA.14
 * is not on that point, KA stays out and release drops KM. During continuous running, pressing and
 * releasing SB3 changes nothing, since 12 to 8 still feeds KM. The proof splits SB3 into press and
 * release to see both states. The mistake joins SB3.24 to KA.5, the same point as KA.14, and uses
 * a plain SB3, after which KM is still down although the button has been let go.
 */
export const jogAndRun: ExerciseSource = {
  key: 'common-jog-and-run',
  type: 1,
  title: '连续运转带点动',
  desc: '中间继电器管连续运转，点动按钮直接管接触器，互不影响。',
  level: 3,
  info: `
## 任务

按 SB2 连续运转，按 SB1 停止；按住 SB3 点动，松手就停。用中间继电器 KA 来做。

## 怎么接

- SB2 常开 → KA 线圈 14，13 接 N。
- KA 的 9、5 与 SB2 并联，作**自锁**。
- KA 的 12、8 与 SB3 并联，一起接到 KM 线圈。
- 这些常开都从 SB1 之后取电，按 SB1 全部停止。

## 为什么

自锁在 KA 上，不在 KM 上。按 SB3 时只有 KM 得电，KA 没有动作，松手就停。用复合按钮也能做，但接触器释放得慢时，一松手自锁又接通了，点动失控；用中间继电器不会。

## 容易接错

SB3 的 24 要接 KA 的 **8**。如果接在 5 上，按一下 SB3，KA 也得电并自锁：松手以后**电动机停不下来**，点动变成了连续运转。

${BEFORE_WIRING}`,
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Air3PSwitchSprite',
      KM: 'AcContactorSprite',
      SB1: 'ComplexSwitchRedSprite',
      SB2: 'ComplexSwitchGreenSprite',
      FR: 'ThermalRelaySprite',
      KA: 'IntermediateRelayAc8Sprite',
      SB3: 'ComplexSwitchBlackSprite',
      M: 'ThreePhaseMotorSprite',
    },
    wires: [
      ...mainCircuit('KM'),
      ...['QF.2 FR.95/NC', 'FR.96/NC SB1.11/NC', 'SB1.12/NC KA.12/COM', 'KA.12/COM KA.9/COM'],
      ...['KA.9/COM SB3.23/NO', 'SB3.23/NO SB2.23/NO', 'SB2.24/NO KA.14/A1', 'KA.14/A1 KA.5/NO'],
      ...['SB3.24/NO KA.8/NO', 'KA.8/NO KM.A1', 'KA.13/A2 KM.A2', 'KM.A2 N'],
    ],
  },
  schematic: {
    parts: {
      ...DRAWN_MOTOR_AND_STOP,
      SB2: 'button_no',
      'KA hold': 'contact_no',
      SB3: 'button_no',
      'KA run': 'contact_no',
      KA: 'coil',
      KM: 'coil',
    },
    sheet: `
      L1, L2, L3 | FR nc |         |     |
      QF         | SB1   |         |     |
      KM main    | SB2   | KA hold | SB3 | KA run
      FR         | KA    |         | KM  |
      M          | N     |         |     |
      PE         |       |         |     |`,
    wires: `${drawnMainCircuit('KM')}
      QF.4 - FR nc.1
      FR nc.2 - SB1.1
      SB1.2 - SB2.1 - KA hold.1 - SB3.1 - KA run.1
      SB2.2 - KA hold.2
      SB2.2 - KA.1
      SB3.2 - KA run.2
      SB3.2 - KM.1
      KA.2 - N
      KA.2 - KM.2`,
  },
  proof: [
    ['QF, SB2', 'KM down, M forward'],
    ['SB1', 'KM up, M stop'],
    ['press SB3', 'KM down, M forward'],
    ['release SB3', 'KM up, M stop'],
  ],
  mistake: ['SB3.24/NO KA.8/NO', 'SB3.24/NO KA.5/NO', [['QF, SB3', 'KM down, M forward']]],
  film: {
    wiring: {
      ...FILMED_MAIN_CIRCUIT,
      'QF.2 FR.95/NC': '先经 FR 的常闭和停止按钮：哪个断开，都能停机',
      'SB2.24/NO KA.14/A1': '自锁做在中间继电器 KA 上，不在 KM 上',
      'SB3.24/NO KA.8/NO': '点动按钮直接管 KM：KA 没有动作，松手就停',
      'KA.8/NO KM.A1': 'KA 的常开 12、8 也接通 KM：连续运转靠它',
    },
    proof: [
      '按 SB2：KA 自锁，KM 吸合，连续运转',
      '按 SB1：KA 和 KM 都断电，停',
      '按住 SB3：只有 KM 得电，电动机转',
      '松开 SB3：马上停',
    ],
    mistake: ['SB3 的 24 接到了 KA 的 5', '按一下 SB3，KA 也自锁了：松手停不下来'],
  },
}
