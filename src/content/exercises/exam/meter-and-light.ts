/*
 * Describes a lamp circuit behind an energy meter, in which the line runs through the meter, the
 * breaker and the switch before it reaches the lamp, and the neutral comes back through the
 * breaker and the meter.
 */
import type { ExerciseSource } from '#content/exercises/exercise.ts'
import { BEFORE_WIRING } from '#content/exercises/starter.ts'

/**
 * The proof steps build on each other: the second "QF" switches off what the first one switched
 * on, with SA still closed. The wrong wire takes the line from PJ.1, ahead of the current coil
 * between 1 and 2, so the lamp current misses the meter and the result is EL on with PJ off.
 */
export const meterAndLight: ExerciseSource = {
  key: 'exam-meter-and-light',
  type: 4,
  title: '单相电能表带照明灯',
  desc: '电能表 1、3 进，2、4 出；表后接漏电保护器、开关和灯。',
  level: 2,
  info: `
## 任务

电源经过电能表 PJ 和漏电保护器 QF，由开关 SA 控制电灯 EL。

## 怎么接

- 相线 L 进电能表 1 端，从 2 端出；中性线 N 进 3 端，从 4 端出。记住**1、3 进，2、4 出**。
- 2 端接 QF 的 1，4 端接 QF 的 3。
- QF 的 2 接开关 SA，SA 的 L1 接灯；QF 的 4 接灯的 N。

## 为什么

1、2 端之间是电流线圈，串在相线里。电压线圈接在相线和中性线之间，所以中性线也要进表。实际的表以端子盖里的接线图为准。

## 容易接错

QF 的相线要从 2 端取。接在 1 端上，灯照样亮，电流却没有经过电能表，表不计量。

电能表也接在 QF 的进线上。${BEFORE_WIRING}`,
  panel: {
    supplies: ['L', 'N', 'E'],
    devices: { PJ: 'SpemSprite', QF: 'Rcd2PSprite', SA: 'SpstSwitchSprite', EL: 'LampSprite' },
    wires: ['L PJ.1', 'PJ.2 QF.1', 'N PJ.3', 'PJ.4 QF.3', 'QF.2 SA.L', 'SA.L1 EL.L', 'QF.4 EL.N'],
  },
  schematic: {
    parts: { PJ: 'single_phase_meter', QF: 'rcd_2p', SA: 'spst_switch', EL: 'lamp' },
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
      PJ.4 - QF.3
      QF.2 - SA.1
      SA.2 - EL.1
      QF.4 - EL.2`,
  },
  proof: [
    ['QF', 'PJ off, EL off'],
    ['SA', 'PJ on, EL on'],
    ['QF', 'PJ off, EL off'],
  ],
  mistake: ['PJ.2 QF.1', 'PJ.1 QF.1', [['QF, SA', 'PJ off, EL on']]],
  film: {
    wiring: {
      'L PJ.1': '电能表 1 进 2 出：电流线圈串在相线里，才能计量',
      'N PJ.3': '3 进 4 出：电压线圈要接在相线和中性线之间',
      'QF.2 SA.L': '开关断开的必须是相线：换灯泡时灯座里才没有电',
      'QF.4 EL.N': '中性线从保护器后面取，进出的电流才相等',
    },
    proof: ['合上 QF，开关没合：灯不亮，表不走', '合上 SA：灯亮，表开始计量', '断开 QF：灯灭，表停'],
    mistake: ['QF 的相线从表的 1 端取', '灯照样亮，电流却没有经过表，用了电也不计量'],
  },
}
