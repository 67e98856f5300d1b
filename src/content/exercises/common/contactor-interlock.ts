/*
 * Describes the reversing exercise in which a change of direction needs a stop first. The same
 * circuit stands here as panel wiring and as a drawing, and the proof steps give the contactor and
 * motor states that the wiring should lead to. The mistake and the film captions refer to wires by
 * their exact text, so the spelling of a wire has to change in those places together.
 */
import type { ExerciseSource } from '#content/exercises/exercise.ts'
import { DRAWN_SWAPPED_BEFORE, drawnInterlock, SWAPPED_BEFORE } from '#content/exercises/reversing.ts'
import { BEFORE_WIRING, FILMED_MAIN_CIRCUIT, FILMED_STOP, MOTOR_SUPPLY } from '#content/exercises/starter.ts'

/**
 * KM1.54 joins SB2.24 ahead of KM2.61, so both the button and the hold of KM1 pass through KM2's
 * closed contact. With KM2 in, SB2 therefore gives KM1.A1 nothing. The mistake moves KM1.A1 from
 * 62 to 61: the contact is bypassed, both contactors pull in, and the swapped incoming phases
 * meet, which the expected "QF off" shows. In the steps, "down" means pulled in and "up" means
 * released.
 */
export const contactorInterlock: ExerciseSource = {
  key: 'common-contactor-interlock',
  type: 1,
  title: '接触器互锁正反转',
  desc: '两个接触器的常闭触头互相串入对方的线圈回路。',
  level: 3,
  info: `
## 任务

按 SB2 正转，按 SB3 反转，按 SB1 停止。要换方向，必须先停下来。

## 怎么接

- KM1 正转，相序不变。KM2 反转，在**进线侧**对调 L1 和 L3：KM1 的 1 接 KM2 的 5，5 接 KM2 的 1。
- 出线侧一一对应：2 接 2，4 接 4，6 接 6。两侧都对调，等于没有对调。
- 自锁：两个接触器的 53、54 各与自己的起动按钮并联。
- **互锁**：KM2 的常闭 61、62 串在 KM1 线圈前，KM1 的 61、62 串在 KM2 线圈前。

## 为什么

两个接触器同时吸合，L1 和 L3 就直接碰在一起。有了互锁，一个吸合，另一个的线圈回路就断开，按错按钮也不会出事。

## 容易接错

KM1 的 A1 要接 KM2 的 62。如果接在 61 上，互锁就被绕过去了：反转时一按 SB2，两个接触器同时吸合，**相间短路**。

${BEFORE_WIRING}`,
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Air3PSwitchSprite',
      FR: 'ThermalRelaySprite',
      M: 'ThreePhaseMotorSprite',
      KM1: 'AcContactorSprite',
      KM2: 'AcContactorSprite',
      SB1: 'ComplexSwitchRedSprite',
      SB2: 'ComplexSwitchGreenSprite',
      SB3: 'ComplexSwitchBlackSprite',
    },
    wires: [
      ...SWAPPED_BEFORE,
      ...['QF.2 FR.95/NC', 'FR.96/NC SB1.11/NC', 'SB1.12/NC KM2.53/NO', 'SB1.12/NC SB2.23/NO'],
      ...['KM2.53/NO KM1.53/NO', 'KM1.53/NO SB3.23/NO', 'SB2.24/NO KM2.61/NC', 'KM2.61/NC KM1.54/NO'],
      ...['KM2.62/NC KM1.A1', 'SB3.24/NO KM1.61/NC', 'KM1.61/NC KM2.54/NO', 'KM1.62/NC KM2.A1'],
      ...['KM2.A2 KM1.A2', 'KM1.A2 N'],
    ],
  },
  schematic: drawnInterlock(DRAWN_SWAPPED_BEFORE),
  proof: [
    ['QF, SB2', 'KM1 down, KM2 up, M forward'],
    ['SB3', 'KM1 down, KM2 up, M forward'],
    ['SB1, SB3', 'KM1 up, KM2 down, M reverse'],
    ['SB2', 'KM1 up, KM2 down, M reverse'],
    ['SB1', 'KM1 up, KM2 up, M stop'],
  ],
  mistake: [
    'KM2.62/NC KM1.A1',
    'KM2.61/NC KM1.A1',
    [
      ['QF, SB3', 'KM2 down, M reverse'],
      ['SB2', 'QF off, M stop'],
    ],
  ],
  film: {
    wiring: {
      ...FILMED_MAIN_CIRCUIT,
      'KM1.1/L1 KM2.5/L3': '反转：对调任意两根相线。这里在 KM2 的进线侧对调 L1 和 L3',
      ...FILMED_STOP,
      'SB1.12/NC KM2.53/NO': '自锁：两个 53 都接在 SB1 后面，按 SB1 都能停',
      'SB2.24/NO KM2.61/NC': '互锁：KM1 线圈前串 KM2 的常闭',
      'SB3.24/NO KM1.61/NC': 'KM2 线圈前串 KM1 的常闭：两个不会同时吸合',
    },
    proof: [
      '按 SB2：正转',
      '正转时按 SB3 不起作用：互锁断开了 KM2 的线圈',
      '先按 SB1 停下，再按 SB3：反转',
      '反转时按 SB2，也不起作用',
      '按 SB1：停',
    ],
    mistake: ['KM1 的线圈接在 KM2 的 61 上，绕过了互锁', '反转时一按 SB2，两个接触器同时吸合：相间短路'],
  },
}
