/*
 * Holds the exercise in which two changeover switches control one lamp. Unlike the motor exercises
 * it has no contactor and no holding contact: the lamp depends on the present positions of the
 * switches alone. Each switch named in a step flips and stays, so the order of the steps decides
 * what the lamp does.
 */
import type { ExerciseSource } from '#content/exercises/exercise.ts'
import { BEFORE_WIRING } from '#content/exercises/starter.ts'

/**
 * Both switches rest on L2, as the mistake shows: with the live wire on SA1.L1 the lamp is dark at
 * first, and it lights once SA2 moves to L1, whatever SA1 does. In the correct wiring the
 * positions run L2/L2 on, L1/L2 off, L1/L1 on, L2/L1 off, L2/L2 on. The drawing pairs SA1.2 with
 * SA2.3 and SA1.3 with SA2.2 and sets a switchState on SA2, whereas the panel joins like marks.
 */
export const twoWayLamp: ExerciseSource = {
  key: 'common-two-way-lamp',
  type: 1,
  title: '双控灯',
  desc: '楼梯上下、床头门口，两个开关都能开灯和关灯。',
  level: 1,
  info: `
## 任务

SA1 装在楼下，SA2 装在楼上。按哪一个，灯 EL 都要改变状态。

## 怎么接

- 相线从 QF 的 2 接 SA1 的**公共端 L**。
- 两个开关的 L1 接 L1，L2 接 L2。
- SA2 的公共端 L 接灯，中性线 N 直接接灯。

## 为什么

每按一次，公共端就在 L1 和 L2 之间换一边。两个开关换到同一根线上，灯亮；换到不同的线上，灯灭。

## 容易接错

进线要接在公共端。如果把相线接在 SA1 的 L1 上，SA1 就不起作用了，只有 SA2 能开关灯。拆旧开关前，先给公共端上的线做记号。

灯灭时，中间两根线里也总有一根带电。${BEFORE_WIRING}`,
  panel: {
    supplies: ['L', 'N'],
    devices: { QF: 'AirSwitchSprite', SA1: 'OnOffSprite', SA2: 'OnOffSprite', EL: 'LampSprite' },
    wires: ['L QF.1', 'QF.2 SA1.L', 'SA1.L1 SA2.L1', 'SA1.L2 SA2.L2', 'SA2.L EL.L', 'N EL.N'],
  },
  schematic: {
    parts: {
      QF: 'circuit_breaker_1p',
      SA1: 'two_pos_rotary_switch',
      SA2: { symbolType: 'two_pos_rotary_switch', switchState: 'right' },
      EL: 'lamp',
    },
    sheet: `
      L   | N
      QF  | EL
      SA1 | SA2`,
    wires: `
      L - QF.1
      QF.2 - SA1.1
      SA1.2/3 - SA2.3/2
      SA2.1 - EL.2
      EL.1 - N`,
  },
  proof: [
    ['QF', 'EL on'],
    ['SA1', 'EL off'],
    ['SA2', 'EL on'],
    ['SA1', 'EL off'],
    ['SA2', 'EL on'],
  ],
  mistake: [
    'QF.2 SA1.L',
    'QF.2 SA1.L1',
    [
      ['QF', 'EL off'],
      ['SA1', 'EL off'],
      ['SA2', 'EL on'],
      ['SA1', 'EL on'],
    ],
  ],
  film: {
    wiring: {
      'L QF.1': '相线先过断路器',
      'QF.2 SA1.L': '再进 SA1 的公共端 L：每按一次，它换到另一根联络线',
      'SA1.L1 SA2.L1': '两根联络线：两个开关换到同一根，灯就亮',
      'SA2.L EL.L': '从 SA2 的公共端到灯：断开的是相线',
      'N EL.N': '中性线直接到灯，不进开关',
    },
    proof: [
      '合上 QF：两个开关在同一根线上，灯亮',
      '按 SA1：灯灭',
      '到另一头按 SA2：灯又亮',
      '回来按 SA1：灯灭',
      '哪一头都能开，哪一头都能关',
    ],
    mistake: ['相线接在 SA1 的 L1，不是公共端', 'SA1 不起作用，只有 SA2 能开关灯'],
  },
}
