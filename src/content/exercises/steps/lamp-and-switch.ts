import type { ExerciseSource } from '#content/exercises/exercise.ts'

export const lampAndSwitch: ExerciseSource = {
  key: 'step-lamp-and-switch',
  type: 3,
  title: '一个开关控制一盏灯',
  desc: '相线先进开关，再到灯；中性线直接到灯。',
  level: 1,
  info: `
## 任务

断路器 QF 和它的进线已经接好。请接三根线，让开关 SA 控制电灯 EL。

## 怎么接

- 相线从 QF 出线端接到开关 SA 的 L。
- 从开关 SA 的 L1 接到灯 EL 的 L。
- 中性线 N（俗称零线）直接接到灯 EL 的 N。

## 接完试一试

合上 QF，灯不亮；按一下开关，灯亮；再按一下，灯灭。

## 容易接错

去灯的线如果接在开关的进线端 L 上，一合闸灯就亮，开关关不掉。

开关一定要断开**相线**。断开中性线，灯虽然会灭，灯头上却还有电，换灯泡时会触电。`,
  panel: {
    supplies: ['L', 'N'],
    devices: { QF: 'AirSwitchSprite', SA: 'SpstSwitchSprite', EL: 'LampSprite' },
    given: ['L QF.1'],
    wires: ['QF.2 SA.L', 'SA.L1 EL.L', 'N EL.N'],
  },
  schematic: {
    parts: { QF: 'circuit_breaker_1p', SA: 'spst_switch', EL: 'lamp' },
    sheet: `
      L
      QF
      SA
      EL
      N`,
    wires: `
      L - QF.1
      QF.2 - SA.1
      SA.2 - EL.1
      EL.2 - N`,
  },
  proof: [
    ['QF', 'EL off'],
    ['SA', 'EL on'],
    ['SA', 'EL off'],
  ],
  mistake: [
    'SA.L1 EL.L',
    'SA.L EL.L',
    [
      ['QF', 'EL on'],
      ['SA', 'EL on'],
    ],
  ],
  film: {
    wiring: {
      'QF.2 SA.L': '相线先进开关：断开以后，灯座里才没有电',
      'SA.L1 EL.L': '从开关出来，再到灯',
      'N EL.N': '中性线直接到灯，不进开关',
    },
    proof: ['合上 QF，开关没合：灯不亮', '合上 SA：灯亮', '断开 SA：灯灭，灯座里也没有电'],
    mistake: ['去灯的线接在开关的进线上', '开关不起作用：一合闸灯就亮'],
  },
}
