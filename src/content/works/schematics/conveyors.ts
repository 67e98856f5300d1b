import type { WorkSource } from '#content/works/work.ts'

/** Goods go from the second belt onto the first one, which therefore starts first and stops last. */
export const drawnConveyors: WorkSource = {
  key: 'drawn-conveyors',
  title: '两级传送带',
  description:
    '货物从 M2 落到 M1，所以 M1 先开后停。合上 QF，先按 SB4：M2 不动。按 SB2 开 M1，再按 SB4 开 M2。' +
    '这时按 SB1 停不了 M1；先按 SB3 停 M2，再按 SB1。点 FR1 模拟过载：两条带一起停。',
  schematic: {
    parts: {
      QF: 'circuit_breaker_3p',
      'KM1 main': 'main_contact',
      'KM2 main': 'main_contact',
      FR1: 'thermal_relay',
      FR2: 'thermal_relay',
      M1: 'motor_3phase',
      M2: 'motor_3phase',
      'FR1 nc': 'thermal_relay_contact_nc',
      SB1: 'button_nc',
      'KM2 lock': 'contact_no',
      SB2: 'button_no',
      'KM1 hold': 'contact_no',
      KM1: 'coil',
      'FR2 nc': 'thermal_relay_contact_nc',
      'KM1 no': 'contact_no',
      SB3: 'button_nc',
      SB4: 'button_no',
      'KM2 hold': 'contact_no',
      KM2: 'coil',
    },
    sheet: `
      L1, L2, L3 |          | FR1 nc |          | FR2 nc |
      QF         |          | SB1    | KM2 lock | KM1 no |
      KM1 main   | KM2 main |        |          | SB3    |
      FR1        | FR2      | SB2    | KM1 hold | SB4    | KM2 hold
      M1         | M2       | KM1    |          | KM2    |
      PE         | PE b     | N      |          |        |`,
    wires: `
      L1/L2/L3 - QF.1/2/3
      QF.4/5/6 - KM1 main.1/2/3 - KM2 main.1/2/3
      KM1 main.4/5/6 - FR1.1/2/3
      KM2 main.4/5/6 - FR2.1/2/3
      FR1.4/5/6 - M1.1/2/3
      FR2.4/5/6 - M2.1/2/3
      PE - M1.4
      PE b - M2.4
      QF.4 - FR1 nc.1 - FR2 nc.1
      FR1 nc.2 - SB1.1 - KM2 lock.1
      SB1.2 - KM2 lock.2
      SB1.2 - SB2.1 - KM1 hold.1
      SB2.2 - KM1 hold.2
      SB2.2 - KM1.1
      FR2 nc.2 - KM1 no.1
      KM1 no.2 - SB3.1
      SB3.2 - SB4.1 - KM2 hold.1
      SB4.2 - KM2 hold.2
      SB4.2 - KM2.1
      KM1.2 - N
      KM1.2 - KM2.2`,
  },
  proof: [
    ['QF, SB4', 'M1 stop, M2 stop'],
    ['SB2', 'KM1 down, M1 forward, M2 stop'],
    ['SB4', 'KM2 down, M1 forward, M2 forward'],
    ['SB1', 'M1 forward, M2 forward'],
    ['SB3', 'M1 forward, M2 stop'],
    ['SB1', 'M1 stop, M2 stop'],
    ['SB2, SB4, FR1', 'M1 stop, M2 stop'],
  ],
}
