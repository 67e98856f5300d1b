/*
 * Draws a star-delta starter for a fan. SB2 pulls in KM1, which holds itself and feeds the timer
 * and both changeover branches. KM3 forms the star until the timer runs out, then KM2 takes over;
 * SB1 drops everything.
 */
import type { WorkSource } from '#content/works/work.ts'

/**
 * KM3 joins M.4, M.5 and M.6 together while KM2 puts the three phases on them, so both closed at
 * once would short the supply. The crossed NC contacts prevent that: 'KT nc' opens, KM3 falls, and
 * only then does 'KM3 nc' let KM2 in. KT stays energised after its 5 s, because its NO contact
 * must keep KM2 fed.
 */
export const drawnStarDeltaFan: WorkSource = {
  key: 'drawn-star-delta-fan',
  title: '大风机星三角起动',
  description:
    '合上 QF，按 SB2：KM1、KM3 吸合，风机接成星形慢慢起动；5 秒后 KT 动作，KM3 放开、KM2 吸合，换成三角形全速运行。' +
    '按 SB1 停。',
  schematic: {
    parts: {
      QF: 'circuit_breaker_3p',
      'KM1 main': 'main_contact',
      FR: 'thermal_relay',
      M: 'star_delta_motor',
      'KM2 main': 'main_contact',
      'KM3 main': 'main_contact',
      'FR nc': 'thermal_relay_contact_nc',
      SB1: 'button_nc',
      SB2: 'button_no',
      'KM1 hold': 'contact_no',
      KM1: 'coil',
      KT: { symbolType: 'on_delay_time_coil', delaySeconds: 5 },
      'KT nc': 'on_delay_contact_nc',
      'KM2 nc': 'contact_nc',
      KM3: 'coil',
      'KT no': 'on_delay_contact_no',
      'KM3 nc': 'contact_nc',
      KM2: 'coil',
    },
    sheet: `
      L1, L2, L3 |          | FR nc |          |        |
      QF         |          | SB1   |          |        |
      KM1 main   |          | SB2   | KM1 hold |        |
      FR         | KM2 main |       |          | KT nc  | KT no
      M          |          |       |          | KM2 nc | KM3 nc
      KM3 main   |          | KM1   | KT       | KM3    | KM2
      PE         |          | N     |          |        |`,
    wires: `
      L1/L2/L3 - QF.1/2/3
      QF.4/5/6 - KM1 main.1/2/3
      KM1 main.4/5/6 - FR.1/2/3
      FR.4/5/6 - M.1/2/3
      QF.4/5/6 - KM2 main.1/2/3
      KM2 main.4/5/6 - M.4/5/6
      M.4/5/6 - KM3 main.1/2/3
      KM3 main.4 - KM3 main.5 - KM3 main.6
      PE - M.7
      QF.4 - FR nc.1
      FR nc.2 - SB1.1
      SB1.2 - SB2.1 - KM1 hold.1
      SB2.2 - KM1 hold.2
      SB2.2 - KM1.1
      KM1 hold.2 - KT.1
      KM1 hold.2 - KT nc.1 - KT no.1
      KT nc.2 - KM2 nc.1
      KM2 nc.2 - KM3.1
      KT no.2 - KM3 nc.1
      KM3 nc.2 - KM2.1
      KM1.2 - N
      KM1.2 - KT.2 - KM3.2 - KM2.2`,
  },
  proof: [
    ['QF, SB2', 'KM1 down, KM2 up, KM3 down, M forward'],
    ['5 s', 'KM1 down, KM2 down, KM3 up, M forward'],
    ['SB1', 'KM1 up, KM2 up, KM3 up, M stop'],
  ],
}
