import { DRAWN_REVERSED } from '#content/exercises/starter.ts'
import type { WorkSource } from '#content/works/work.ts'

export const drawnRollerDoor: WorkSource = {
  key: 'drawn-roller-door',
  title: '卷帘门升降',
  description:
    '合上 QF。按 SB2 升门，按住上限位 SQ1：门到顶，自动停。按 SB3 降门，按住下限位 SQ2：门到底，自动停。' +
    '中途按 SB1 随时停。看 KM1、KM2 怎样互锁。',
  isHot: true,
  schematic: {
    parts: {
      QF: 'circuit_breaker_3p',
      'KM1 main': 'main_contact',
      'KM2 main': 'main_contact',
      FR: 'thermal_relay',
      M: 'motor_3phase',
      'FR nc': 'thermal_relay_contact_nc',
      SB1: 'button_nc',
      SB2: 'button_no',
      'KM1 hold': 'contact_no',
      SB3: 'button_no',
      'KM2 hold': 'contact_no',
      SQ1: 'limit_switch_nc',
      SQ2: 'limit_switch_nc',
      'KM2 nc': 'contact_nc',
      'KM1 nc': 'contact_nc',
      KM1: 'coil',
      KM2: 'coil',
    },
    sheet: `
      L1, L2, L3 |          | FR nc  |          |        |
      QF         |          | SB1    |          |        |
      KM1 main   | KM2 main | SB2    | KM1 hold | SB3    | KM2 hold
      FR         |          | SQ1    |          | SQ2    |
      M          |          | KM2 nc |          | KM1 nc |
      PE         |          | KM1    |          | KM2    |
                 |          | N      |          |        |`,
    wires: `${DRAWN_REVERSED}
      QF.4 - FR nc.1
      FR nc.2 - SB1.1
      SB1.2 - SB2.1 - KM1 hold.1 - SB3.1 - KM2 hold.1
      SB2.2 - KM1 hold.2
      SB2.2 - SQ1.1
      SQ1.2 - KM2 nc.1
      KM2 nc.2 - KM1.1
      SB3.2 - KM2 hold.2
      SB3.2 - SQ2.1
      SQ2.2 - KM1 nc.1
      KM1 nc.2 - KM2.1
      KM1.2 - N
      KM1.2 - KM2.2`,
  },
  proof: [
    ['QF, SB2', 'KM1 down, KM2 up, M forward'],
    ['SB3', 'KM1 down, KM2 up, M forward'],
    ['press SQ1', 'KM1 up, M stop'],
    ['release SQ1', 'KM1 up, M stop'],
    ['SB3', 'KM2 down, M reverse'],
    ['press SQ2', 'KM2 up, M stop'],
    ['release SQ2, SB2, SB1', 'KM1 up, KM2 up, M stop'],
  ],
}
