import { MOTOR_SUPPLY, mainCircuit } from '#content/exercises/starter.ts'
import type { WorkSource } from '#content/works/work.ts'

/** The gauge's small contacts only switch relays. */
export const compressor: WorkSource = {
  key: 'compressor',
  title: '空压机自动打气',
  description:
    '合上 QF，点压力表 SP 三下，压力低于下限：KA1 吸合，空压机起动。再点一下，压力正常：空压机自锁，继续打气。' +
    '再点一下，高于上限：KA2 吸合，停机。',
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Air3PSwitchSprite',
      KM1: 'AcContactorSprite',
      KA1: 'IntermediateRelayAc8Sprite',
      M: 'ThreePhaseMotorSprite',
      FR: 'ThermalRelaySprite',
      KA2: 'IntermediateRelayAc8Sprite',
      SP: 'EContactGaugeSprite',
    },
    wires: [
      ...mainCircuit('KM1'),
      ...['QF.2 FR.95/NC', 'FR.96/NC SP.COM', 'SP.下限 KA1.14/A1', 'SP.上限 KA2.14/A1'],
      ...['FR.96/NC KA2.9/COM', 'KA2.1/NC KA1.9/COM', 'KA1.5/NO KM1.A1'],
      ...['KA1.9/COM KM1.83/NO', 'KM1.84/NO KM1.A1'],
      ...['KA2.13/A2 KA1.13/A2', 'KA1.13/A2 KM1.A2', 'KM1.A2 N'],
    ],
  },
  proof: [
    ['QF', 'KM1 up, M stop'],
    ['SP, SP, SP', 'KA1 on, KM1 down, M forward'],
    ['SP', 'KA1 off, KM1 down, M forward'],
    ['SP', 'KA2 on, KM1 up, M stop'],
    ['SP', 'KA2 off, KM1 up, M stop'],
  ],
}
