/*
 * Holds circuits as parts and wires, which `buildScene` turns into scenes. Each entry is a
 * function, so every call gives a scene of its own that a test may change. Names that begin with
 * the same tag, such as "KM1" and "KM1 main", are the coil and contacts of one device. The wires
 * go by these names and by terminals counted from 1, so renaming a part means renaming it in its
 * wires too: an unknown terminal throws.
 */
import { buildScene } from './build-scene.ts'

/** What a trainee knows from paper. Every one is right: the checker has nothing to say about it. */
export const CIRCUITS = {
  // 'KM1 hold' lies across SB2 and keeps the coil fed once the button is let go. 'FR1 nc' and SB1
  // come before both branches, so either of them drops the coil, and the hold contact cannot bring
  // it back. The lamp branches off right after the fuse and depends on its own contact of KM1
  // alone.
  selfHold: () =>
    buildScene(
      {
        QF1: 'circuit_breaker_3p',
        'KM1 main': 'main_contact',
        FR1: 'thermal_relay',
        M1: 'motor_3phase',
        FU1: 'fuse',
        'FR1 nc': 'thermal_relay_contact_nc',
        SB1: 'button_nc',
        SB2: 'button_no',
        'KM1 hold': 'contact_no',
        KM1: 'coil',
        'KM1 lamp': 'contact_no',
        HL1: 'lamp_green',
      },
      `L1 - QF1.1
       L2 - QF1.2
       L3 - QF1.3
       QF1.4 - KM1 main.1
       QF1.5 - KM1 main.2
       QF1.6 - KM1 main.3
       KM1 main.4 - FR1.1
       KM1 main.5 - FR1.2
       KM1 main.6 - FR1.3
       FR1.4 - M1.1
       FR1.5 - M1.2
       FR1.6 - M1.3
       PE - M1.4
       QF1.4 - FU1.1
       FU1.2 - FR1 nc.1
       FR1 nc.2 - SB1.1
       SB1.2 - SB2.1
       SB2.2 - KM1.1
       KM1.2 - N
       SB2.1 - KM1 hold.1
       KM1 hold.2 - SB2.2
       FU1.2 - KM1 lamp.1
       KM1 lamp.2 - HL1.1
       HL1.2 - N`,
    ),

  // KM2 reaches the thermal relay with its outer phases swapped: 'KM2 main.6' meets 'KM1 main.4'
  // at FR1.1. With both contactors closed L1 and L3 would be joined, so each coil is fed through
  // the normally closed contact of the other. SB1 and 'FR1 nc' lie ahead of both directions.
  reversing: () =>
    buildScene(
      {
        QF1: 'circuit_breaker_3p',
        'KM1 main': 'main_contact',
        'KM2 main': 'main_contact',
        FR1: 'thermal_relay',
        M1: 'motor_3phase',
        'FR1 nc': 'thermal_relay_contact_nc',
        SB1: 'button_nc',
        SB2: 'button_no',
        SB3: 'button_no',
        'KM1 hold': 'contact_no',
        'KM2 hold': 'contact_no',
        'KM1 nc': 'contact_nc',
        'KM2 nc': 'contact_nc',
        KM1: 'coil',
        KM2: 'coil',
      },
      `L1 - QF1.1
       L2 - QF1.2
       L3 - QF1.3
       QF1.4 - KM1 main.1 - KM2 main.1
       QF1.5 - KM1 main.2 - KM2 main.2
       QF1.6 - KM1 main.3 - KM2 main.3
       KM1 main.4 - FR1.1 - KM2 main.6
       KM1 main.5 - FR1.2 - KM2 main.5
       KM1 main.6 - FR1.3 - KM2 main.4
       FR1.4 - M1.1
       FR1.5 - M1.2
       FR1.6 - M1.3
       PE - M1.4
       QF1.4 - FR1 nc.1
       FR1 nc.2 - SB1.1
       SB1.2 - SB2.1 - SB3.1
       SB2.1 - KM1 hold.1
       SB3.1 - KM2 hold.1
       SB2.2 - KM1 hold.2
       SB3.2 - KM2 hold.2
       SB2.2 - KM2 nc.1
       SB3.2 - KM1 nc.1
       KM2 nc.2 - KM1.1
       KM1 nc.2 - KM2.1
       KM1.2 - N - KM2.2`,
    ),

  // SB2 pulls in KM1, KT1 and KM3, whose bridged outputs join M1.4 to M1.6 in star. When KT1 has
  // run out, its normally closed contact drops KM3 and the other one feeds KM2, but only once 'KM3
  // nc' has closed again. KM2 and KM3 together would short the three phases, hence the crossed
  // contacts 'KM2 nc' and 'KM3 nc'.
  starDelta: () =>
    buildScene(
      {
        QF1: 'circuit_breaker_3p',
        'KM1 main': 'main_contact',
        'KM2 main': 'main_contact',
        'KM3 main': 'main_contact',
        M1: 'star_delta_motor',
        SB1: 'button_nc',
        SB2: 'button_no',
        'KM1 hold': 'contact_no',
        KM1: 'coil',
        KT1: 'on_delay_time_coil',
        'KT1 nc': 'on_delay_contact_nc',
        'KM2 nc': 'contact_nc',
        KM3: 'coil',
        'KT1 no': 'on_delay_contact_no',
        'KM3 nc': 'contact_nc',
        KM2: 'coil',
      },
      `L1 - QF1.1
       L2 - QF1.2
       L3 - QF1.3
       QF1.4 - KM1 main.1
       QF1.5 - KM1 main.2
       QF1.6 - KM1 main.3
       KM1 main.4 - M1.1 - KM2 main.1
       KM1 main.5 - M1.2 - KM2 main.2
       KM1 main.6 - M1.3 - KM2 main.3
       KM2 main.4 - M1.4 - KM3 main.1
       KM2 main.5 - M1.5 - KM3 main.2
       KM2 main.6 - M1.6 - KM3 main.3
       KM3 main.4 - KM3 main.5 - KM3 main.6
       PE - M1.7
       QF1.4 - SB1.1
       SB1.2 - SB2.1 - KM1 hold.1
       SB2.2 - KM1 hold.2
       SB2.2 - KM1.1 - KT1.1 - KT1 nc.1 - KT1 no.1
       KT1 nc.2 - KM2 nc.1
       KM2 nc.2 - KM3.1
       KT1 no.2 - KM3 nc.1
       KM3 nc.2 - KM2.1
       N - KM1.2 - KT1.2 - KM3.2 - KM2.2`,
    ),

  /** Three switches for one lamp. */
  stairs: () =>
    buildScene(
      {
        QF1: 'circuit_breaker_1p',
        SA1: 'two_pos_rotary_switch',
        SA2: 'cross_rotary_switch',
        SA3: 'two_pos_rotary_switch',
        HL1: 'lamp',
      },
      `L - QF1.1
       QF1.2 - SA1.1
       SA1.2 - SA2.1
       SA1.3 - SA2.3
       SA2.2 - SA3.2
       SA2.4 - SA3.3
       SA3.1 - HL1.1
       HL1.2 - N`,
    ),

  // Sockets and lamps part behind QF1. The sockets take both conductors from QF2, while the lamps
  // take the live one from QF3 and the neutral straight from QF1.4. A lamp's neutral taken from
  // QF2.4 would return current through the residual current device that had not gone out through
  // it, and trip it. Each wall switch breaks the live side.
  flat: () =>
    buildScene(
      {
        PJ1: 'single_phase_meter',
        QF1: 'circuit_breaker_2p',
        QF2: 'rcd_1pn',
        QF3: 'circuit_breaker_1p',
        XS1: 'receptacle',
        XS2: 'receptacle',
        SA1: 'spst_switch',
        SA2: 'spst_switch',
        HL1: 'lamp',
        HL2: 'lamp',
      },
      `L - PJ1.1
       N - PJ1.3
       PJ1.2 - QF1.1
       PJ1.4 - QF1.2
       QF1.3 - QF2.1 - QF3.1
       QF1.4 - QF2.3
       QF2.2 - XS1.3 - XS2.3
       QF2.4 - XS1.1 - XS2.1
       PE - XS1.2 - XS2.2
       QF3.2 - SA1.1 - SA2.1
       SA1.2 - HL1.1
       SA2.2 - HL2.1
       QF1.4 - HL1.2 - HL2.2`,
    ),
}

