/*
 * Describes a metered supply that feeds a lamp switched from two places and a socket that stays
 * live whatever the switches do. Both branches start at QF.2 and return to QF.4, so that the
 * breaker sees the same current going out and coming back. The protective wire goes from the
 * supply straight to the socket.
 */
import type { ExerciseSource } from '#content/exercises/exercise.ts'
import { BEFORE_WIRING } from '#content/exercises/starter.ts'

/**
 * The lamp is lit when SA1 and SA2 stand on the same one of the two wires between them. They start
 * that way, so the proof reads on, off, on, off, on: SA1 leaves the shared wire, SA2 follows it,
 * SA2 goes back, SA1 follows. In the schematic SA2 is turned by 180 degrees, and "SA1.2/3 -
 * SA2.3/2" joins 2 to 3 and 3 to 2; rotation, switchState and this crossing belong together. The
 * mistake has no consequence to play, so its list is empty, and just the wire itself is looked
 * for.
 */
export const meterAndStairs: ExerciseSource = {
  key: 'exam-meter-and-stairs',
  type: 4,
  title: '单相电能表带双控灯和插座',
  desc: '楼上楼下两个双控开关都能开关同一盏灯，再带一个三孔插座。',
  level: 3,
  info: `
## 任务

电源经电能表 PJ 和漏电保护器 QF。SA1 和 SA2 都能开灯、关灯，插座 XS 一直有电。

## 怎么接

- 电能表 1、3 进，2、4 出，再到 QF 的 1 和 3。
- QF 的 2 接 SA1 的 L。SA1 的 L1 接 SA2 的 L1，L2 接 L2。SA2 的 L 接灯。
- 灯的 N 接 QF 的 4。
- 插座：**右相、左零、上地**。L 接 QF 的 2，N 接 QF 的 4，PE 直接接保护线。

## 为什么

两个双控开关之间有两根线。两边拨到同一根线上，灯就亮；任何一个再拨一下，灯就灭。

## 容易接错

插座的中性线要从 QF 的 4 取，也就是漏电保护器**后面**。如果接在电能表的 4 端，相线电流经过保护器，中性线电流没有经过，一插用电器保护器就跳闸。

PE 不进开关、不进保护器，也不能和中性线接在一起。

电能表也接在 QF 的进线上。${BEFORE_WIRING}`,
  panel: {
    supplies: ['L', 'N', 'E'],
    devices: {
      PJ: 'SpemSprite',
      QF: 'Rcd2PSprite',
      XS: 'Receptacle3Sprite',
      SA1: 'OnOffSprite',
      SA2: 'OnOffSprite',
      EL: 'LampSprite',
    },
    wires: [
      'L PJ.1',
      'PJ.2 QF.1',
      'N PJ.3',
      'PJ.4 QF.3',
      'QF.2 SA1.L',
      'SA1.L1 SA2.L1',
      'SA1.L2 SA2.L2',
      'SA2.L EL.L',
      'QF.4 EL.N',
      'QF.2 XS.L',
      'QF.4 XS.N',
      'E XS.PE',
    ],
  },
  schematic: {
    parts: {
      PJ: 'single_phase_meter',
      QF: 'rcd_2p',
      SA1: 'two_pos_rotary_switch',
      SA2: { symbolType: 'two_pos_rotary_switch', rotation: 180, switchState: 'right' },
      EL: 'lamp',
      XS: 'receptacle',
      'E point': 'pe_point',
    },
    sheet: `
      PJ   |
      L, N |
      QF   | , E point
      SA1  | XS
      SA2  |
      , EL |`,
    wires: `
      L - PJ.1
      N - PJ.3
      PJ.2 - QF.1
      PJ.4 - QF.3
      QF.2 - SA1.1
      SA1.2/3 - SA2.3/2
      SA2.1 - EL.1
      QF.4 - EL.2
      QF.2 - XS.3
      QF.4 - XS.1
      E point.1 - XS.2`,
  },
  proof: [
    ['QF', 'EL on'],
    ['SA1', 'EL off'],
    ['SA2', 'EL on'],
    ['SA2', 'EL off'],
    ['SA1', 'EL on'],
  ],
  mistake: ['QF.4 XS.N', 'PJ.4 XS.N', []],
  film: {
    wiring: {
      'L PJ.1': '电能表 1、3 进，2、4 出：相线的电流经过它，才能计量',
      'QF.2 SA1.L': '相线进 SA1 的公共端 L：每按一次，它换到另一根联络线',
      'SA1.L1 SA2.L1': '两根联络线：两个开关换到同一根，灯就亮',
      'SA2.L EL.L': '从 SA2 的公共端到灯：断开的是相线',
      'QF.2 XS.L': '插座左零右相，两根都从保护器后面取',
      'E XS.PE': 'PE 不进开关，也不进保护器：它什么时候都不能断',
    },
    proof: [
      '合上 QF：两个开关在同一根线上，灯亮',
      '按 SA1：灯灭',
      '到另一头按 SA2：灯又亮',
      '在这头也能关',
      '再从 SA1 打开：两处都管用',
    ],
    mistake: ['插座的中性线接到了保护器前面', '一插用电器，进出的电流不相等，保护器就跳闸'],
  },
}
