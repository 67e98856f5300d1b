/*
 * Draws one group of lamps switched from three floors, using two changeover switches with a cross
 * switch between them.
 */
import type { WorkSource } from '#content/works/work.ts'

/**
 * Each click flips the lamps, so the double click on SA2 and SA3 at the end leaves them lit. The
 * wires to SA3 cross, 2 to 3 and 4 to 2; joined the other way, the lamps would start dark.
 */
export const drawnStairs: WorkSource = {
  key: 'drawn-stairs',
  title: '三层楼道灯',
  description: '合上 QF，三盏灯亮。依次点一楼的 SA1、二楼的 SA2、三楼的 SA3：不管别的开关怎样，每一个都能关灯和开灯。',
  schematic: {
    parts: {
      QF: 'circuit_breaker_1p',
      SA1: 'two_pos_rotary_switch',
      SA2: 'cross_rotary_switch',
      SA3: { symbolType: 'two_pos_rotary_switch', rotation: 180 },
      EL1: 'lamp',
      EL2: 'lamp',
      EL3: 'lamp',
    },
    sheet: `
      L     |     |
      QF    |     |
      SA1   |     |
      SA2   |     |
      SA3   |     |
      , EL1 | EL2 | EL3
      , N   |     |`,
    wires: `
      L - QF.1
      QF.2 - SA1.1
      SA1.2 - SA2.1
      SA1.3 - SA2.3
      SA2.2 - SA3.3
      SA2.4 - SA3.2
      SA3.1 - EL1.1 - EL2.1 - EL3.1
      EL1.2 - N
      EL1.2 - EL2.2 - EL3.2`,
  },
  proof: [
    ['QF', 'EL1 on, EL2 on, EL3 on'],
    ['SA1', 'EL1 off, EL2 off, EL3 off'],
    ['SA3', 'EL1 on, EL2 on, EL3 on'],
    ['SA2', 'EL1 off, EL2 off, EL3 off'],
    ['SA1', 'EL1 on, EL2 on, EL3 on'],
    ['SA2, SA3', 'EL1 on, EL2 on, EL3 on'],
  ],
}