/** The ready-made circuits of the editor that are worked by switches, which stay as they are left. */
export const TEMPLATES = {
  'contactor-demo': () =>
    buildScene(
      { SB1: 'switch', KM1: 'coil', 'KM1 no': 'contact_no', HL1: 'lamp' },
      `L - SB1.1
       SB1.2 - KM1.1
       KM1.2 - N
       L b - KM1 no.1
       KM1 no.2 - HL1.1
       HL1.2 - N b`,
    ),
  'fr-protect': () =>
    buildScene(
      { SB1: 'switch', 'FR1 nc': 'thermal_relay_contact_nc', KM1: 'coil', FR1: 'thermal_relay' },
      `L - SB1.1
       SB1.2 - FR1 nc.1
       FR1 nc.2 - KM1.1
       KM1.2 - N`,
    ),
  // Whichever coil pulls in first opens the path of the other, so with both switches on the second
  // has to wait. No hold contact is needed, since the switches stay on. "L b" and "N b" are
  // further source symbols, which give the second branch ends of its own.
  interlock: () =>
    buildScene(
      { SB1: 'switch', 'KM2 nc': 'contact_nc', KM1: 'coil', SB2: 'switch', 'KM1 nc': 'contact_nc', KM2: 'coil' },
      `L - SB1.1
       SB1.2 - KM2 nc.1
       KM2 nc.2 - KM1.1
       KM1.2 - N
       L b - SB2.1
       SB2.2 - KM1 nc.1
       KM1 nc.2 - KM2.1
       KM2.2 - N b`,
    ),
}
