import type { ExerciseSource } from '#content/exercises/exercise.ts'

export const ammeter: ExerciseSource = {
  key: 'step-ammeter',
  type: 3,
  title: '电流表经互感器接线',
  desc: '一次侧串在相线里，二次侧接电流表，一端接地，不许开路。',
  level: 3,
  info: `
## 任务

断路器、开关和灯已经接好，相线经过互感器 TA 的 P1、P2。请接好二次侧和电流表 PA。

## 怎么接

- 互感器 S1 接 PA 的一端，PA 的另一端接 S2。
- S2 接地（E）。

## 为什么

互感器按变比把电流变小。变比 100/5，一次 100 A 时二次是 5 A。S2 接地，万一绝缘损坏，高电压也不会留在仪表上。

## 容易接错

PA 的两端要分别接 S1 和 S2。如果两端都接在 S1 上，二次侧就**开路**了，会感应出很高的电压。

二次侧不许装熔断器和开关。带电换表以前，先用导线把 S1、S2 可靠短接。`,
  panel: {
    supplies: ['L1', 'N', 'E'],
    devices: {
      QF: 'AirSwitchSprite',
      TA: 'InstrumentTransformerSprite',
      PA: 'AmmeterSprite',
      SA: 'SpstSwitchSprite',
      EL: 'LampSprite',
    },
    given: ['L1 QF.1', 'QF.2 TA.P1', 'TA.P2 SA.L', 'SA.L1 EL.L', 'N EL.N'],
    wires: ['TA.S1 PA.1', 'PA.2 TA.S2', 'TA.S2 E'],
  },
  schematic: {
    parts: {
      QF: 'circuit_breaker_1p',
      TA: 'current_transformer',
      PA: 'ammeter',
      SA: 'spst_switch',
      EL: 'lamp',
    },
    sheet: `
      L1 |
      QF |
      TA | PA
      SA | PE
      EL |
      N  |`,
    wires: `
      L1 - QF.1
      QF.2 - TA.1
      TA.2 - SA.1
      SA.2 - EL.1
      EL.2 - N
      TA.3 - PA.1
      PA.2 - TA.4
      PA.2 - PE`,
  },
  proof: [['QF, SA', 'EL on, PA on']],
  mistake: ['PA.2 TA.S2', 'PA.2 TA.S1', [['QF, SA', 'EL on, PA off']]],
  film: {
    wiring: {
      'TA.S1 PA.1': '电流表接在 S1、S2 之间：二次侧成一个闭合的回路',
      'TA.S2 E': 'S2 接地：万一绝缘损坏，高电压不会留在仪表上',
    },
    proof: ['合上 QF 和 SA：灯亮，电流表有读数'],
    mistake: ['电流表两端都接在 S1 上', '二次侧开路：表不动，却会感应出很高的电压，能伤人'],
  },
}
