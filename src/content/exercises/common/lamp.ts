/*
 * Data for a lamp on one switch behind a two-pole breaker. The line passes through QF and then SA,
 * while the neutral passes through QF and goes straight to EL. The panel and the schematic
 * describe this same path, and the proof toggles SA twice to show both lamp states.
 */
import type { ExerciseSource } from '#content/exercises/exercise.ts'
import { BEFORE_WIRING } from '#content/exercises/starter.ts'

/**
 * Pin numbers differ between the two views: the panel's poles are 1 to 2 and 3 to 4, the drawn
 * ones 1 to 3 and 2 to 4. In the mistake the neutral sits on SA.L1, so EL has no return and stays
 * off, and closing SA then joins L to N and trips QF.
 */
export const lamp: ExerciseSource = {
  key: 'common-lamp',
  type: 1,
  title: '一灯一开关',
  desc: '相线进开关，再到灯；中性线直接到灯。',
  level: 1,
  info: `
## 任务

用开关 SA 控制电灯 EL。断路器 QF 断开时，相线和中性线一起断开。

## 怎么接

- 相线 L 接 QF 的 1，从 2 出来接开关的 L。
- 开关的 L1 接灯的 L。
- 中性线 N 接 QF 的 3，从 4 出来**直接**接灯的 N。

## 为什么

开关要断开相线。断开的如果是中性线，灯虽然灭了，灯座里还有 220V，换灯泡会触电。螺口灯座的中心触点接相线，螺纹壳接中性线。

## 容易接错

中性线不进开关。把中性线接到开关的 L1 上，一按开关，相线和中性线就直接碰在一起，**短路跳闸**。

换灯泡前先断开 QF，并验电。${BEFORE_WIRING}`,
  panel: {
    supplies: ['L', 'N'],
    devices: { QF: 'Air2PSwitchSprite', SA: 'SpstSwitchSprite', EL: 'LampSprite' },
    wires: ['L QF.1', 'QF.2 SA.L', 'SA.L1 EL.L', 'N QF.3', 'QF.4 EL.N'],
  },
  schematic: {
    parts: { QF: 'circuit_breaker_2p', SA: 'spst_switch', EL: 'lamp' },
    sheet: `
      L, N
      QF
      SA
      EL`,
    wires: `
      L - QF.1
      N - QF.2
      QF.3 - SA.1
      SA.2 - EL.1
      QF.4 - EL.2`,
  },
  proof: [
    ['QF', 'EL off'],
    ['SA', 'EL on'],
    ['SA', 'EL off'],
  ],
  mistake: [
    'QF.4 EL.N',
    'QF.4 SA.L1',
    [
      ['QF', 'QF on, EL off'],
      ['SA', 'QF off, EL off'],
    ],
  ],
  film: {
    wiring: {
      'L QF.1': '相线先过断路器，再进开关',
      'SA.L1 EL.L': '从开关到灯：断开以后，灯座里没有电',
      'N QF.3': '中性线也过断路器，但不进开关',
    },
    proof: ['合上 QF，开关没合：灯不亮', '合上 SA：灯亮', '断开 SA：灯灭'],
    mistake: ['中性线接到了开关上', '一按开关，相线和中性线直接碰在一起，短路跳闸'],
  },
}
