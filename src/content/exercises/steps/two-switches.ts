import type { ExerciseSource } from '#content/exercises/exercise.ts'

export const twoSwitches: ExerciseSource = {
  key: 'step-two-switches',
  type: 3,
  title: '两个开关控制一盏灯',
  desc: '楼上楼下各一个双控开关，哪个都能开灯、关灯。',
  level: 2,
  info: `
## 任务

断路器 QF 已经接好。请用两个双控开关 SA1、SA2 控制电灯 EL。

## 怎么接

- 相线从 QF 的 2 接到 SA1 的 L。
- SA1 的 L1 接 SA2 的 L1，L2 接 SA2 的 L2。
- SA2 的 L 接灯，中性线 N 直接接灯。

## 为什么

L 是公共端，拨动开关时，它在 L1 和 L2 之间换。两个开关换到同一根线上，灯就亮。

## 容易接错

去灯的线要接在 SA2 的公共端 L 上。接在 L1 上，SA2 就不起作用了，只有 SA1 能开关灯。`,
  panel: {
    supplies: ['L', 'N'],
    devices: { QF: 'AirSwitchSprite', SA1: 'OnOffSprite', SA2: 'OnOffSprite', EL: 'LampSprite' },
    given: ['L QF.1'],
    wires: ['QF.2 SA1.L', 'SA1.L1 SA2.L1', 'SA1.L2 SA2.L2', 'SA2.L EL.L', 'N EL.N'],
  },
  schematic: {
    parts: {
      QF: 'circuit_breaker_1p',
      SA1: 'two_pos_rotary_switch',
      SA2: { symbolType: 'two_pos_rotary_switch', rotation: 180, switchState: 'right' },
      EL: 'lamp',
    },
    sheet: `
      L
      QF
      SA1
      SA2
      , EL
      N`,
    wires: `
      L - QF.1
      QF.2 - SA1.1
      SA1.2/3 - SA2.3/2
      SA2.1 - EL.1
      EL.2 - N`,
  },
  proof: [
    ['QF', 'EL on'],
    ['SA1', 'EL off'],
    ['SA2', 'EL on'],
    ['SA2', 'EL off'],
  ],
  mistake: [
    'SA2.L EL.L',
    'SA2.L1 EL.L',
    [
      ['QF', 'EL off'],
      ['SA2', 'EL off'],
      ['SA1', 'EL on'],
    ],
  ],
  film: {
    wiring: {
      'QF.2 SA1.L': '相线进 SA1 的公共端 L：每按一次，它换到另一根联络线',
      'SA1.L1 SA2.L1': '两根联络线：两个开关换到同一根，灯就亮',
      'SA2.L EL.L': '从 SA2 的公共端到灯：断开的是相线',
      'N EL.N': '中性线直接到灯，不进开关',
    },
    proof: ['合上 QF：两个开关在同一根线上，灯亮', '按 SA1：灯灭', '到另一头按 SA2：灯又亮', '在这头也能关'],
    mistake: ['去灯的线接在 SA2 的 L1，不是公共端', 'SA2 不起作用，只有 SA1 能开关灯'],
  },
}
