/*
 * Data for two conveyors that start in the order M1, M2 and stop in the order M2, M1. The main
 * circuits and the common parts come from two-motors.ts, and this exercise adds a stop and a start
 * button for each motor. Two contacts set the order: one of KM1 in series with KM2's coil for
 * starting, and one of KM2 in parallel with SB1 for stopping. The overload contacts lie ahead of
 * both branches, so a trip stops both motors whatever the order.
 */
import type { ExerciseSource } from '#content/exercises/exercise.ts'
import { BEFORE_WIRING, MOTOR_SUPPLY } from '#content/exercises/starter.ts'
import { DRAWN_TWO_MOTORS, TWO_MOTORS, TWO_MOTORS_PARTS } from './two-motors.ts'

/**
 * With KM2 in, current passes SB1 through KM2.83-84, so the first SB1 row in the proof changes
 * nothing; after SB3 has released KM2, the same press stops M1. SB3 takes its supply from SB1.11,
 * ahead of SB1, so M2's branch does not pass through that button. In the mistake KM2.84 goes to
 * SB1.11, the point that 83 is already joined to, so the contact bridges nothing. SB1 then drops
 * KM1, whose 83-84 opens and drops KM2 as well. Wires and drawing must both keep KM2's contact
 * across the two ends of SB1.
 */
export const stopInOrder: ExerciseSource = {
  key: 'common-stop-in-order',
  type: 1,
  title: '顺序起动、逆序停止',
  desc: '两条传送带：接料的先开后停，物料不会堆住。',
  level: 4,
  info: `
## 任务

物料从 M2 的皮带落到 M1 的皮带上。先起动 M1，才能起动 M2；先停 M2，才能停 M1。

- M1：SB1 停止，SB2 起动。
- M2：SB3 停止，SB4 起动。

## 怎么接

- **起动的条件**：KM1 的常开 83、84 串在 KM2 的线圈回路里。
- **停止的条件**：KM2 的常开 83、84 **并联**在 SB1 的常闭 11、12 两端。
- 两个接触器的 53、54 各与自己的起动按钮并联，作自锁。
- SB1 和 SB3 都从 FR2 的 96 取电。

## 为什么

M2 在转，KM2 的 83、84 闭合，按 SB1 时电流从旁边过去，M1 停不下来。M2 停了以后，SB1 才起作用。

## 容易接错

KM2 的 84 要接 SB1 的 **12**。如果接在 11 上，这一道条件就没有了：M2 在转也能按 SB1，两台**一起停**，物料留在皮带上，下次要带着负荷起动。

两台一起停要靠过载保护和 QF，实际机器上还要装急停。${BEFORE_WIRING}`,
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Air3PSwitchSprite',
      KM1: 'AcContactorSprite',
      KM2: 'AcContactorSprite',
      SB1: 'ComplexSwitchRedSprite',
      SB2: 'ComplexSwitchGreenSprite',
      FR1: 'ThermalRelaySprite',
      FR2: 'ThermalRelaySprite',
      SB3: 'ComplexSwitchRedSprite',
      SB4: 'ComplexSwitchGreenSprite',
      M1: 'ThreePhaseMotorSprite',
      M2: 'ThreePhaseMotorSprite',
    },
    wires: [
      ...TWO_MOTORS,
      ...['QF.2 FR1.95/NC', 'FR1.96/NC FR2.95/NC', 'FR2.96/NC KM2.83/NO', 'FR2.96/NC SB1.11/NC'],
      ...['SB1.11/NC SB3.11/NC', 'SB1.12/NC KM2.84/NO', 'SB1.12/NC SB2.23/NO', 'SB2.23/NO KM1.53/NO'],
      ...['SB2.24/NO KM1.54/NO', 'KM1.54/NO KM1.A1', 'SB3.12/NC SB4.23/NO', 'SB4.23/NO KM2.53/NO'],
      ...['SB4.24/NO KM2.54/NO', 'KM2.54/NO KM1.83/NO', 'KM1.84/NO KM2.A1', 'KM2.A2 KM1.A2', 'KM1.A2 N'],
    ],
  },
  schematic: {
    parts: {
      ...TWO_MOTORS_PARTS,
      SB1: 'button_nc',
      'KM2 no': 'contact_no',
      SB2: 'button_no',
      SB3: 'button_nc',
      SB4: 'button_no',
    },
    sheet: `
      L1, L2, L3 |          |        |          |        |
      QF         |          |        |          |        |
      KM1 main   | KM2 main | FR1 nc |          |        |
      FR1        | FR2      | FR2 nc |          |        |
      M1         | M2       | SB1    | KM2 no   | SB3    |
      PE         | PE b     | SB2    | KM1 hold | SB4    | KM2 hold
                 |          |        |          | KM1 no |
                 |          | KM1    |          | KM2    |
                 |          | N      |          |        |`,
    wires: `${DRAWN_TWO_MOTORS}
      QF.4 - FR1 nc.1
      FR1 nc.2 - FR2 nc.1
      FR2 nc.2 - SB1.1 - KM2 no.1 - SB3.1
      SB1.2 - KM2 no.2
      SB1.2 - SB2.1 - KM1 hold.1
      SB2.2 - KM1 hold.2
      SB2.2 - KM1.1
      SB3.2 - SB4.1 - KM2 hold.1
      SB4.2 - KM2 hold.2
      SB4.2 - KM1 no.1
      KM1 no.2 - KM2.1
      KM1.2 - N
      KM1.2 - KM2.2`,
  },
  proof: [
    ['QF, SB4', 'M1 stop, M2 stop'],
    ['SB2', 'M1 forward, M2 stop'],
    ['SB4', 'M1 forward, M2 forward'],
    ['SB1', 'M1 forward, M2 forward'],
    ['SB3', 'M1 forward, M2 stop'],
    ['SB1', 'M1 stop, M2 stop'],
  ],
  mistake: [
    'SB1.12/NC KM2.84/NO',
    'SB1.11/NC KM2.84/NO',
    [
      ['QF, SB2, SB4', 'M1 forward, M2 forward'],
      ['SB1', 'M1 stop, M2 stop'],
    ],
  ],
  film: {
    wiring: {
      'L1 QF.1': 'M1 接料，M2 送料：各有自己的接触器和热继电器',
      'KM1.1/L1 KM2.1/L1': '再接送料的 M2，接法一样',
      'QF.2 FR1.95/NC': '两个 FR 的常闭串联：哪台过载，都一起停',
      'FR2.96/NC KM2.83/NO': 'KM2 的常开并联在 SB1 两端：M2 在转，SB1 就不起作用',
      'SB2.23/NO KM1.53/NO': '两台都用按钮加自锁：松手后继续转',
      'KM2.54/NO KM1.83/NO': 'KM2 线圈前串 KM1 的常开：M1 转了，M2 才能起动',
    },
    proof: [
      '先按 SB4：M1 没开，M2 不转',
      '按 SB2：M1 起动',
      '再按 SB4：M2 起动',
      '先按 SB1：M2 还在转，M1 停不下来',
      '按 SB3：M2 停',
      '再按 SB1：M1 才停，物料不会堆住',
    ],
    mistake: ['KM2 的 84 接到了 SB1 的 11', 'M2 在转也能按 SB1：两台一起停，物料留在皮带上'],
  },
}
