import { DRAWN_REVERSED } from '#content/exercises/starter.ts'
import type { WorkSource } from '#content/works/work.ts'

/** Two switches turn the table round, two more stop it should one of those fail. */
export const drawnShuttle: WorkSource = {
  key: 'drawn-shuttle',
  title: '工作台自动往返',
  description:
    '合上 QF，按 SB2：工作台向右走。按一下右端的 SQ1：自动掉头向左；按一下左端的 SQ2：又向右。' +
    'SQ3、SQ4 是两头的极限保护，碰到就停。按 SB1 停。',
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
      'SQ2 no': 'limit_switch_no',
      SB3: 'button_no',
      'KM2 hold': 'contact_no',
      'SQ1 no': 'limit_switch_no',
      SQ1: 'limit_switch_nc',
      SQ2: 'limit_switch_nc',
      SQ3: 'limit_switch_nc',
      SQ4: 'limit_switch_nc',
      'KM2 nc': 'contact_nc',
      'KM1 nc': 'contact_nc',
      KM1: 'coil',
      KM2: 'coil',
    },
    sheet: `
      L1, L2, L3 |          | FR nc  |          |        |        |          |
      QF         |          | SB1    |          |        |        |          |
      KM1 main   | KM2 main | SB2    | KM1 hold | SQ2 no | SB3    | KM2 hold | SQ1 no
      FR         |          | SQ1    |          |        | SQ2    |          |
      M          |          | SQ3    |          |        | SQ4    |          |
      PE         |          | KM2 nc |          |        | KM1 nc |          |
                 |          | KM1    |          |        | KM2    |          |
                 |          | N      |          |        |        |          |`,
    wires: `${DRAWN_REVERSED}
      QF.4 - FR nc.1
      FR nc.2 - SB1.1
      SB1.2 - SB2.1 - KM1 hold.1 - SQ2 no.1 - SB3.1 - KM2 hold.1 - SQ1 no.1
      SB2.2 - KM1 hold.2 - SQ2 no.2
      SB2.2 - SQ1.1
      SQ1.2 - SQ3.1
      SQ3.2 - KM2 nc.1
      KM2 nc.2 - KM1.1
      SB3.2 - KM2 hold.2 - SQ1 no.2
      SB3.2 - SQ2.1
      SQ2.2 - SQ4.1
      SQ4.2 - KM1 nc.1
      KM1 nc.2 - KM2.1
      KM1.2 - N
      KM1.2 - KM2.2`,
  },
  proof: [
    ['QF, SB2', 'KM1 down, KM2 up, M forward'],
    ['press SQ1', 'KM1 up, KM2 down, M reverse'],
    ['release SQ1', 'KM2 down, M reverse'],
    ['press SQ2', 'KM1 down, KM2 up, M forward'],
    ['release SQ2', 'KM1 down, M forward'],
    ['SQ3', 'KM1 up, KM2 up, M stop'],
    ['SB3, SQ4', 'KM1 up, KM2 up, M stop'],
  ],
}
