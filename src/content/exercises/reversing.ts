import type { SchematicText } from './exercise.ts'
import { drawnMainCircuit, mainCircuit } from './starter.ts'

// KM1 runs the motor forward, KM2 backwards: it gives it L1 and L3 the other way round. They change places either where
// they enter KM2 or where they leave it.

export const SWAPPED_BEFORE = [
  ...mainCircuit('KM1'),
  ...['KM1.1/L1 KM2.5/L3', 'KM1.3/L2 KM2.3/L2', 'KM1.5/L3 KM2.1/L1'],
  ...['KM2.2/T1 KM1.2/T1', 'KM2.4/T2 KM1.4/T2', 'KM2.6/T3 KM1.6/T3'],
]

export const SWAPPED_BEHIND = [
  ...mainCircuit('KM1'),
  ...['KM1.1/L1 KM2.1/L1', 'KM1.3/L2 KM2.3/L2', 'KM1.5/L3 KM2.5/L3'],
  ...['KM2.2/T1 KM1.6/T3', 'KM2.4/T2 KM1.4/T2', 'KM2.6/T3 KM1.2/T1'],
]

export const DRAWN_SWAPPED_BEFORE = `${drawnMainCircuit('KM1')}
  KM1 main.1/2/3 - KM2 main.3/2/1
  KM1 main.4/5/6 - KM2 main.4/5/6`

export const DRAWN_SWAPPED_BEHIND = `${drawnMainCircuit('KM1')}
  KM1 main.1/2/3 - KM2 main.1/2/3
  KM1 main.4/5/6 - KM2 main.6/5/4`

/** In the order in which most panels have them. */
export const REVERSING_DEVICES = {
  QF: 'Air3PSwitchSprite',
  KM1: 'AcContactorSprite',
  KM2: 'AcContactorSprite',
  FR: 'ThermalRelaySprite',
  SB1: 'ComplexSwitchRedSprite',
  SB2: 'ComplexSwitchGreenSprite',
  SB3: 'ComplexSwitchBlackSprite',
  M: 'ThreePhaseMotorSprite',
}

const PARTS = {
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

/** SB2 forward, SB3 backwards, SB1 stops. These contacts stand one after the other before each coil. */
const drawnControl = (forward: string[], backwards: string[]) => {
  const row = (...parts: string[]) => parts.slice(1).map((part, i) => `${parts[i]}.2 - ${part}.1`)
  return `
    QF.4 - FR nc.1
    FR nc.2 - SB1.1
    SB1.2 - SB2.1 - KM1 hold.1 - SB3.1 - KM2 hold.1
    SB2.2 - KM1 hold.2
    ${row('SB2', ...forward, 'KM1').join('\n')}
    SB3.2 - KM2 hold.2
    ${row('SB3', ...backwards, 'KM2').join('\n')}
    KM1.2 - N
    KM1.2 - KM2.2`
}

/** Each contactor keeps the other one's coil open. */
export const drawnInterlock = (main: string): SchematicText => ({
  parts: PARTS,
  sheet: `
    L1, L2, L3 |          |        |          |        |
    QF         |          | FR nc  |          |        |
    KM1 main   | KM2 main | SB1    |          |        |
    FR         |          | SB2    | KM1 hold | SB3    | KM2 hold
    M          |          | KM2 nc |          | KM1 nc |
    PE         |          | KM1    |          | KM2    |
               |          | N      |          |        |`,
  wires: main + drawnControl(['KM2 nc'], ['KM1 nc']),
})

/** The same with one more contact of this type before each coil. */
export const drawnInterlockWith = (type: string, forward: string, backwards: string, main: string): SchematicText => ({
  parts: { ...PARTS, [forward]: type, [backwards]: type },
  sheet: `
    L1, L2, L3 |          | FR nc      |          |              |
    QF         |          | SB1        |          |              |
    KM1 main   | KM2 main | SB2        | KM1 hold | SB3          | KM2 hold
    FR         |          | ${forward} |          | ${backwards} |
    M          |          | KM2 nc     |          | KM1 nc       |
    PE         |          | KM1        |          | KM2          |
               |          | N          |          |              |`,
  wires: main + drawnControl([forward, 'KM2 nc'], [backwards, 'KM1 nc']),
})

/** The limit switches SQ1 and SQ2 turn a table round at its ends; SQ3 and SQ4 stop it should one of them fail. */
export const drawnBackAndForth = (main: string): SchematicText => ({
  parts: {
    ...PARTS,
    SQ1: 'limit_switch_nc',
    SQ3: 'limit_switch_nc',
    SQ2: 'limit_switch_nc',
    SQ4: 'limit_switch_nc',
    'SQ1 no': 'limit_switch_no',
    'SQ2 no': 'limit_switch_no',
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
  wires: `${main}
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
})
