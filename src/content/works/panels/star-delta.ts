import { MOTOR_SUPPLY } from '#content/exercises/starter.ts'
import type { WorkSource } from '#content/works/work.ts'

export const starDelta: WorkSource = {
  key: 'starDelta',
  title: '星三角降压启动',
  description: '合上断路器，按绿色按钮：先星形启动，时间继电器到时后换成三角形运行。',
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Air3PSwitchSprite',
      KM1: 'AcContactorSprite',
      KM2: 'AcContactorSprite',
      FR: 'ThermalRelaySprite',
      KT: 'OnDelayTimeRelaySprite',
      KM3: 'AcContactorSprite',
      SB1: 'ComplexSwitchRedSprite',
      SB2: 'ComplexSwitchGreenSprite',
      M: 'AsyncMotorSprite',
    },
    wires: [
      ...['L1 QF.1', 'L2 QF.3', 'L3 QF.5', 'QF.2 KM1.1/L1', 'QF.4 KM1.3/L2', 'QF.6 KM1.5/L3'],
      ...['KM1.2/T1 FR.1/L1', 'KM1.4/T2 FR.3/L2', 'KM1.6/T3 FR.5/L3'],
      ...['FR.2/T1 M.U1', 'FR.4/T2 M.V1', 'FR.6/T3 M.W1', 'E M.PE'],
      ...['KM1.1/L1 KM2.1/L1', 'KM1.3/L2 KM2.3/L2', 'KM1.5/L3 KM2.5/L3'],
      ...['KM2.2/T1 M.W2', 'KM2.4/T2 M.U2', 'KM2.6/T3 M.V2'],
      ...['KM2.2/T1 KM3.1/L1', 'KM2.4/T2 KM3.3/L2', 'KM2.6/T3 KM3.5/L3', 'KM3.2/T1 KM3.4/T2', 'KM3.4/T2 KM3.6/T3'],
      ...['QF.2 FR.95/NC', 'FR.96/NC SB1.11/NC', 'SB1.12/NC SB2.23/NO', 'SB2.23/NO KM1.53/NO'],
      ...['SB2.24/NO KM1.A1', 'KM1.A1 KM1.54/NO', 'KM1.54/NO KT.2/A1', 'KT.2/A1 KT.8/COM'],
      ...['KT.5/NC KM2.61/NC', 'KM2.62/NC KM3.A1', 'KT.6/NO KM3.61/NC', 'KM3.62/NC KM2.A1'],
      ...['KM1.A2 N', 'KM2.A2 KM1.A2', 'KM3.A2 KM2.A2', 'KT.7/A2 KM3.A2'],
    ],
  },
  proof: [
    ['QF, SB2', 'KM1 down, KM2 up, KM3 down, M forward'],
    ['5 s', 'KM1 down, KM2 down, KM3 up, M forward'],
    ['SB1', 'KM1 up, M stop'],
  ],
}
