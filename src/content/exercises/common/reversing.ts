/*
 * Shared wiring for a reversing starter, given as panel wires, as schematic wires and as the parts
 * list.
 */
import { drawnMainCircuit, mainCircuit } from '#content/exercises/starter.ts'

/** KM1 runs the motor forward, KM2 backwards: it takes L1 and L3 the other way round. */
export const REVERSING = [
  ...mainCircuit('KM1'),
  ...['KM1.1/L1 KM2.5/L3', 'KM1.3/L2 KM2.3/L2', 'KM1.5/L3 KM2.1/L1'],
  ...['KM2.2/T1 KM1.2/T1', 'KM2.4/T2 KM1.4/T2', 'KM2.6/T3 KM1.6/T3'],
]

/**
 * Pins 1/2/3 meet 3/2/1, so the outer phases cross and the middle one stays; the outputs join
 * straight, since a second swap there would cancel the first.
 */
export const DRAWN_REVERSING = `${drawnMainCircuit('KM1')}
      KM1 main.1/2/3 - KM2 main.3/2/1
      KM1 main.4/5/6 - KM2 main.4/5/6`

export const REVERSING_PARTS = {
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
  'KM2 nc': 'contact_nc',
  'KM1 nc': 'contact_nc',
  KM1: 'coil',
  KM2: 'coil',
}
