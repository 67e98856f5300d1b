/*
 * Draws a two-speed fan with a separate start button and hold contact for each speed. Low speed
 * uses KM1 alone, high speed uses KM2 and KM3 together. Both control branches start behind the
 * same stop button and both overload contacts, so a trip of either relay stops the fan at either
 * speed.
 */
import type { WorkSource } from '#content/works/work.ts'

/**
 * KM2 ties M.1, M.2 and M.3 together, the terminals KM1 feeds, so the two must not close at once;
 * hence the NC contacts in each branch. 'KM2 no' lets KM3 in only after KM2, so the bridge exists
 * before power arrives at M.4 to M.6. The high speed hold is on KM3, so it takes effect once both
 * have pulled in. In the proof SB3 does nothing during low speed, as 'KM1 nc' is open, and works
 * after SB1.
 */
export const drawnTwoSpeedFan: WorkSource = {
  key: 'drawn-two-speed-fan',
  title: '车库双速风机',
  description:
    '合上 QF，按 SB2 低速换气：KM1 吸合。车多时按 SB1 停下，再按 SB3 高速换气：KM2 把电动机上端短接，KM3 从下端送电。' +
    '低速和高速互锁，不能同时吸合。',
  schematic: {
    parts: {
      QF: 'circuit_breaker_3p',
      'KM1 main': 'main_contact',
      FR1: 'thermal_relay',
      M: 'two_speed_motor',
      'KM2 main': 'main_contact',
      'KM3 main': 'main_contact',
      FR2: 'thermal_relay',
      'FR1 nc': 'thermal_relay_contact_nc',
      'FR2 nc': 'thermal_relay_contact_nc',
      SB1: 'button_nc',
      SB2: 'button_no',
      'KM1 hold': 'contact_no',
      SB3: 'button_no',
      'KM3 hold': 'contact_no',
      'KM2 nc': 'contact_nc',
      'KM3 nc': 'contact_nc',
      'KM1 nc': 'contact_nc',
      KM1: 'coil',
      KM2: 'coil',
      'KM2 no': 'contact_no',
      KM3: 'coil',
    },
    sheet: `
      L1, L2, L3 |          |          | FR1 nc |          |        |
      QF         |          |          | FR2 nc |          |        |
      KM1 main   | KM3 main |          | SB1    |          |        |
      FR1        | FR2      |          | SB2    | KM1 hold | SB3    | KM3 hold
      M          |          | KM2 main | KM2 nc |          | KM1 nc |
                 |          |          | KM3 nc |          |        | KM2 no
      PE         |          |          | KM1    |          | KM2    | KM3
                 |          |          | N      |          |        |`,
    wires: `
      L1/L2/L3 - QF.1/2/3
      QF.4/5/6 - KM1 main.1/2/3 - KM3 main.1/2/3
      KM1 main.4/5/6 - FR1.1/2/3
      FR1.4/5/6 - M.1/2/3
      KM3 main.4/5/6 - FR2.1/2/3
      FR2.4/5/6 - M.4/5/6
      M.1/2/3 - KM2 main.1/2/3
      KM2 main.4 - KM2 main.5 - KM2 main.6
      PE - M.7
      QF.4 - FR1 nc.1
      FR1 nc.2 - FR2 nc.1
      FR2 nc.2 - SB1.1
      SB1.2 - SB2.1 - KM1 hold.1 - SB3.1 - KM3 hold.1
      SB2.2 - KM1 hold.2
      SB2.2 - KM2 nc.1
      KM2 nc.2 - KM3 nc.1
      KM3 nc.2 - KM1.1
      SB3.2 - KM3 hold.2
      SB3.2 - KM1 nc.1
      KM1 nc.2 - KM2.1 - KM2 no.1
      KM2 no.2 - KM3.1
      KM1.2 - N
      KM1.2 - KM2.2 - KM3.2`,
  },
  proof: [
    ['QF, SB2', 'KM1 down, KM2 up, KM3 up, M forward'],
    ['SB3', 'KM1 down, KM2 up, KM3 up, M forward'],
    ['SB1, SB3', 'KM1 up, KM2 down, KM3 down, M forward'],
    ['FR2', 'KM2 up, KM3 up, M stop'],
  ],
}
