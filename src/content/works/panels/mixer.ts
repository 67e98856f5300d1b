/*
 * Describes a motor starter that a timer stops by itself, built from the shared main circuit and
 * start button wires plus its own control wires.
 */
import { MOTOR_SUPPLY, mainCircuit, TO_START_BUTTON } from '#content/exercises/starter.ts'
import type { WorkSource } from '#content/works/work.ts'

/**
 * KT.5/NC sits between the hold contact and the coil: when it opens, KM1 drops, its hold opens and
 * KT loses power too. The proof waits 8 s and then 2 s, which together make the delayTime of 10.
 */
export const mixer: WorkSource = {
  key: 'mixer',
  title: '定时搅拌机',
  description:
    '合上 QF，按绿色按钮 SB2：搅拌机转动，时间继电器 KT 开始计时，10 秒后自动停机。按红色按钮 SB1 随时停。' +
    '停机时点 KT，可以改时间。',
  panel: {
    supplies: MOTOR_SUPPLY,
    devices: {
      QF: 'Air3PSwitchSprite',
      KM1: 'AcContactorSprite',
      KT: 'OnDelayRelaySprite',
      FR: 'ThermalRelaySprite',
      SB1: 'ComplexSwitchRedSprite',
      SB2: 'ComplexSwitchGreenSprite',
      M: 'ThreePhaseMotorSprite',
    },
    settings: { KT: { delayTime: 10 } },
    wires: [
      ...mainCircuit('KM1'),
      ...TO_START_BUTTON,
      ...['SB2.23/NO KM1.53/NO', 'SB2.24/NO KM1.54/NO', 'KM1.54/NO KT.2/A1', 'KT.2/A1 KT.8/COM', 'KT.5/NC KM1.A1'],
      ...['KT.7/A2 KM1.A2', 'KM1.A2 N'],
    ],
  },
  proof: [
    ['QF, SB2', 'KM1 down, KT working, M forward'],
    ['8 s', 'KM1 down, M forward'],
    ['2 s', 'KM1 up, KT stop, M stop'],
    ['SB2, SB1', 'KM1 up, M stop'],
  ],
}
