/*
 * Describes the basic self-holding motor starter, with the shared wires doing all but the hold and
 * coil connections.
 */
import { MOTOR_SUPPLY, mainCircuit, TO_START_BUTTON } from '#content/exercises/starter.ts'
import type { WorkSource } from '#content/works/work.ts'

/**
 * KM1.53-54 lies across SB2.23-24, so the coil stays fed after the button springs back. The key is
 * 'direct', unlike the export's name.
 */
export const selfHold: WorkSource = {
  key: 'direct',
  title: '电动机自锁控制',
  description: '合上断路器 QF，按绿色按钮：接触器吸合并自锁，电动机转动；按红色按钮停止。',
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Air3PSwitchSprite',
      KM1: 'AcContactorSprite',
      FR: 'ThermalRelaySprite',
      SB2: 'ComplexSwitchGreenSprite',
      SB1: 'ComplexSwitchRedSprite',
      M: 'ThreePhaseMotorSprite',
    },
    wires: [
      ...mainCircuit('KM1'),
      ...TO_START_BUTTON,
      ...['SB2.24/NO KM1.A1', 'KM1.53/NO SB2.23/NO', 'KM1.54/NO KM1.A1', 'KM1.A2 N'],
    ],
  },
  proof: [
    ['QF, SB2', 'KM1 down, M forward'],
    ['SB1', 'KM1 up, M stop'],
  ],
}
