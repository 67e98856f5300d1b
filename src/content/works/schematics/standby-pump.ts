/*
 * Draws a duty pump and a standby pump, where the overload relay of the first hands the supply to
 * the second and rings a bell.
 */
import type { WorkSource } from '#content/works/work.ts'

/**
 * FR1's NC contact feeds KM1 and its NO contact feeds KM2, so a trip swaps the pumps. With no hold
 * contacts, a reset of FR1 swaps them back at once. The bell is tapped ahead of 'FR2 nc', so it
 * goes on ringing when the standby pump trips too, as the third proof step shows.
 */
export const drawnStandbyPump: WorkSource = {
  key: 'drawn-standby-pump',
  title: '水泵一用一备',
  description:
    '合上 QF，拧 SA：1 号泵 M1 供水。点 FR1 模拟过载：1 号泵停，备用的 M2 自动顶上，电铃响。' +
    'FR1 一复位又换回 1 号泵，所以检修前先断开 QF 并验电。',
  schematic: {
    parts: {
      QF: 'circuit_breaker_3p',
      'KM1 main': 'main_contact',
      'KM2 main': 'main_contact',
      FR1: 'thermal_relay',
      FR2: 'thermal_relay',
      M1: 'motor_3phase',
      M2: 'motor_3phase',
      SA: 'rotary_switch_no',
      'FR1 nc': 'thermal_relay_contact_nc',
      'FR1 no': 'thermal_relay_contact_no',
      'FR2 nc': 'thermal_relay_contact_nc',
      KM1: 'coil',
      KM2: 'coil',
      HA: 'bell',
    },
    sheet: `
      L1, L2, L3 |          | SA     |        |
      QF         |          | FR1 nc | FR1 no |
      KM1 main   | KM2 main |        | FR2 nc |
      FR1        | FR2      | KM1    | KM2    | HA
      M1         | M2       | N      |        |
      PE         | PE b     |        |        |`,
    wires: `
      L1/L2/L3 - QF.1/2/3
      QF.4/5/6 - KM1 main.1/2/3 - KM2 main.1/2/3
      KM1 main.4/5/6 - FR1.1/2/3
      KM2 main.4/5/6 - FR2.1/2/3
      FR1.4/5/6 - M1.1/2/3
      FR2.4/5/6 - M2.1/2/3
      PE - M1.4
      PE b - M2.4
      QF.4 - SA.1
      SA.2 - FR1 nc.1 - FR1 no.1
      FR1 nc.2 - KM1.1
      FR1 no.2 - FR2 nc.1
      FR1 no.2 - HA.1
      FR2 nc.2 - KM2.1
      KM1.2 - N
      KM1.2 - KM2.2 - HA.2`,
  },
  proof: [
    ['QF, SA', 'M1 forward, M2 stop, HA off'],
    ['FR1', 'M1 stop, M2 forward, HA on'],
    ['FR2', 'M1 stop, M2 stop, HA on'],
    ['FR2, FR1', 'M1 forward, M2 stop, HA off'],
  ],
}
