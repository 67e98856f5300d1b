/** KM1 feeds the windings, KM2 joins them in delta, KM3 in star. */
export const STAR_DELTA = [
  ...['L1 QF.1', 'L2 QF.3', 'L3 QF.5', 'QF.2 KM1.1/L1', 'QF.4 KM1.3/L2', 'QF.6 KM1.5/L3'],
  ...['KM1.2/T1 FR.1/L1', 'KM1.4/T2 FR.3/L2', 'KM1.6/T3 FR.5/L3'],
  ...['FR.2/T1 M.U1', 'FR.4/T2 M.V1', 'FR.6/T3 M.W1', 'E M.PE'],
  ...['KM1.1/L1 KM2.1/L1', 'KM1.3/L2 KM2.3/L2', 'KM1.5/L3 KM2.5/L3'],
  ...['KM2.2/T1 M.W2', 'KM2.4/T2 M.U2', 'KM2.6/T3 M.V2'],
  ...['KM2.2/T1 KM3.1/L1', 'KM2.4/T2 KM3.3/L2', 'KM2.6/T3 KM3.5/L3'],
  ...['KM3.2/T1 KM3.4/T2', 'KM3.4/T2 KM3.6/T3'],
]

/**
 * Compared with the panel wires, motor pins 1/2/3 are U1, V1, W1 and 4/5/6 are W2, U2, V2. L1
 * therefore reaches U1 and W2, which puts each winding between two phases in delta. KM2 branches
 * off before KM1 and FR, so FR carries winding current, about 10 A / 1.73 = 5.8 A for a 10 A
 * motor.
 */
export const DRAWN_STAR_DELTA = `
      L1/L2/L3 - QF.1/2/3
      QF.4/5/6 - KM1 main.1/2/3
      KM1 main.4/5/6 - FR.1/2/3
      FR.4/5/6 - M.1/2/3
      KM1 main.1/2/3 - KM2 main.1/2/3
      M.4/5/6 - KM3 main.1/2/3
      KM2 main.4/5/6 - M.4/5/6
      KM3 main.4 - KM3 main.5 - KM3 main.6
      PE - M.7`

/**
 * The keys must match the names used in the wire text; each exercise spreads this list and adds
 * its own changeover contacts.
 */
export const STAR_DELTA_PARTS = {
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
  'KM2 nc': 'contact_nc',
  'KM3 nc': 'contact_nc',
  KM1: 'coil',
  KM2: 'coil',
  KM3: 'coil',
}
