/*
 * Data for one lamp controlled from three places. Two changeover switches stand at the ends, and
 * SA2 between them swaps the two connecting wires. Each press at one of the three places flips the
 * lamp, so its state depends on the number of presses: on after 0, 2 and 4 in the proof, off after
 * 1, 3 and 5.
 */
import type { ExerciseSource } from '#content/exercises/exercise.ts'
import { BEFORE_WIRING } from '#content/exercises/starter.ts'

/**
 * The crossed links L11-L22 and L12-L21 are what make SA2 swap the wires. In the mistake L11 goes
 * to L21, which is already linked to L12, so both wires to SA3 become one point and SA3's position
 * no longer matters.
 */
export const threeWayLamp: ExerciseSource = {
  key: 'common-three-way-lamp',
  type: 1,
  title: '三地控制一灯',
  desc: '两端用双控开关，中间加一个多控开关。',
  level: 2,
  info: `
## 任务

SA1、SA2、SA3 装在一、二、三楼。按任何一个，楼梯灯 EL 都要改变状态。

## 怎么接

- 相线从 QF 的 2 接 SA1 的公共端 L，SA3 的公共端 L 接灯。
- SA1 的 L1、L2 接中间开关 SA2 的 L1、L2。
- SA2 先接两根**交叉**短线：L11 接 L22，L12 接 L21。
- 再从 SA2 的 L11、L12 接到 SA3 的 L1、L2。

## 为什么

SA2 每按一次，就把经过它的两根线对调一次，灯也就改变一次。还要多一处，就在中间再串一个同样的开关。

## 容易接错

短线要交叉。如果 L11 接到了 L21 上，两根线就连成了一根：灯一直亮，按 SA1 和 SA3 都关不掉。

整条线路上走的都是相线，中性线直接到灯。${BEFORE_WIRING}`,
  panel: {
    supplies: ['L', 'N'],
    devices: {
      QF: 'AirSwitchSprite',
      SA1: 'OnOffSprite',
      SA2: 'SpmtSwitchSprite',
      SA3: 'OnOffSprite',
      EL: 'LampSprite',
    },
    wires: [
      ...['L QF.1', 'QF.2 SA1.L', 'SA1.L1 SA2.L1', 'SA1.L2 SA2.L2', 'SA2.L11 SA2.L22', 'SA2.L12 SA2.L21'],
      ...['SA2.L11 SA3.L1', 'SA2.L12 SA3.L2', 'SA3.L EL.L', 'N EL.N'],
    ],
  },
  schematic: {
    parts: {
      QF: 'circuit_breaker_1p',
      SA1: 'two_pos_rotary_switch',
      SA2: { symbolType: 'cross_rotary_switch', switchState: 'straight' },
      SA3: { symbolType: 'two_pos_rotary_switch', switchState: 'right' },
      EL: 'lamp',
    },
    sheet: `
      L   |
      QF  | N
      SA1 | EL
      SA2 | SA3`,
    wires: `
      L - QF.1
      QF.2 - SA1.1
      SA1.2/3 - SA2.1/3
      SA2.2/4 - SA3.3/2
      SA3.1 - EL.2
      EL.1 - N`,
  },
  proof: [
    ['QF', 'EL on'],
    ['SA1', 'EL off'],
    ['SA2', 'EL on'],
    ['SA3', 'EL off'],
    ['SA2', 'EL on'],
    ['SA1', 'EL off'],
  ],
  mistake: [
    'SA2.L11 SA2.L22',
    'SA2.L11 SA2.L21',
    [
      ['QF', 'EL on'],
      ['SA1', 'EL on'],
      ['SA3', 'EL on'],
    ],
  ],
  film: {
    wiring: {
      'L QF.1': '相线进 SA1 的公共端',
      'SA1.L1 SA2.L1': '两根联络线先到中间的多控开关 SA2',
      'SA2.L11 SA2.L22': '两根短线要交叉：SA2 每按一次，就把两根线对调',
      'SA2.L11 SA3.L1': '再到 SA3，从它的公共端去灯',
      'N EL.N': '中性线直接到灯',
    },
    proof: [
      '合上 QF：灯亮',
      '按 SA1：灯灭',
      '按中间的 SA2：灯亮',
      '按 SA3：灯灭',
      '再按 SA2：灯亮',
      '三处都能开，三处都能关',
    ],
    mistake: ['短线没有交叉，两根线连成了一根', '灯一直亮着，SA1 和 SA3 都关不掉'],
  },
}
