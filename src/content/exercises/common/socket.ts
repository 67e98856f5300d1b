/*
 * Data for a socket fed through a residual-current breaker and checked with a voltmeter. Line and
 * neutral pass through QF, while the protective wire runs from E directly to XS.PE. The meter sits
 * across L and N, so the proof reads 220 with QF closed and 0 once it is toggled again.
 */
import type { ExerciseSource } from '#content/exercises/exercise.ts'
import { BEFORE_WIRING } from '#content/exercises/starter.ts'

/**
 * The drawing puts N on the pole 1-2 and L on 3-4, the reverse of the panel. The mistake gives the
 * same v220 as the correct wiring, because the meter does not touch PE.
 */
export const socket: ExerciseSource = {
  key: 'common-socket',
  type: 1,
  title: '插座接线',
  desc: '左零、右相、上接地，接好后用电压表核对。',
  level: 1,
  info: `
## 任务

经漏电保护器 QF 给插座 XS 供电，再用电压表 PV 量一量：合闸后应为 220V。

## 怎么接

- 相线和中性线都先进保护器：L 接 1，N 接 3。
- 面对插座，**左零、右相、上接地**：QF 的 4 接 N，2 接 L。
- 保护线从 E **直接**接 PE，不进保护器，也不进开关。
- 电压表接在插座的 L 和 N 上。

## 为什么

电器外壳漏电时，电流经 PE 流走，相线和中性线里的电流不再相等，保护器就跳闸。插座回路用不大于 30mA 的保护器。

## 容易接错

没有地线时，有人把 PE 接到中性线上。电压表照样显示 220V，看不出毛病；可是中性线一断，电器**外壳就带 220V**。PE 只能接保护线。

${BEFORE_WIRING}`,
  panel: {
    supplies: ['L', 'N', 'E'],
    devices: { QF: 'Rcd2PSprite', XS: 'Receptacle3Sprite', PV: 'VoltmeterSprite' },
    wires: ['L QF.1', 'N QF.3', 'QF.2 XS.L', 'QF.4 XS.N', 'E XS.PE', 'XS.L PV.2', 'XS.N PV.1'],
  },
  schematic: {
    parts: { QF: 'rcd_2p', XS: 'receptacle', PV: 'voltmeter' },
    sheet: `
         | N, L |
         | QF   |
      PE | XS   | PV`,
    wires: `
      N - QF.1
      L - QF.3
      QF.2 - XS.1
      QF.4 - XS.3
      PE - XS.2
      XS.1 - PV.1
      XS.3 - PV.2`,
  },
  proof: [
    ['QF', 'PV v220'],
    ['QF', 'PV v0'],
  ],
  mistake: ['E XS.PE', 'QF.4 XS.PE', [['QF', 'PV v220']]],
  film: {
    wiring: {
      'L QF.1': '相线和中性线都先进漏电保护器：两边的电流不相等，它就跳闸',
      'QF.2 XS.L': '面对插座，右孔接相线，左孔接中性线',
      'E XS.PE': '上孔接保护线：不进保护器，也不和中性线相连',
      'XS.L PV.2': '接好后用电压表核对',
    },
    proof: ['合上 QF：左右两孔之间是 220V', '断开 QF：读数回到 0'],
    mistake: ['PE 接到了中性线上', '电压表照样是 220V，保护器不跳闸；可是中性线一断，电器外壳就带电'],
  },
}
