import type { ExerciseSource } from '#content/exercises/exercise.ts'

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
- 零线 N 接 3 端，4 端接 QF 的 3。

## 为什么

从左往右数，1、3 进，2、4 出：相线走 1、2，零线走 3、4。实际的表以端子盖里的接线图为准。

## 容易接错

QF 的零线要从 4 端取。绕过电能表直接接到电源 N 上，灯也会亮，但零线没有按规定进出电能表：几户的零线容易混在一起，查线、查漏电都很困难。`,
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
  mistake: ['PJ.4 QF.3', 'N QF.3', [['QF, SA', 'EL on']]],
}
