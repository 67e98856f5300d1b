import type { ExerciseSource } from '#content/exercises/exercise.ts'
import { BEFORE_WIRING } from '#content/exercises/starter.ts'

export const meter: ExerciseSource = {
  key: 'step-meter',
  type: 3,
  title: '单相电能表接线',
  desc: '四个端子：1、3 进，2、4 出。',
  level: 1,
  info: `
## 任务

开关和灯已经接好。请把电能表 PJ 接到电源和断路器 QF 之间。

## 怎么接

- 相线 L 接 1 端，2 端接 QF 的 1。
- 中性线 N 接 3 端，4 端接 QF 的 3。

## 为什么

从左往右数，1、3 进，2、4 出：相线走 1、2，中性线走 3、4。实际的表以端子盖里的接线图为准。

## 容易接错

电源相线要进 1 端。如果接到 2 端，电流直接去了断路器，没有经过电能表的电流线圈：灯亮着，表却不走。

电能表也接在 QF 的进线上。${BEFORE_WIRING}`,
  panel: {
    supplies: ['L', 'N'],
    devices: { PJ: 'SpemSprite', QF: 'Air2PSwitchSprite', SA: 'SpstSwitchSprite', EL: 'LampSprite' },
    given: ['QF.2 SA.L', 'SA.L1 EL.L', 'QF.4 EL.N'],
    wires: ['L PJ.1', 'PJ.2 QF.1', 'N PJ.3', 'PJ.4 QF.3'],
  },
  schematic: {
    parts: { PJ: 'single_phase_meter', QF: 'circuit_breaker_2p', SA: 'spst_switch', EL: 'lamp' },
    sheet: `
      PJ
      L, N
      QF
      SA
      EL`,
    wires: `
      L - PJ.1
      N - PJ.3
      PJ.2 - QF.1
      PJ.4 - QF.2
      QF.3 - SA.1
      SA.2 - EL.1
      QF.4 - EL.2`,
  },
  proof: [
    ['QF, SA', 'PJ on, EL on'],
    ['SA', 'EL off'],
  ],
  mistake: ['L PJ.1', 'L PJ.2', [['QF, SA', 'PJ off, EL on']]],
  film: {
    wiring: {
      'L PJ.1': '相线 1 进 2 出：电流要经过表里的电流线圈',
      'N PJ.3': '中性线 3 进 4 出：电压线圈接在两根线之间',
    },
    proof: ['合上 QF 和 SA：灯亮，表开始计量', '断开 SA：灯灭，表停'],
    mistake: ['电源相线接到了 2 端', '灯亮着，表却不走：电流没有经过电流线圈'],
  },
}
