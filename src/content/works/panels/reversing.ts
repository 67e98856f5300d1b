import { MOTOR_SUPPLY, mainCircuit, REVERSED } from '#content/exercises/starter.ts'
import type { WorkSource } from '#content/works/work.ts'

export const reversing: WorkSource = {
  key: 'reversing',
  title: '电动机正反转',
  description: '合上断路器，按绿色按钮正转，先停再按黑色按钮反转。看两个接触器怎样互锁。',
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Air3PSwitchSprite',
      KM1: 'AcContactorSprite',
      KM2: 'AcContactorSprite',
      FR: 'ThermalRelaySprite',
      SB1: 'ComplexSwitchRedSprite',
      SB2: 'ComplexSwitchGreenSprite',
      SB3: 'ComplexSwitchBlackSprite',
      M: 'ThreePhaseMotorSprite',
    },
    wires: [
      ...[...mainCircuit('KM1'), ...REVERSED],
      ...['QF.2 FR.95/NC', 'FR.96/NC SB1.11/NC', 'SB1.12/NC SB2.23/NO', 'SB2.23/NO SB3.23/NO'],
      ...['SB2.24/NO KM1.54/NO', 'KM1.54/NO KM2.61/NC', 'KM2.62/NC KM1.A1'],
      ...['SB3.24/NO KM2.54/NO', 'KM2.54/NO KM1.61/NC', 'KM1.62/NC KM2.A1'],
      ...['SB3.23/NO KM1.53/NO', 'KM1.53/NO KM2.53/NO', 'KM2.A2 KM1.A2', 'KM1.A2 N'],
    ],
  },
  proof: [
    ['QF, SB2', 'KM1 down, M forward'],
    ['SB3', 'KM1 down, KM2 up, M forward'],
    ['SB1, SB3', 'KM1 up, KM2 down, M reverse'],
  ],
}
