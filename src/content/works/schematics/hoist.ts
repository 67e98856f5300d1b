import type { WorkSource } from '#content/works/work.ts'

/** It moves only under a finger, and never without a way to stop it at the top. */
export const drawnHoist: WorkSource = {
  key: 'drawn-hoist',
  title: '电动葫芦',
  description:
    '合上 QF，按住 SB2 上升，按住 SB3 下降，松手就停。看上限位 SQ 只串在上升回路里：吊钩到顶，KM1 断电，但还能下降。' +
    '拍下急停 SB1，两个方向都不动。手里的按钮由变压器 TC 供 36V。',
  schematic: {
    parts: {
      QF: 'circuit_breaker_3p',
      'KM1 main': 'main_contact',
      'KM2 main': 'main_contact',
      M: 'motor_3phase',
      TC: 'single_phase_transformer',
      FU: 'fuse',
      SB1: 'stop_switch_nc',
      SB2: 'button_no',
      SB3: 'button_no',
      'SB3 nc': 'button_nc',
      'SB2 nc': 'button_nc',
      SQ: 'limit_switch_nc',
      'KM2 nc': 'contact_nc',
      'KM1 nc': 'contact_nc',
      KM1: 'coil',
      KM2: 'coil',
    },
    sheet: `
      L1, L2, L3 |          | TC     |
      QF         |          | FU     |
      KM1 main   | KM2 main | SB1    |
      M          |          | SB2    | SB3
      PE         |          | SB3 nc | SB2 nc
                 |          | SQ     |
                 |          | KM2 nc | KM1 nc
                 |          | KM1    | KM2`,
    wires: `
      L1/L2/L3 - QF.1/2/3
      QF.4/5/6 - KM1 main.1/2/3 - KM2 main.1/2/3
      KM2 main.4/5/6 - KM1 main.6/5/4
      KM1 main.4/5/6 - M.1/2/3
      PE - M.4
      QF.4 - TC.1
      QF.5 - TC.2
      TC.3 - FU.1
      FU.2 - SB1.1
      SB1.2 - SB2.1 - SB3.1
      SB2.2 - SB3 nc.1
      SB3 nc.2 - SQ.1
      SQ.2 - KM2 nc.1
      KM2 nc.2 - KM1.1
      SB3.2 - SB2 nc.1
      SB2 nc.2 - KM1 nc.1
      KM1 nc.2 - KM2.1
      TC.4 - KM2.2 - KM1.2`,
  },
  proof: [
    ['QF, press SB2', 'KM1 down, M forward'],
    ['release SB2', 'KM1 up, M stop'],
    ['press SB3', 'KM2 down, M reverse'],
    ['release SB3', 'KM2 up, M stop'],
    ['SB1, press SB2', 'KM1 up, M stop'],
    ['release SB2, SB1, press SB2', 'KM1 down, M forward'],
  ],
}
