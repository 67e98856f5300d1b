/*
 * Data for two motors where the spindle M2 can run only while the oil pump M1 is energised. The
 * main circuits and the common parts come from two-motors.ts, and this exercise adds the buttons
 * and the control wires. Both overload contacts and SB1 lie in series ahead of the two coil
 * branches, so opening one of them stops both motors. The start order comes from a single contact
 * of KM1 in the branch of KM2.
 */
import type { ExerciseSource } from '#content/exercises/exercise.ts'
import { BEFORE_WIRING, MOTOR_SUPPLY } from '#content/exercises/starter.ts'
import { DRAWN_TWO_MOTORS, TWO_MOTORS, TWO_MOTORS_PARTS } from './two-motors.ts'

/**
 * KM2's branch runs SB3.24, KM2.54, KM1.83-84, KM2.A1. The KM1 contact comes after the point where
 * the button and KM2's own holding contact meet, so it blocks a start and also drops a running KM2
 * when KM1 releases. The first proof row presses SB3 before SB2 to show that nothing pulls in. In
 * the mistake the coil hangs on 83, so SB3 reaches it without crossing the contact and M2 runs
 * while M1 stands still. The drawing has a second earth symbol, PE b, for the second motor.
 */
export const startInOrder: ExerciseSource = {
  key: 'common-start-in-order',
  type: 1,
  title: '顺序起动',
  desc: '油泵先起动，主轴才能起动。',
  level: 3,
  info: `
## 任务

M1 是润滑油泵，M2 是主轴。按 SB2 起动油泵，再按 SB3 才能起动主轴。按 SB1 一起停止。

## 怎么接

- 两台电动机各有自己的接触器和热继电器，都从 QF 取电。
- FR1、FR2 的常闭**串联**，任何一台过载，两台都停。
- 油泵：SB2 常开 → KM1 线圈，KM1 的 53、54 自锁。
- 主轴：SB3 常开 → **KM1 的 83、84** → KM2 线圈，KM2 的 53、54 自锁。

## 为什么

KM1 没有吸合，83、84 是断开的，按 SB3 不起作用。油泵停了，83、84 断开，主轴也跟着停，不会干磨。

## 容易接错

KM2 的 A1 要接 KM1 的 **84**。如果接在 83 上，这一道条件就没有了：油泵没开，**主轴也能起动**，轴承会烧坏。

${BEFORE_WIRING}`,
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
      SB3: 'ComplexSwitchGreenSprite',
      M1: 'ThreePhaseMotorSprite',
      M2: 'ThreePhaseMotorSprite',
    },
    wires: [
      ...TWO_MOTORS,
      ...['QF.2 FR1.95/NC', 'FR1.96/NC FR2.95/NC', 'FR2.96/NC SB1.11/NC', 'SB1.12/NC SB3.23/NO'],
      ...['SB1.12/NC SB2.23/NO', 'SB2.23/NO KM1.53/NO', 'KM1.53/NO KM2.53/NO', 'SB2.24/NO KM1.54/NO'],
      ...['KM1.54/NO KM1.A1', 'SB3.24/NO KM2.54/NO', 'KM2.54/NO KM1.83/NO', 'KM1.84/NO KM2.A1'],
      ...['KM2.A2 KM1.A2', 'KM1.A2 N'],
    ],
  },
  schematic: {
    parts: { ...TWO_MOTORS_PARTS, SB1: 'button_nc', SB2: 'button_no', SB3: 'button_no' },
    sheet: `
      L1, L2, L3 |          |        |          |        |
      QF         |          |        |          |        |
      KM1 main   | KM2 main | FR1 nc |          |        |
      FR1        | FR2      | FR2 nc |          |        |
      M1         | M2       | SB1    |          |        |
      PE         | PE b     | SB2    | KM1 hold | SB3    | KM2 hold
                 |          |        |          | KM1 no |
                 |          | KM1    |          | KM2    |
                 |          | N      |          |        |`,
    wires: `${DRAWN_TWO_MOTORS}
      QF.4 - FR1 nc.1
      FR1 nc.2 - FR2 nc.1
      FR2 nc.2 - SB1.1
      SB1.2 - SB2.1 - KM1 hold.1 - SB3.1 - KM2 hold.1
      SB2.2 - KM1 hold.2
      SB2.2 - KM1.1
      SB3.2 - KM2 hold.2
      SB3.2 - KM1 no.1
      KM1 no.2 - KM2.1
      KM1.2 - N
      KM1.2 - KM2.2`,
  },
  proof: [
    ['QF, SB3', 'KM1 up, KM2 up, M2 stop'],
    ['SB2', 'M1 forward, M2 stop'],
    ['SB3', 'M1 forward, M2 forward'],
    ['SB1', 'M1 stop, M2 stop'],
  ],
  mistake: ['KM1.84/NO KM2.A1', 'KM1.83/NO KM2.A1', [['QF, SB3', 'M1 stop, M2 forward']]],
  film: {
    wiring: {
      'L1 QF.1': '两台电动机各有接触器和热继电器：先接油泵 M1',
      'KM1.1/L1 KM2.1/L1': '再接主轴 M2',
      'QF.2 FR1.95/NC': '两个 FR 的常闭串联：哪台过载，都一起停',
      'SB2.24/NO KM1.54/NO': '油泵：SB2 起动，KM1 的 53、54 自锁',
      'SB3.24/NO KM2.54/NO': '主轴：SB3 起动，KM2 的 53、54 自锁',
      'KM2.54/NO KM1.83/NO': '主轴线圈前串 KM1 的常开 83、84：油泵起动了，它才能得电',
    },
    proof: ['先按 SB3：油泵没开，主轴不转', '按 SB2：油泵起动', '再按 SB3：主轴起动', '按 SB1：一起停'],
    mistake: ['KM2 的线圈接在 KM1 的 83 上，没有经过触头', '油泵没开，主轴也能起动，轴承会烧坏'],
  },
}
