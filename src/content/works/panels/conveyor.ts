/*
 * Describes a practice panel in which a conveyor stops while a photoelectric sensor sees a box.
 * The sensor drives a 24V relay, and that relay's contact interrupts the contactor's mains-voltage
 * coil circuit, so the two voltages meet only across the relay.
 */
import { MOTOR_SUPPLY, mainCircuit } from '#content/exercises/starter.ts'
import type { WorkSource } from '#content/works/work.ts'

/**
 * The coil path runs through FR 95–96, SA and KA 9–1, a contact closed at rest; a box energises KA
 * and opens it. BG is a PNP type, so OUT supplies plus and must feed `14/A1+`, with `13/A2-` on
 * −V. Steps in `proof` build on one another: the second SA turns the knob back.
 */
export const conveyor: WorkSource = {
  key: 'conveyor',
  title: '传送带到位停',
  description:
    '合上 QF，拧旋钮 SA：传送带转动。按住光电开关 BG：箱子到了末端，继电器 KA 吸合，传送带停；松手：箱子拿走，自动再走。' +
    '传感器和 KA 用 24V，由开关电源 T 供电。',
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Air3PSwitchSprite',
      KM1: 'AcContactorSprite',
      T: 'SwitchPowerSprite',
      KA: 'IntermediateRelayDc8Sprite',
      FR: 'ThermalRelaySprite',
      SA: 'RotarySwitch2Sprite',
      M: 'ThreePhaseMotorSprite',
      BG: 'PhotoElectricPNPSensorSprite',
    },
    wires: [
      ...mainCircuit('KM1'),
      ...['QF.4 T.L', 'N T.N', 'E T.PE'],
      ...['QF.2 FR.95/NC', 'FR.96/NC SA.23/NO', 'SA.24/NO KA.9/COM', 'KA.1/NC KM1.A1', 'KM1.A2 N'],
      ...['T.+V1 BG.+', 'BG.#2 T.-V1', 'BG.OUT KA.14/A1+', 'KA.13/A2- T.-V2'],
    ],
  },
  proof: [
    ['QF, SA', 'KA off, KM1 down, M forward'],
    ['press BG', 'KA on, KM1 up, M stop'],
    ['release BG', 'KA off, KM1 down, M forward'],
    ['SA', 'KM1 up, M stop'],
  ],
}
