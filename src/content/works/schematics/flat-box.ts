/*
 * Draws a home distribution board with one branch for lamps and another, leakage-protected, for
 * sockets.
 */
import type { WorkSource } from '#content/works/work.ts'

/**
 * QF2 carries the neutral on pins 1-2 and the live on 3-4, so sockets get neutral on 1, earth on 2
 * and live on 3. The lamps take their neutral from QF.4, ahead of QF2, which is why they stay lit
 * when the proof opens it.
 */
export const drawnFlat: WorkSource = {
  key: 'drawn-flat',
  title: '家庭配电箱',
  description:
    '合上总开关 QF，再合分路：QF1 管照明，点 SA1、SA2 开灯；QF2 带漏电保护，管插座。' +
    '断开 QF2，灯照样亮；看相线都先过开关，零线不过。',
  schematic: {
    parts: {
      PE: { symbolType: 'pe_point', originPower: 'PE' },
      QF: 'circuit_breaker_2p',
      QF1: 'circuit_breaker_1p',
      SA1: 'spst_switch',
      EL1: 'lamp',
      SA2: 'spst_switch',
      EL2: 'lamp',
      QF2: 'rcd_2p',
      XS1: 'receptacle',
      XS2: 'receptacle',
    },
    sheet: `
      L, N |     |     |     | PE
      QF   |     |     |     |
           | QF1 |     | QF2 |
           | SA1 | SA2 |     |
           | EL1 | EL2 | XS1 | XS2`,
    wires: `
      L - QF.1
      N - QF.2
      QF.3 - QF1.1 - QF2.3
      QF.4 - QF2.1
      QF1.2 - SA1.1 - SA2.1
      SA1.2 - EL1.1
      SA2.2 - EL2.1
      QF.4 - EL1.2 - EL2.2
      QF2.2 - XS1.1 - XS2.1
      QF2.4 - XS1.3 - XS2.3
      PE - XS2.2 - XS1.2`,
  },
  proof: [
    ['QF, SA1', 'EL1 off, EL2 off'],
    ['QF1', 'EL1 on, EL2 off'],
    ['SA2, QF2', 'EL1 on, EL2 on'],
    ['QF2', 'EL1 on, EL2 on'],
    ['QF', 'EL1 off, EL2 off'],
  ],
}
