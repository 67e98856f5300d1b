/** KM1 feeds M1 through FR1, KM2 feeds M2 through FR2. */
export const TWO_MOTORS = [
  ...['L1 QF.1', 'L2 QF.3', 'L3 QF.5'],
  ...['QF.2 KM1.1/L1', 'QF.4 KM1.3/L2', 'QF.6 KM1.5/L3'],
  ...['KM1.2/T1 FR1.1/L1', 'KM1.4/T2 FR1.3/L2', 'KM1.6/T3 FR1.5/L3'],
  ...['FR1.2/T1 M1.U', 'FR1.4/T2 M1.V', 'FR1.6/T3 M1.W', 'E M1.PE'],
  ...['KM1.1/L1 KM2.1/L1', 'KM1.3/L2 KM2.3/L2', 'KM1.5/L3 KM2.5/L3'],
  ...['KM2.2/T1 FR2.1/L1', 'KM2.4/T2 FR2.3/L2', 'KM2.6/T3 FR2.5/L3'],
  ...['FR2.2/T1 M2.U', 'FR2.4/T2 M2.V', 'FR2.6/T3 M2.W', 'E M2.PE'],
]

/**
 * Grouped terminals pair off by position, and the symbols count 1/2/3 on the feed side and 4/5/6
 * on the load side, unlike the panel: QF.4/5/6 - KM1 main.1/2/3 stands for the panel wires from
 * QF.2, QF.4 and QF.6 to KM1.1/L1, KM1.3/L2 and KM1.5/L3. KM2 main branches off ahead of KM1 main,
 * so M2 can run while KM1 is released.
 */
export const DRAWN_TWO_MOTORS = `
      L1/L2/L3 - QF.1/2/3
      QF.4/5/6 - KM1 main.1/2/3
      KM1 main.4/5/6 - FR1.1/2/3
      FR1.4/5/6 - M1.1/2/3
      PE - M1.4
      KM1 main.1/2/3 - KM2 main.1/2/3
      KM2 main.4/5/6 - FR2.1/2/3
      FR2.4/5/6 - M2.1/2/3
      PE b - M2.4`

/**
 * The nets of the drawing refer to these keys, spaces included, so a key and its nets must be
 * renamed together. One contactor is spread over several symbols: main poles, auxiliary contacts
 * and coil.
 */
export const TWO_MOTORS_PARTS = {
  QF: 'circuit_breaker_3p',
  'KM1 main': 'main_contact',
  FR1: 'thermal_relay',
  M1: 'motor_3phase',
  'KM2 main': 'main_contact',
  FR2: 'thermal_relay',
  M2: 'motor_3phase',
  'FR1 nc': 'thermal_relay_contact_nc',
  'FR2 nc': 'thermal_relay_contact_nc',
  'KM1 hold': 'contact_no',
  'KM2 hold': 'contact_no',
  'KM1 no': 'contact_no',
  KM1: 'coil',
  KM2: 'coil',
}
