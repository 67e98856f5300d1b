/*
 * Describes practice circuits as data: supplies, device types by name, and wires as pairs of
 * terminals split by a space. The three motor circuits share lists of wires, so a circuit that
 * spreads one in must have devices with the names and terminals that the list uses.
 */
import type { Circuit } from './build-panel.ts'

/**
 * N takes the A2 side of the contactor coils and E goes to the motor's PE.
 */
const MOTOR_SUPPLY = ['L1', 'L2', 'L3', 'N', 'E']
/**
 * An object to spread, as FR is: its key is the name that the shared wires use. CONTACTOR is a
 * bare type because a circuit gives it to up to three names.
 */
const QF = { QF: 'Air3PSwitchSprite' }
const CONTACTOR = 'AcContactorSprite'
const FR = { FR: 'ThermalRelaySprite' }
/**
 * Red stops through its NC contacts 11 and 12; green and black start through their NO contacts 23
 * and 24.
 */
const [RED, GREEN, BLACK] = ['ComplexSwitchRedSprite', 'ComplexSwitchGreenSprite', 'ComplexSwitchBlackSprite'] as const
/**
 * L1 goes in at QF.1, out at QF.2 and on to KM1.1/L1; the other two phases run likewise.
 */
const SUPPLIED = ['L1 QF.1', 'L2 QF.3', 'L3 QF.5', 'QF.2 KM1.1/L1', 'QF.4 KM1.3/L2', 'QF.6 KM1.5/L3']
/**
 * KM1 keeps the phases in order. In the reversing circuit KM2 swaps the outer two, T1 to FR.5/L3
 * and T3 to FR.1/L1, which turns the motor the other way.
 */
const PROTECTED = ['KM1.2/T1 FR.1/L1', 'KM1.4/T2 FR.3/L2', 'KM1.6/T3 FR.5/L3']
/**
 * Fits a motor with terminals U, V and W; the star-delta motor has U1 to W2 and lists its own
 * wires.
 */
const DRIVEN = ['FR.2/T1 M.U', 'FR.4/T2 M.V', 'FR.6/T3 M.W', 'E M.PE']
/**
 * Relay and stop button lie in series before SB2.23/NO. The holding contacts branch off behind
 * them, so opening either one also ends the hold.
 */
const STOPPED = ['QF.2 FR.95/NC', 'FR.96/NC SB1.11/NC', 'SB1.12/NC SB2.23/NO']

/** The first circuits that every trainee wires. */
export const CIRCUITS = {
  direct: {
    supplies: MOTOR_SUPPLY,
    devices: { ...QF, KM1: CONTACTOR, ...FR, SB2: GREEN, SB1: RED, M: 'ThreePhaseMotorSprite' },
    wires: [
      ...[...SUPPLIED, ...PROTECTED, ...DRIVEN, ...STOPPED],
      ...['SB2.24/NO KM1.A1', 'KM1.53/NO SB2.23/NO', 'KM1.54/NO KM1.A1', 'KM1.A2 N'],
    ],
  },
  reversing: {
    supplies: MOTOR_SUPPLY,
    devices: {
      ...QF,
      KM1: CONTACTOR,
      KM2: CONTACTOR,
      ...FR,
      SB1: RED,
      SB2: GREEN,
      SB3: BLACK,
      M: 'ThreePhaseMotorSprite',
    },
    wires: [
      ...[...SUPPLIED, 'QF.2 KM2.1/L1', 'QF.4 KM2.3/L2', 'QF.6 KM2.5/L3'],
      ...[...PROTECTED, 'KM2.2/T1 FR.5/L3', 'KM2.4/T2 FR.3/L2', 'KM2.6/T3 FR.1/L1', ...DRIVEN, ...STOPPED],
      ...['KM1.53/NO SB2.23/NO', 'KM1.54/NO SB2.24/NO', 'SB2.24/NO KM2.61/NC', 'KM2.62/NC KM1.A1'],
      ...['SB2.23/NO SB3.23/NO', 'KM2.53/NO SB3.23/NO', 'KM2.54/NO SB3.24/NO', 'SB3.24/NO KM1.61/NC'],
      ...['KM1.62/NC KM2.A1', 'KM1.A2 N', 'KM2.A2 KM1.A2'],
    ],
  },
  starDelta: {
    supplies: MOTOR_SUPPLY,
    devices: {
      ...QF,
      KM1: CONTACTOR,
      KM2: CONTACTOR,
      KM3: CONTACTOR,
      KT: 'OnDelayTimeRelaySprite',
      ...FR,
      SB1: RED,
      SB2: GREEN,
      M: 'AsyncMotorSprite',
    },
    wires: [
      ...[...SUPPLIED, ...PROTECTED, 'FR.2/T1 M.U1', 'FR.4/T2 M.V1', 'FR.6/T3 M.W1', 'E M.PE'],
      ...['QF.2 KM2.1/L1', 'QF.4 KM2.3/L2', 'QF.6 KM2.5/L3', 'KM2.2/T1 M.W2', 'KM2.4/T2 M.U2', 'KM2.6/T3 M.V2'],
      ...['KM2.2/T1 KM3.1/L1', 'KM2.4/T2 KM3.3/L2', 'KM2.6/T3 KM3.5/L3'],
      ...['KM3.2/T1 KM3.4/T2', 'KM3.4/T2 KM3.6/T3', ...STOPPED],
      ...['SB2.24/NO KM1.A1', 'KM1.53/NO SB2.23/NO', 'KM1.54/NO KM1.A1', 'KM1.54/NO KT.2/A1', 'KT.2/A1 KT.8/COM'],
      ...['KT.5/NC KM2.61/NC', 'KM2.62/NC KM3.A1', 'KT.6/NO KM3.61/NC', 'KM3.62/NC KM2.A1'],
      ...['KM1.A2 N', 'KM2.A2 KM1.A2', 'KM3.A2 KM2.A2', 'KT.7/A2 KM3.A2'],
    ],
  },
  /** A flat's distribution box with two sockets and two lights. */
  flat: {
    supplies: ['L', 'N', 'E'],
    devices: {
      QF: 'Rcd1PNSprite',
      Q1: 'AirSwitchSprite',
      Q2: 'AirSwitchSprite',
      Q3: 'AirSwitchSprite',
      Q4: 'AirSwitchSprite',
      N0: 'NBarSprite',
      PE: 'PEBarSprite',
      X1: 'ReceptacleSprite',
      X2: 'ReceptacleSprite',
      S1: 'SpstSwitchSprite',
      H1: 'LampSprite',
      S2: 'SpstSwitchSprite',
      H2: 'LampSprite',
    },
    wires: [
      ...['L QF.1', 'N QF.#1', 'E PE.1', 'QF.2 Q1.1', 'Q1.1 Q2.1', 'Q2.1 Q3.1', 'Q3.1 Q4.1', 'QF.#4 N0.1'],
      ...['Q1.2 X1.L', 'N0.2 X1.N', 'PE.2 X1.PE', 'Q2.2 X2.L', 'N0.3 X2.N', 'PE.3 X2.PE'],
      ...['Q3.2 S1.L', 'S1.L1 H1.L', 'N0.4 H1.N', 'Q4.2 S2.L', 'S2.L1 H2.L', 'N0.5 H2.N'],
    ],
  },
} satisfies Record<string, Circuit>
