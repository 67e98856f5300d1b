/*
 * Describes a tank pump that a single float switch starts and stops, with no button and no hold
 * contact.
 */
import { MOTOR_SUPPLY } from '#content/exercises/starter.ts'
import type { WorkSource } from '#content/works/work.ts'

/**
 * FR and SL are in series with the coil, so the pump runs whenever both are closed, already at the
 * moment QF closes. The coil's neutral returns to QF.#8, behind the residual current device; taken
 * from ahead of it, the coil current would look like leakage.
 */
export const waterTank: WorkSource = {
  key: 'water-tank',
  title: '水箱自动补水',
  description:
    '合上漏电保护器 QF：水箱是空的，水泵马上补水，绿灯亮。点浮球 SL：水满，停泵；再点一下，水位落下，水泵又起动。' +
    '点热继电器 FR 的测试按钮，模拟过载。',
  isHot: true,
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Rcd3PNSprite',
      HG: 'GreenLightSprite',
      SL: 'FloatSwitchSprite',
      KM1: 'AcContactorSprite',
      FR: 'ThermalRelaySprite',
      M: 'ThreePhaseMotorSprite',
    },
    wires: [
      ...['L1 QF.1', 'L2 QF.3', 'L3 QF.5', 'N QF.#1'],
      ...['QF.2 KM1.1/L1', 'QF.4 KM1.3/L2', 'QF.6 KM1.5/L3'],
      ...['KM1.2/T1 FR.1/L1', 'KM1.4/T2 FR.3/L2', 'KM1.6/T3 FR.5/L3'],
      ...['FR.2/T1 M.U', 'FR.4/T2 M.V', 'FR.6/T3 M.W', 'E M.PE'],
      ...['QF.2 FR.95/NC', 'FR.96/NC SL.黑', 'SL.蓝 KM1.A1', 'KM1.A1 HG.X1'],
      ...['KM1.A2 QF.#8', 'HG.X2 KM1.A2'],
    ],
  },
  proof: [
    ['QF', 'KM1 down, M forward, HG on'],
    ['SL', 'KM1 up, M stop, HG off'],
    ['SL', 'KM1 down, M forward, HG on'],
    ['FR', 'KM1 up, M stop'],
  ],
}
