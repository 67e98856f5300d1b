import type { PanelText, SchematicText } from './exercise.ts'

/** What most motor circuits have in common. */
export const MOTOR_SUPPLY: PanelText['supplies'] = ['L1', 'L2', 'L3', 'N', 'E']

/** Where the trainee also wires the breaker's own supply: with QF open, that side of it is still live. */
export const BEFORE_WIRING = '接线、改动 QF 进线前先断开总电源，改其他线前先断开 QF，都要验电。'

/** KM runs the motor M: SB2 starts it, SB1 stops it. */
export const STARTER_DEVICES = {
  QF: 'Air3PSwitchSprite',
  KM: 'AcContactorSprite',
  FR: 'ThermalRelaySprite',
  SB1: 'ComplexSwitchRedSprite',
  SB2: 'ComplexSwitchGreenSprite',
  M: 'ThreePhaseMotorSprite',
}

/** From the breaker QF by this contactor and the thermal relay FR to the motor M. */
export const mainCircuit = (contactor: string): string[] => [
  ...['L1 QF.1', 'L2 QF.3', 'L3 QF.5'],
  ...[`QF.2 ${contactor}.1/L1`, `QF.4 ${contactor}.3/L2`, `QF.6 ${contactor}.5/L3`],
  ...[`${contactor}.2/T1 FR.1/L1`, `${contactor}.4/T2 FR.3/L2`, `${contactor}.6/T3 FR.5/L3`],
  ...['FR.2/T1 M.U', 'FR.4/T2 M.V', 'FR.6/T3 M.W', 'E M.PE'],
]

/** From the breaker by the thermal relay's contact and the stop button SB1 to the start button SB2. */
export const TO_START_BUTTON = ['QF.2 FR.95/NC', 'FR.96/NC SB1.11/NC', 'SB1.12/NC SB2.23/NO']

/** The main circuit as rows of a schematic; the main contacts are called "KM main". */
export const drawnMainCircuit = (contactor: string) => `
  L1/L2/L3 - QF.1/2/3
  QF.4/5/6 - ${contactor} main.1/2/3
  ${contactor} main.4/5/6 - FR.1/2/3
  FR.4/5/6 - M.1/2/3
  PE - M.4`

/** From the thermal relay's contact by both buttons to the coil. KM holds itself until SB1 is pressed. */
export const DRAWN_HOLD = `
  FR nc.2 - SB1.1
  SB1.2 - SB2.1 - KM hold.1
  SB2.2 - KM hold.2
  SB2.2 - KM.1`

/** What every drawing of one motor begins with. */
export const DRAWN_MOTOR_AND_STOP = {
  QF: 'circuit_breaker_3p',
  'KM main': 'main_contact',
  FR: 'thermal_relay',
  M: 'motor_3phase',
  'FR nc': 'thermal_relay_contact_nc',
  SB1: 'button_nc',
}

/** The whole starter. */
export const DRAWN_STARTER = {
  parts: {
    ...DRAWN_MOTOR_AND_STOP,
    SB2: 'button_no',
    'KM hold': 'contact_no',
    KM: 'coil',
  },
  sheet: `
    L1, L2, L3 | FR nc |
    QF         | SB1   |
    KM main    | SB2   | KM hold
    FR         | KM    |
    M          | N     |
    PE         |       |`,
  wires: `${drawnMainCircuit('KM')}
    QF.4 - FR nc.1
    ${DRAWN_HOLD}
    KM.2 - N`,
} satisfies SchematicText

/** What films say of the circuit that runs a motor. */
export const FILMED_MAIN_CIRCUIT = {
  'L1 QF.1': '主电路走电动机的大电流：QF 防短路，KM 通断',
  'FR.2/T1 M.U': 'FR 的热元件流过电动机的电流，过载就动作',
  'E M.PE': '外壳接 PE：万一漏电，保护能跳闸',
}
export const FILMED_STOP = { 'QF.2 FR.95/NC': '控制电路先经 FR 的常闭和停止按钮：哪个断开，都能停机' }
